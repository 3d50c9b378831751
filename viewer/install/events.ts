// What happens on the screen, told by the folder that knows to those above it. `main.ts` registers the listeners.
import { createEmitter } from '../kit/events.ts';
import type { ToastKind } from '../kit/toast.ts';
import type { SourceBlock } from '../wsrc/record.ts';
import type { InstallRow } from './record.ts';

interface Events {
  /** The screen reads another submittal or 3D run from now on: what was read or asked of the old one is void. */
  sourceChanged: () => void;
  /** The project's panels were read; the block is for the source strip. */
  panelsLoaded: (src: SourceBlock | null) => void;
  /** `F.loc` names the panel to work on; its rows are asked next. */
  panelChosen: () => void;
  /** A panel's rows were read whole. `itemShown` follows. */
  rowsLoaded: () => void;
  /** Another item became the current one, or the current one is to be shown again. There may be none. */
  itemShown: () => void;
  /** The screen is about to show another panel or a chosen item: sheets close. */
  jumping: () => void;
  /** The item shown lies on another surface than the one before; the text is for the banner. */
  surfaceChanged: (text: string) => void;
  /** The server's row of the current item was put in place. It stays the current one. */
  itemChanged: () => void;
  /** A poll brought rows or a new revision. */
  changesRead: () => void;
  /** There is no open item to go to. */
  finished: () => void;
  /** Installed states, or how they are shown, changed. The current item stays. */
  stateChanged: () => void;
  /** An item's pages and notes have come. */
  detailLoaded: (k: string) => void;
  /** Notes were added or deleted, one's deletion is being confirmed, or reading them failed. */
  notesChanged: () => void;
  /** The measured plate sizes changed. */
  platesChanged: () => void;
  /** The mode, the compact look, Details or Full screen changed. `panesChanged` follows. */
  layoutChanged: () => void;
  /** Panes were shown, hidden or resized. */
  panesChanged: () => void;
  /** Doors are now seen from their other side. */
  sideChanged: () => void;

  /** The user tapped Installed or Undo for this row. */
  tapped: (row: InstallRow, on: boolean) => void;
  /** The server refused a tap of the item of that key. */
  refused: (k: string) => void;
  /** The queue's length, or its number of failed tries, changed. */
  queueChanged: () => void;
  /** Another number of taps waits in the app. */
  pendingChanged: () => void;
  /** Fewer wait there than before, while rows still say that they wait. */
  waitingSent: () => void;

  toast: (text: string, kind: ToastKind) => void;
  /** `F.refusals` changed. */
  refusalsChanged: () => void;
  /** The page is hidden or about to close: the last chance to send something. */
  leaving: () => void;
}

export const { on, emit } = createEmitter<Events>();
