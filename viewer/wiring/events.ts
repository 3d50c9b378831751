// What happens on the screen, told by the folder that knows to those above it. `main.ts` registers the listeners.
import { createEmitter } from '../kit/events.ts';
import type { SourceBlock } from '../wsrc/record.ts';
import type { End } from './state.ts';

interface Events {
  /** The screen reads another submittal or wire list from now on: what was read or asked of the old one is void. */
  sourceChanged: () => void;
  /** The current wire is to be shown on its page, framed on one end when that is given. There may be none. */
  wireShown: (focusEnd?: End) => void;
  /** Rows were replaced: by a tap, its answer or a refresh. The current wire stays. */
  rowsChanged: () => void;
  /** Next and Previous go in another order from now on. The current wire stays. */
  orderChanged: () => void;
  /** Something else changed that the head or the bar tells: counts, twins, notes, the route update, a notice. */
  statusChanged: () => void;
  /** The panels were read, with what the source strip shows. */
  panelsRead: (src: SourceBlock | null) => void;
  /** A whole list was taken. `first`: none was before. */
  listRead: (first: boolean) => void;
  /** It is known anew where the wires of this page run. */
  pathsRead: (pp: number) => void;
  /** The drawing shows another page or none, or has learnt something of the wire's ends. */
  drawingChanged: () => void;
}

export const { on, emit } = createEmitter<Events>();
