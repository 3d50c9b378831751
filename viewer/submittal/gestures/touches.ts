// Two fingers while reading. The web view scrolls by itself; only a second finger brings these events into play.
import { stopMomentum } from '../pages/momentum.ts';
import { pages, S } from '../state.ts';
import { hand } from './state.ts';
import { taps } from './tap.ts';
import { cancelPinch, endPinch, movePinch, startPinch } from './zooming.ts';

/** Two fingers that come down this soon after a scroll belong to the web view's scroll. */
const SCROLLING_MS = 60;

function track(touches: TouchList): void {
  for (const { identifier, clientX: x, clientY: y } of touches) hand.ptrs.set(`t${identifier}`, { x, y });
}

export function onTouchStart({ touches }: TouchEvent): void {
  if (S.markup || hand.TP || !S.doc || !pages.length || S.busy || touches.length !== 2) return;
  if (performance.now() - S.scrollAt < SCROLLING_MS) return;
  stopMomentum();
  hand.ptrs.clear();
  track(touches);
  for (const { target } of touches) stayWith(target as Element);
  hand.TP = true;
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
  if (!hand.TP) return;
  if (!event.cancelable) return cancelTouchPinch();
  event.preventDefault();
  track(event.touches);
  movePinch();
}

export function onTouchEnd({ touches }: TouchEvent): void {
  if (!hand.TP || touches.length >= 2) return;
  hand.TP = false;
  hand.ptrs.clear();
  endPinch();
  taps.forget();
}

/** The web view scrolls with these fingers after all. */
function cancelTouchPinch(): void {
  hand.TP = false;
  hand.ptrs.clear();
  cancelPinch();
}
