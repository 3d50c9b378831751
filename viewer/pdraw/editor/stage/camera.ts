// The camera: between the pixels of the stage and the millimetres of the page that it shows.
import type { Point, Size } from '../../base/primitive.ts';
import { clamp } from '../../base/values.ts';

export interface Camera {
  /** The page point at the stage's top-left corner. */
  x: number;
  y: number;
  /** Pixels to a millimetre of the page. */
  k: number;
}

export const KMIN = 0.02;
export const KMAX = 40;

/** Pixels to one unit of a wheel event, by its `deltaMode`: pixels, lines, pages. */
const WHEEL_UNITS = [1, 16, 400];

/** The whole page in the middle of a stage of `cw` × `ch` pixels, with `pad` pixels around it. */
export function fit(page: Size, cw: number, ch: number, pad = 14): Camera {
  const [w, h] = [Math.max(1, page.w), Math.max(1, page.h)];
  const k = clamp(Math.min((cw - 2 * pad) / w, (ch - 2 * pad) / h), KMIN, KMAX);
  return { x: w / 2 - cw / (2 * k), y: h / 2 - ch / (2 * k), k };
}

/** Zoomed by a factor; the page point under the pixel stays under it. */
export function zoomAt(cam: Camera, px: number, py: number, factor: number): Camera {
  const k = clamp(cam.k * factor, KMIN, KMAX);
  return { x: cam.x + (px / cam.k - px / k), y: cam.y + (py / cam.k - py / k), k };
}

export function toPage(cam: Camera, px: number, py: number): Point {
  return [cam.x + px / cam.k, cam.y + py / cam.k];
}

export function toScreen(cam: Camera, x: number, y: number): Point {
  return [(x - cam.x) * cam.k, (y - cam.y) * cam.k];
}

/** A wheel event's delta in pixels. */
export function wheelPixels(delta: number, deltaMode = 0): number {
  return delta * (WHEEL_UNITS[deltaMode] ?? 1);
}

/** The zoom factor of one wheel event. Rolling towards the user zooms out. */
export function wheelFactor(deltaY: number, deltaMode = 0): number {
  return clamp(1.0015 ** -wheelPixels(deltaY, deltaMode), 0.8, 1.25);
}
