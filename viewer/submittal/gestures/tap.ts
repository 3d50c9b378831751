/*
 * Turns a finished press into an action, after asking `taps` whether it completes a double tap.
 * The branches for a mark, for wires and for a link that was found forget the pair, so that what
 * they open is not followed by a zoom. A link is looked up asynchronously, so its outcome is
 * handled in a callback.
 */
import { straight } from '../../kit/geometry.ts';
import { createPairs } from '../../kit/taps.ts';
import { followLink, linkAt } from '../pages/links.ts';
import { setZoom } from '../pages/moves.ts';
import { cfg, S } from '../state.ts';
import type { Hands } from './hands.ts';
import type { OneFinger } from './state.ts';
import { rel } from './zooming.ts';

/** Single taps that may still become a double tap. */
export const taps = createPairs({ within: 330, near: 34, distance: straight });

/** Answers a tap: marks come first, then wires, then links; what is left zooms or unselects. */
export function tap(gesture: OneFinger, event: PointerEvent, hands: Hands) {
  const { page, mid } = gesture;
  const point = { x: event.clientX, y: event.clientY };
  const double = taps.second({ ...point, time: event.timeStamp });

  if (mid && cfg.can.markup && S.marks.some((mark) => mark.id === mid)) {
    taps.forget();
    if (S.markup && S.sel !== mid) hands.selectMark(mid);
    else hands.openMarkSheet(mid, false);
    return;
  }

  const link = S.links && page?.vp ? linkAt(page, event) : null;
  const wires = hands.wswHit(gesture, event);
  if (wires) {
    taps.forget();
    const card = () => hands.wswCard(wires.P, wires.ks);
    // Where a link and wires share the spot, the card waits for the lookup and opens only if no
    // link was found.
    if (!link) return card();
    link.then((found) => (found ? followLink(found) : card()));
    return;
  }
  if (!double)
    link?.then((found) => {
      if (!found) return;
      taps.forget();
      followLink(found);
    });

  if (double) {
    const { x, y } = rel(point);
    // Above 1.05 the zoom goes back to 1, else to 2: 1.5 becomes 1, and 1.04 becomes 2.
    setZoom(S.zoom > 1.05 ? 1 : 2, x, y);
  } else if (S.sel) hands.selectMark('');
}
