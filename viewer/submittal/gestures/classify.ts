// What a press on the reading area begins. Pure.
import type { Tool } from '../state.ts';
import type { OneFinger } from './state.ts';

/** What decides the meaning of a press. */
interface PressFacts {
  /** Marking is on, the user may mark, and no decision is being sent. */
  editing: boolean;
  tool: Tool;
  /** It went down on the selected mark. */
  onSelected: boolean;
  /** The page under it has been read, so that its places are known. */
  pageRead: boolean;
}

/** What a press begins. A drag may still be refused by the mark, and is a pan then. */
export function kindOf({ editing, tool, onSelected, pageRead }: PressFacts): OneFinger['kind'] {
  if (!editing) return 'pan';
  if (tool === 'eraser') return 'erase';
  if (!pageRead) return 'pan';
  if (onSelected) return 'drag';
  if (tool === 'box' || tool === 'ink') return 'draw';
  return tool === 'pin' || tool === 'text' ? 'place' : 'pan';
}
