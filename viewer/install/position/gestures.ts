// Fingers on the Position drawing: pan, pinch, double tap, and a tap on another item's outline.
import { preventFling } from '../../kit/fling.ts';
import { midpoint, type Point, straight, summed } from '../../kit/geometry.ts';
import { createPairs } from '../../kit/taps.ts';
import { haptic } from '../../workshop/feedback.ts';
import { sheet } from '../base/sheet.ts';
import { cur } from '../list/rows.ts';
import { goK } from '../list/stepping.ts';
import { hold, P, pointAt, posFitNow, posZoomAt } from './view.ts';

/** `held` is the drawing's point that stays under the finger, or between the two. */
type Gesture =
  | { kind: 'pan'; held: Point; start: Point; moved: number; k: string | undefined }
  | { kind: 'pinch'; held: Point; apart: number; s: number };

const TAP_SLOP = 8;
const DOUBLE_TAP = { within: 330, near: 40 };
/** A single tap acts only when no second one can follow. */
const SINGLE_TAP_MS = 340;

/** Listens on `area`. Points are measured from the corner of `drawing`; `moved` is told when the view has changed. */
export function posWire(area: HTMLElement, drawing: Element, moved: () => void): void {
  /** In the order in which they came down: the first two pinch. */
  const fingers = new Map<number, Point>();
  const pairs = createPairs(DOUBLE_TAP);
  let gesture: Gesture | null = null;
  let corner: Point = { x: 0, y: 0 };
  let singleTap: ReturnType<typeof setTimeout> | undefined;

  const posRel = (event: PointerEvent): Point => ({
    x: event.clientX - corner.x,
    y: event.clientY - corner.y,
  });

  function startPinch() {
    const [a, b] = fingers.values();
    gesture = { kind: 'pinch', held: pointAt(midpoint(a, b)), apart: Math.max(10, straight(a, b)), s: P.s };
  }

  function tap(at: Point, time: number, k: string | undefined) {
    clearTimeout(singleTap);
    if (pairs.second({ ...at, time })) {
      if (P.s < 2.2) posZoomAt(at, 3);
      else posFitNow();
      return moved();
    }
    const from = cur()?.k;
    if (!k || k === from) return;
    singleTap = setTimeout(() => {
      // What the user has done since counts for more.
      if (cur()?.k !== from || sheet.now) return;
      haptic();
      goK(k);
    }, SINGLE_TAP_MS);
  }

  preventFling(area, '.tools');
  area.addEventListener('pointerdown', (event) => {
    const target = event.target as SVGElement;
    if (event.button !== 0 || target.closest('.tools, #seen')) return;
    // A finger that left unheard would turn every later touch into a pinch.
    if (event.isPrimary) fingers.clear();
    area.setPointerCapture(event.pointerId);
    corner = drawing.getBoundingClientRect();
    const start = posRel(event);
    fingers.set(event.pointerId, start);
    if (fingers.size > 1) startPinch();
    else gesture = { kind: 'pan', held: pointAt(start), start, moved: 0, k: target.dataset.k };
  });

  area.addEventListener('pointermove', (event) => {
    if (!gesture || !fingers.has(event.pointerId)) return;
    fingers.set(event.pointerId, posRel(event));
    const [a, b] = fingers.values();
    if (gesture.kind === 'pan') {
      gesture.moved = Math.max(gesture.moved, summed(gesture.start, a));
      hold(gesture.held, a, P.s);
    } else if (b) hold(gesture.held, midpoint(a, b), (gesture.s * straight(a, b)) / gesture.apart);
    moved();
  });

  function lift(event: PointerEvent) {
    if (!fingers.delete(event.pointerId)) return;
    if (fingers.size > 1) startPinch();
    if (fingers.size > 0) return;
    if (event.type === 'pointerup' && gesture?.kind === 'pan' && gesture.moved < TAP_SLOP)
      tap(posRel(event), event.timeStamp, gesture.k);
    gesture = null;
  }
  area.addEventListener('pointerup', lift);
  area.addEventListener('pointercancel', lift);
}
