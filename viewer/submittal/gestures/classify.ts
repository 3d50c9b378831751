// What a press on the reading area begins. Pure.
import type { Tool } from '../state.ts';
import type { OneFinger } from './state.ts';

/** What decides the meaning of a press. */
interface PressFacts {
  /** Marking is on, the user may mark, and no decision is being sent. */
  editing: boolean;
  tool: Tool;
  /** The mark that it means, and whether it holds one of the selected mark's handles. */
  on: 'selected' | 'other' | 'none';
  onHandle: boolean;
  /** The page under it has been read, so that its places are known. */
  pageRead: boolean;
}

/** What a press begins. A drag may still be refused by the mark, and is a pan then. */
export function kindOf({ editing, tool, on, onHandle, pageRead }: PressFacts): OneFinger['kind'] {
  if (!editing) return 'pan';
  if (tool === 'eraser') return 'erase';
  if (!pageRead) return 'pan';
  // Strokes and boxes lie over each other: only a handle keeps one from being drawn.
  if (tool === 'box' || tool === 'ink') return onHandle ? 'drag' : 'draw';
  if (on === 'selected') return 'drag';
  return (tool === 'pin' || tool === 'text') && on === 'none' ? 'place' : 'pan';
}
