// What happens on the page, told by the folder that knows to those above it.
import { createEmitter } from '../kit/events.ts';

/**
 * What happens on the page, told by the part that knows to those that care. It keeps imports one-way: loading knows
 * nothing of cards, labels or measuring. `main.ts` registers the listeners, so their order can be read there.
 */
interface Events {
  /** Another panel or export was chosen: what belongs to the one on the stage closes. */
  opening: () => void;
  /** The view is replaced by a new one; what stands on the old one has to leave it. */
  viewGone: () => void;
  /** A new model stands on the stage (`S.cur`), seen from the iso direction; the message over it is gone. */
  built: () => void;
  /** A message or the model came or went. `clear`: a model is on the stage and nothing covers it. */
  chrome: (clear: boolean) => void;
  /** It is known anew which parts of the panel on the stage were removed for everyone. */
  removedRead: () => void;
  /** The sheet over the stage was closed. */
  sheetClosed: () => void;
  /** The view has drawn a frame. */
  drawn: () => void;
  /** The camera left the standard view. */
  moved: () => void;
  /** The graphics context came back after it was lost. */
  restored: () => void;
  /** The app says that a listed panel has no model any more. */
  panelGone: () => void;
}

export const { on, emit } = createEmitter<Events>();
