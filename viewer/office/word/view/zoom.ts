// The Word view's zoom: by the bar, by pinch, double tap and wheel, and fitted to the width.
import { clamp, type Point, straight } from '../../../kit/geometry.ts';
import { createPairs } from '../../../kit/taps.ts';
import { paint } from '../../events.ts';
import { S } from '../../state.ts';

const [LEAST, MOST] = [0.2, 4];
const MOST_FITTED = 1.6;
/** What stands beside a page, both sides together, in px. */
const BESIDE_PAGE = 34;
const WHEEL_STEP = 1.1;
const DOUBLE_TAP = { within: 300, near: 30 };

export function zoomDocx(z: number): void {
  if (!S.dhost) return;
  S.z = clamp(Math.round(z * 100) / 100, LEAST, MOST);
  // Web views keep text that CSS `zoom` makes small at 8 or 9 px, and the page would wrap anew.
  Object.assign(S.dhost.style, { transform: `scale(${S.z})`, width: `${100 / S.z}%` });
  paint();
}

export function fitDocx(): void {
  if (!S.droot || !S.dv) return;
  const page = S.droot.querySelector<HTMLElement>('section.docx');
  const room = S.dv.clientWidth - 2;
  S.fitZ = !page || room < 50 ? 1 : Math.min(MOST_FITTED, room / (page.offsetWidth + BESIDE_PAGE));
  zoomDocx(S.fitZ);
  // Among wider pages the first one stands in the middle, not at the left edge.
  const widest = page?.parentElement?.offsetWidth ?? 0;
  S.dv.scrollLeft = Math.max(0, ((widest - BESIDE_PAGE - (page?.offsetWidth ?? 0)) / 2) * S.z - 1);
}

/** After the view's width may have changed: a fitted zoom follows, one chosen by hand stays. */
export function refitDocx(): void {
  const { dv, z } = S;
  if (!S.ready || !dv || dv.hidden || S.wv !== 'pages' || Math.abs(z - S.fitZ) >= 0.02) return;
  const top = dv.scrollTop / z;
  fitDocx();
  dv.scrollTop = top * S.z;
}

/** Holds the document's point that is now at this place of the view; the answer zooms about it. */
function holdPoint(view: HTMLElement, at: Point): (z: number) => void {
  const x = (view.scrollLeft + at.x) / S.z;
  const y = (view.scrollTop + at.y) / S.z;
  return (z) => {
    zoomDocx(z);
    view.scrollTo(x * S.z - at.x, y * S.z - at.y);
  };
}

export function zoomAtCentre(z: number): void {
  if (S.dv) holdPoint(S.dv, { x: S.dv.clientWidth / 2, y: S.dv.clientHeight / 2 })(z);
}

export function docPinch(view: HTMLElement): void {
  const taps = createPairs({
    ...DOUBLE_TAP,
    distance: (a, b) => Math.max(Math.abs(a.x - b.x), Math.abs(a.y - b.y)),
  });
  let pinch: { spread: number; z: number; zoomTo(z: number): void } | null = null;

  function placeOf({ clientX, clientY }: Touch | WheelEvent): Point {
    const { left, top } = view.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  }

  function take(event: Event) {
    if (event.cancelable) event.preventDefault();
  }

  function onStart(event: TouchEvent) {
    const [a, b] = [...event.touches].map(placeOf);
    if (b) {
      take(event);
      taps.forget();
      const zoomTo = holdPoint(view, { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });
      pinch = { spread: Math.max(1, straight(a, b)), z: S.z, zoomTo };
    } else if (taps.second({ ...a, time: event.timeStamp })) {
      take(event);
      holdPoint(view, a)(S.z > 1.3 * S.fitZ ? S.fitZ : 2 * S.fitZ);
    }
  }

  function onMove(event: TouchEvent) {
    const [a, b] = [...event.touches].map(placeOf);
    if (!pinch || !b) return;
    take(event);
    pinch.zoomTo((pinch.z * straight(a, b)) / pinch.spread);
  }

  function onEnd(event: TouchEvent) {
    if (event.touches.length < 2) pinch = null;
  }

  function onWheel(event: WheelEvent) {
    if (!event.ctrlKey && !event.metaKey) return;
    take(event);
    holdPoint(view, placeOf(event))(event.deltaY < 0 ? S.z * WHEEL_STEP : S.z / WHEEL_STEP);
  }

  view.addEventListener('touchstart', onStart, { passive: false });
  view.addEventListener('touchmove', onMove, { passive: false });
  view.addEventListener('touchend', onEnd);
  view.addEventListener('touchcancel', onEnd);
  view.addEventListener('wheel', onWheel, { passive: false });
  // The web view took the finger to scroll: two quick flicks are no double tap.
  view.addEventListener('pointercancel', taps.forget);
}
