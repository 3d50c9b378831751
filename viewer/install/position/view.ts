// Which part of the Position drawing is in sight: zoom and centre, and the view box that follows from them.
import { clamp, type Point } from '../../kit/geometry.ts';
import { around, grown, middle, type Rect } from './geometry.ts';

export const P = {
  /** The zoom; 1 shows the fit box. */
  s: 1,
  /** The drawing's point in the middle of the pane. */
  cx: 50,
  cy: 50,
  /** The fit box: the surface with its margin. */
  FB: { x: 0, y: 0, w: 100, h: 100 } as Rect,
  /** Names the surface and the side that the view belongs to. */
  key: '',
  /** The drawing area's size in px. */
  W: 640,
  H: 480,
};

export interface ViewBox extends Rect {
  /** Millimetres per screen pixel. */
  k: number;
}

/** For the attribute of a drawing. */
export const viewBoxText = ({ x, y, w, h }: Rect): string => `${x} ${y} ${w} ${h}`;

const posFit = (S: Rect): Rect => grown(S, Math.max(1, 0.12 * Math.max(S.w, S.h)));

export function vbox(): ViewBox {
  const k = Math.max(P.FB.w / P.W, P.FB.h / P.H) / P.s;
  return { ...around({ x: P.cx, y: P.cy }, P.W * k, P.H * k), k };
}

/** The drawing's point under a point of the pane. */
export function pointAt({ x, y }: Point): Point {
  const view = vbox();
  return { x: view.x + x * view.k, y: view.y + y * view.k };
}

/** Sets the zoom, and puts a point of the drawing under a point of the pane. */
export function hold(point: Point, under: Point, zoom: number): void {
  P.s = clamp(zoom, 0.6, 60);
  const { k } = vbox();
  P.cx = point.x - (under.x - P.W / 2) * k;
  P.cy = point.y - (under.y - P.H / 2) * k;
}

export const paneMiddle = (): Point => ({ x: P.W / 2, y: P.H / 2 });

/** Zooms by a factor about a point of the pane. */
export const posZoomAt = (at: Point, factor: number): void => hold(pointAt(at), at, P.s * factor);

export const posFitNow = (): void => hold(middle(P.FB), paneMiddle(), 1);

/** Zooms onto an item, which then fills about a quarter of the pane. */
export function posFocus(I: Rect): void {
  const zoom = Math.min(P.FB.w / Math.max(1, I.w), P.FB.h / Math.max(1, I.h)) / 4;
  hold(middle(I), paneMiddle(), clamp(zoom, 1, 40));
}

/** Shows the whole surface when it is another one than before, or seen from its other side. Else the view stays. */
export function followSurface(key: string, S: Rect): void {
  P.FB = posFit(S);
  if (key === P.key) return;
  P.key = key;
  posFitNow();
}
