// The arithmetic of a diagram's camera: a view box, fitted whole into the middle of its box on the screen.
import { clamp, type Point } from '../../../kit/geometry.ts';
import type { Rect } from '../../base/primitive.ts';

/** The view's width, as a multiple of the whole picture's. */
const WIDEST = 6;
const NARROWEST = 1 / 40;

/** So much of the view, or of the picture when that is smaller, stays over the picture. */
const LEAST_OVERLAP = 0.2;

/** Model units to a pixel. */
const scaleOf = (view: Rect, screen: Rect) =>
  Math.max(view.w / Math.max(1, screen.w), view.h / Math.max(1, screen.h));

function toModel(view: Rect, screen: Rect, { x, y }: Point): Point {
  const s = scaleOf(view, screen);
  return {
    x: view.x + view.w / 2 + (x - screen.x - screen.w / 2) * s,
    y: view.y + view.h / 2 + (y - screen.y - screen.h / 2) * s,
  };
}

/** The factor nearest to `k` that keeps the view within its limits. */
export const allowedFactor = (view: Rect, whole: Rect, k: number) =>
  clamp(k, (whole.w * NARROWEST) / view.w, (whole.w * WIDEST) / view.w);

/** The view `k` times as wide, in which what lay under the pixel `from` lies under `to`. */
export function moved(view: Rect, screen: Rect, k: number, from: Point, to: Point): Rect {
  const sized = { ...view, w: view.w * k, h: view.h * k };
  const [held, under] = [toModel(view, screen, from), toModel(sized, screen, to)];
  return { ...sized, x: view.x + held.x - under.x, y: view.y + held.y - under.y };
}

/** The CSS transform, about the screen box's middle, that makes a picture painted for one view show another. */
export function transformTo(view: Rect, painted: Rect, screen: Rect): string {
  const s = scaleOf(view, screen);
  const dx = (painted.x + painted.w / 2 - view.x - view.w / 2) / s;
  const dy = (painted.y + painted.h / 2 - view.y - view.h / 2) / s;
  return `translate(${dx}px, ${dy}px) scale(${painted.w / view.w})`;
}

/** A finger cannot push the picture out of sight: the enlarged diagram has no button that brings it back. */
export function keptInSight(view: Rect, whole: Rect): Rect {
  const along = (at: number, length: number, start: number, total: number) => {
    const overlap = LEAST_OVERLAP * Math.min(length, total);
    return clamp(at, start + overlap - length, start + total - overlap);
  };
  return { ...view, x: along(view.x, view.w, whole.x, whole.w), y: along(view.y, view.h, whole.y, whole.h) };
}
