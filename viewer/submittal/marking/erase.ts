import type { Erase } from '../gestures/state.ts';
import { changed, drop, gmDenied, snapUndo } from './changes.ts';
import { markById } from './marks.ts';
import { canEditMark } from './state.ts';

/** Removes the mark at a client position. One undo brings back all that one stroke erased. */
export function eraseAt(gesture: Erase, x: number, y: number): void {
  const id = document.elementFromPoint(x, y)?.closest('[data-mk]')?.getAttribute('data-mk');
  const mark = id && markById(id);
  if (!mark) return;
  if (!canEditMark(mark)) {
    if (!gesture.denied) gmDenied(mark);
    gesture.denied = true;
    return;
  }
  if (!gesture.erased) snapUndo();
  gesture.erased = true;
  drop((one) => one === mark);
  changed(true);
}
