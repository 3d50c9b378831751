// Pans and zooms a diagram by its view box: drag, pinch and wheel. A double tap or click shows all of it again.
// A new view box repaints the whole picture, which is slow for a large panel as drawn. So while the view moves, the
// picture's layer is only transformed, and the view box is written when the fingers leave or the wheel rests.
import { preventFling } from '../../../kit/fling.ts';
import { clientPoint, midpoint, type Point, straight } from '../../../kit/geometry.ts';
import { createPairs, createPress } from '../../../kit/taps.ts';
import type { Rect } from '../../base/primitive.ts';
import { mm } from '../diagrams/sketch.ts';
import { allowedFactor, keptInSight, moved, transformTo } from './view-box.ts';

const WHEEL_STEP = 1.2;
const WHEEL_REST_MS = 300;

/** Of one finger or two. */
function gripOf([a, b = a]: Iterable<Point>) {
  return { middle: midpoint(a, b), spread: Math.max(1, straight(a, b)) };
}

/** Null when the area holds no picture. */
export function camera(wrap: HTMLElement): { fit(): void } | null {
  const svg = wrap.querySelector('svg');
  if (!svg) return null;
  const layer = Object.assign(document.createElement('div'), { className: 'pdz-layer' });
  svg.replaceWith(layer);
  layer.append(svg);
  const [x, y, w, h] = (svg.getAttribute('viewBox') ?? '').split(' ').map(Number);
  const whole = { x, y, w, h };
  let view = whole;
  let written = whole;
  let rest = 0;
  /** Where each pointer that is down was last. */
  const fingers = new Map<number, Point>();
  const press = createPress({ slop: 12, longest: 400 });
  const taps = createPairs({ within: 350, near: 40 });

  const screen = () => {
    const { left, top } = wrap.getBoundingClientRect();
    return { x: left + wrap.clientLeft, y: top + wrap.clientTop, w: wrap.clientWidth, h: wrap.clientHeight };
  };
  const settle = () => {
    clearTimeout(rest);
    layer.style.cssText = '';
    if (view !== written) svg.setAttribute('viewBox', [view.x, view.y, view.w, view.h].map(mm).join(' '));
    written = view;
  };
  const show = (next: Rect) => {
    view = next;
    Object.assign(layer.style, { transform: transformTo(view, written, screen()), willChange: 'transform' });
    clearTimeout(rest);
    if (!fingers.size) rest = window.setTimeout(settle, WHEEL_REST_MS);
  };
  const showWhole = () => {
    view = whole;
    settle();
  };

  function onWheel(event: WheelEvent) {
    event.preventDefault();
    const k = event.deltaY < 0 ? 1 / WHEEL_STEP : WHEEL_STEP;
    if (allowedFactor(view, whole, k) === k)
      show(moved(view, screen(), k, clientPoint(event), clientPoint(event)));
  }
  function onDown(event: PointerEvent) {
    if (event.button !== 0) return;
    // A finger that left unheard would turn every later drag into a pinch.
    if (event.isPrimary) fingers.clear();
    fingers.set(event.pointerId, clientPoint(event));
    press.down(event);
    try {
      wrap.setPointerCapture(event.pointerId);
    } catch {
      // The pointer has gone already.
    }
  }
  function onMove(event: PointerEvent) {
    if (!fingers.has(event.pointerId)) return;
    press.move(event);
    const before = gripOf(fingers.values());
    fingers.set(event.pointerId, clientPoint(event));
    const now = gripOf(fingers.values());
    const k = allowedFactor(view, whole, before.spread / now.spread);
    show(keptInSight(moved(view, screen(), k, before.middle, now.middle), whole));
  }
  function onUp(event: PointerEvent) {
    fingers.delete(event.pointerId);
    // Not every web view sends `dblclick` for fingers.
    const tap = press.up(event);
    if (tap && taps.second(tap)) showWhole();
    else if (!fingers.size) settle();
  }
  function onCancel(event: PointerEvent) {
    fingers.delete(event.pointerId);
    press.cancel(event);
    if (!fingers.size) settle();
  }

  wrap.addEventListener('wheel', onWheel, { passive: false });
  wrap.addEventListener('pointerdown', onDown);
  wrap.addEventListener('pointermove', onMove);
  wrap.addEventListener('pointerup', onUp);
  wrap.addEventListener('pointercancel', onCancel);
  wrap.addEventListener('dblclick', showWhole);
  preventFling(wrap);
  return { fit: showWhole };
}
