// What happens on the screen, told by the folder that knows to those above it.
import { createEmitter } from '../kit/events.ts';
import type { ViewerPage } from './state.ts';

/**
 * What happens on the screen, told by the part that knows to those that care. It keeps imports one-way: pages know
 * nothing of marks, marks nothing of decisions. `main.ts` registers the listeners, so their order can be read there.
 */
interface Events {
  /** A document is being opened; none is on the screen. */
  loading: () => void;
  /** The document could not be opened. */
  unavailable: () => void;
  /**
   * A document was laid out; `startPage` is the page it was opened at (0 = the first). `inPlace`: it took the place of
   * the one being read without the reader's asking, so nothing may move.
   */
  shown: (startPage: number, inPlace: boolean) => void;
  /** The open document is forgotten. */
  closed: () => void;
  /** The page boxes were built anew. */
  built: () => void;
  /** A page's own size and geometry became known. */
  pageRead: (page: ViewerPage) => void;
  /** Zoom, rotation or the size of some pages changed; every page has its new size on the screen. */
  zoomed: () => void;
  /** At most once a frame while scrolling, with the current page number. */
  scrolled: (page: number) => void;
  /** Marks, undo, busy or rights changed what the bars show. */
  countsChanged: () => void;
  /** What this user may do here changed: the action bar offers something else. */
  rightsChanged: () => void;
  /** The submittal was approved or declined here. */
  statusChanged: () => void;
  /** A running action began or ended. */
  busyChanged: (busy: boolean) => void;
}

export const { on, emit } = createEmitter<Events>();
