// The running pinch on the screen: it moves one transform; layout and drawings follow when it ends.
import { clamp, type Point } from '../../kit/geometry.ts';
import { ZMAX, ZMIN } from '../pages/column.ts';
import { afterZoom, layout, onScroll } from '../pages/moves.ts';
import { cancelRender, schedPump } from '../pages/scheduler.ts';
import { anchorContent, restoreAnchor } from '../pages/view.ts';
import { S } from '../state.ts';
import { ui } from '../ui.ts';
import { pinched, pinchOf, transformOf } from './pinch.ts';
import { hand, type PointerKey } from './state.ts';

/** A client position in px of the reading area. */
export function rel({ x, y }: Point): Point {
  const { left, top } = ui.viewer.getBoundingClientRect();
  return { x: x - left, y: y - top };
}

export function startPinch(): void {
  const ids = [...hand.ptrs.keys()].slice(0, 2) as [PointerKey, PointerKey];
  const [a, b] = ids.map((id) => rel(hand.ptrs.get(id)!));
  const scroll = { x: ui.viewer.scrollLeft, y: ui.viewer.scrollTop };
  hand.G = { kind: 'pinch', ids, pinch: pinchOf(a, b, scroll) };
  S.gesture = true;
  cancelRender();
  ui.pages.classList.add('pinching');
}

export function movePinch(): void {
  const { G } = hand;
  if (G?.kind !== 'pinch') return;
  const [a, b] = G.ids.map((id) => hand.ptrs.get(id));
  if (!a || !b) return;
  G.pinch = pinched(G.pinch, rel(a), rel(b), S.zoom);
  ui.pages.style.transform = transformOf(G.pinch);
}

/** Lets go of the content where the fingers left it. */
export function endPinch(): void {
  const { G } = hand;
  if (G?.kind !== 'pinch') return;
  const { c0, f, s } = G.pinch;
  dropTransform();
  const zoom = clamp(S.zoom * s, ZMIN, ZMAX);
  if (Math.abs(zoom - S.zoom) > 0.001) {
    const place = anchorContent(c0.x, c0.y);
    S.zoom = zoom;
    layout();
    restoreAnchor({ ...place, fx: f.x, fy: f.y });
    S.gesture = false;
    afterZoom();
  } else {
    ui.viewer.scrollTo(c0.x - f.x, c0.y - f.y);
    S.gesture = false;
    onScroll();
    schedPump(0);
  }
}

/** Gives the pinch up: the content is where it was. */
export function cancelPinch(): void {
  dropTransform();
  S.gesture = false;
  schedPump(0);
}

function dropTransform(): void {
  hand.G = null;
  ui.pages.style.transform = '';
  ui.pages.classList.remove('pinching');
}
