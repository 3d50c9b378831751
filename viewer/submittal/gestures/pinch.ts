// The running pinch on the screen: it moves one transform; layout and drawings follow when it ends.
import { clamp, type Point } from '../../kit/geometry.ts';
import { ui } from '../base/elements.ts';
import { ZMAX, ZMIN } from '../pages/column.ts';
import { stopMomentum } from '../pages/momentum.ts';
import { layOutAt, onScroll } from '../pages/navigation.ts';
import { cancelRender, schedPump } from '../pages/scheduler.ts';
import { anchorContent } from '../pages/view.ts';
import { pages, S } from '../state.ts';
import { pinched, pinchOf, transformOf } from './pinch-geometry.ts';
import { input, type PointerKey, taps } from './state.ts';

/** A client position in px of the reading area. */
export function rel({ x, y }: Point): Point {
  const { left, top } = ui.viewer.getBoundingClientRect();
  return { x: x - left, y: y - top };
}

export function startPinch(): void {
  const ids = [...input.ptrs.keys()].slice(0, 2) as [PointerKey, PointerKey];
  const [a, b] = ids.map((id) => rel(input.ptrs.get(id)!));
  const scroll = { x: ui.viewer.scrollLeft, y: ui.viewer.scrollTop };
  input.G = { kind: 'pinch', ids, pinch: pinchOf(a, b, scroll) };
  S.gesture = true;
  cancelRender();
  ui.pages.classList.add('pinching');
}

export function movePinch(): void {
  const { G } = input;
  if (G?.kind !== 'pinch') return;
  const [a, b] = G.ids.map((id) => input.ptrs.get(id));
  if (!a || !b) return;
  G.pinch = pinched(G.pinch, rel(a), rel(b), S.zoom);
  ui.pages.style.transform = transformOf(G.pinch);
}

/** Lets go of the content where the fingers left it. */
export function endPinch(): void {
  const { G } = input;
  if (G?.kind !== 'pinch') return;
  const { c0, f, s } = G.pinch;
  dropTransform();
  S.gesture = false;
  const zoom = clamp(S.zoom * s, ZMIN, ZMAX);
  if (Math.abs(zoom - S.zoom) > 0.001) {
    layOutAt(zoom, { ...anchorContent(c0.x, c0.y), fx: f.x, fy: f.y });
  } else {
    ui.viewer.scrollTo(c0.x - f.x, c0.y - f.y);
    onScroll();
    schedPump(0);
  }
}

/** Gives the pinch up: the content is where it was. */
function cancelPinch(): void {
  dropTransform();
  S.gesture = false;
  schedPump(0);
}

function dropTransform(): void {
  input.G = null;
  ui.pages.style.transform = '';
  ui.pages.classList.remove('pinching');
}

// Two fingers while reading. The web view scrolls by itself; only a second finger brings these events into play.

/** Two fingers that come down this soon after a scroll belong to the web view's scroll. */
const SCROLLING_MS = 60;

function track(touches: TouchList): void {
  for (const { identifier, clientX: x, clientY: y } of touches) input.ptrs.set(`t${identifier}`, { x, y });
}

export function onTouchStart({ touches }: TouchEvent): void {
  if (S.markup || input.TP || !S.doc || !pages.length || S.busy || touches.length !== 2) return;
  if (performance.now() - S.scrollAt < SCROLLING_MS) return;
  stopMomentum();
  input.ptrs.clear();
  track(touches);
  for (const { target } of touches) stayWith(target as Element);
  input.TP = true;
  startPinch();
}

/**
 * A touch reports to the element that it came down on. A mark that is painted anew has left the page, and the reading
 * area would never hear that the fingers went. Hearing of them twice does no harm.
 */
function stayWith(target: Element): void {
  if (!(target instanceof SVGElement)) return;
  target.addEventListener('touchmove', onTouchMove, { passive: false });
  target.addEventListener('touchend', onTouchEnd, { passive: true });
  target.addEventListener('touchcancel', onTouchEnd, { passive: true });
}

export function onTouchMove(event: TouchEvent) {
  if (!input.TP) return;
  if (!event.cancelable) return cancelTouchPinch();
  event.preventDefault();
  track(event.touches);
  movePinch();
}

export function onTouchEnd({ touches }: TouchEvent): void {
  if (!input.TP || touches.length >= 2) return;
  input.TP = false;
  input.ptrs.clear();
  endPinch();
  taps.forget();
}

/** The web view scrolls with these fingers after all. */
function cancelTouchPinch(): void {
  input.TP = false;
  input.ptrs.clear();
  cancelPinch();
}
