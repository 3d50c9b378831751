// What happens on the screen, told by the folder that knows to those above it. `main.ts` registers the listeners.
import { createEmitter } from '../kit/events.ts';

interface Events {
  /** The screen reads another submittal or 3D run from now on: what was read or asked of the old one is void. */
  sourceChanged: () => void;
  /** A panel's rows were read whole. */
  rowsLoaded: () => void;
  /** Another item became the current one, or the current one is to be shown again. There may be none. */
  itemShown: () => void;
  /** Installed states, or how they are shown, changed. The current item stays. */
  stateChanged: () => void;
  /** An item's pages and notes have come. */
  detailLoaded: (k: string) => void;
  /** The measured plate sizes changed. */
  platesChanged: () => void;
  /** Panes were shown, hidden or resized. */
  panesChanged: () => void;
  /** Doors are now seen from their other side. */
  sideChanged: () => void;
}

export const { on, emit } = createEmitter<Events>();
