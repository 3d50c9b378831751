// Turned placements. Any angle is read as quarter turns plus a residual in [−45, 45): a placement's box is the one
// after the quarter turns, and the residual turns its drawing about the centre of that box.
import type { Bounds } from './layout.ts';
import type { Point, Primitive, Rect, Size } from './primitive.ts';
import type { SymbolRecord } from './symbol.ts';
import { num, own, r2, r4 } from './values.ts';

/** Tells outside editors that the engine draws any angle itself. */
export const ROT_ANY = true;

/** The geometry of a placement. */
export interface TurnedBox extends Rect {
  rot?: number;
  mx?: number;
  my?: number;
}

/** A box by its centre, turned by `a` degrees. Handles, anchors and hit tests work in it. */
export interface Frame extends Size {
  cx: number;
  cy: number;
  a: number;
}

/** `a` is the residual after `q` quarter turns. */
export interface PlacementFrame extends Frame {
  q: number;
}

/** From a symbol's own units to view millimetres. */
export type SymbolMap = (u: number, v: number) => Point;

const r3 = (value: number) => Math.round(value * 1000) / 1000 + 0;
const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** Degrees in [0, 360), to a thousandth. */
export function normDeg(angle: unknown): number {
  const turn = num(angle) % 360;
  return r3(turn < 0 ? turn + 360 : turn) % 360;
}

/** Degrees in (−180, 180], as texts and tips give them. */
export function signedDeg(angle: unknown): number {
  const degrees = normDeg(angle);
  return degrees > 180 ? r4(degrees - 360) : degrees;
}

/** An angle as `q` quarter turns and the residual `f`. */
export function rotQuarter(angle: unknown): { q: number; f: number } {
  const degrees = normDeg(angle);
  const turns = Math.round(degrees / 90);
  return { q: turns % 4, f: r3(degrees - 90 * turns) };
}

/** At this angle a placement's width runs along its symbol's height. */
export function isSideways(angle: unknown): boolean {
  return rotQuarter(angle).q % 2 === 1;
}

/** The vector turned clockwise. */
export function turnVector([x, y]: Readonly<Point>, degrees: number): Point {
  const cos = Math.cos(radians(degrees));
  const sin = Math.sin(radians(degrees));
  return [x * cos - y * sin, x * sin + y * cos];
}

/** The point turned clockwise about a centre. */
export function rotPt([x, y]: Readonly<Point>, [cx, cy]: Readonly<Point>, degrees: number): Point {
  const [dx, dy] = turnVector([x - cx, y - cy], degrees);
  return [cx + dx, cy + dy];
}

/** The box alone, in numbers: a saved placement may hold them as texts. */
export function rectOf({ x, y, w, h }: Rect): Rect {
  return { x: num(x), y: num(y), w: num(w), h: num(h) };
}

export function centreOf({ x, y, w, h }: Rect): Point {
  return [x + w / 2, y + h / 2];
}

/** Clockwise from the top-left. */
export function cornersOf({ x, y, w, h }: Rect): Point[] {
  return [
    [x, y],
    [x + w, y],
    [x + w, y + h],
    [x, y + h],
  ];
}

/** The largest rectangle of a picture's proportions in the middle of this one. */
export function fitted({ x, y, w, h }: Rect, picture: Size): Rect {
  const scale = Math.min(w / picture.w, h / picture.h);
  const size = { w: picture.w * scale, h: picture.h * scale };
  return { x: x + (w - size.w) / 2, y: y + (h - size.h) / 2, ...size };
}

/** The lowest and the highest coordinates of the points. */
export function boundsAround(points: readonly Readonly<Point>[]): Bounds {
  let [x0, y0, x1, y1] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [x, y] of points)
    [x0, y0, x1, y1] = [Math.min(x0, x), Math.min(y0, y), Math.max(x1, x), Math.max(y1, y)];
  return { x0, y0, x1, y1 };
}

/** The smallest upright box around the points. */
export function rectAround(points: readonly Readonly<Point>[]): Rect {
  const { x0, y0, x1, y1 } = boundsAround(points);
  return { x: x0, y: y0, w: x1 - x0, h: y1 - y0 };
}

/** The point at these fractions of the frame, in its own turned axes: (0, 0) is its top-left. */
export function framePoint({ cx, cy, w, h, a }: Frame, ax: number, ay: number): Point {
  const [dx, dy] = turnVector([(ax - 0.5) * w, (ay - 0.5) * h], a);
  return [cx + dx, cy + dy];
}

/** A point in the frame's own axes, counted from its centre. */
export function localPoint({ cx, cy, a }: Omit<Frame, 'w' | 'h'>, [x, y]: Readonly<Point>): Point {
  return turnVector([x - cx, y - cy], -a);
}

/** Whether the point lies in this share of the frame's width and height, around its centre. */
export function isWithin(frame: Frame, point: Readonly<Point>, share = 1): boolean {
  const [x, y] = localPoint(frame, point);
  return Math.abs(x) <= (share * frame.w) / 2 && Math.abs(y) <= (share * frame.h) / 2;
}

/** Where nobody presses by accident. */
export const isInMiddle = (frame: Frame, point: Readonly<Point>) => isWithin(frame, point, 0.5);

/** Clockwise from the top-left of the unturned box. */
export function frameCorners(frame: Frame): Point[] {
  return cornersOf({ x: 0, y: 0, w: 1, h: 1 }).map(([ax, ay]) => framePoint(frame, ax, ay));
}

export function plFrame(pl: TurnedBox): PlacementFrame {
  const { x, y, w, h } = rectOf(pl);
  const { q, f } = rotQuarter(pl.rot);
  return { cx: x + w / 2, cy: y + h / 2, w, h, a: f, q };
}

export function plCorners(pl: TurnedBox): Point[] {
  return rotQuarter(pl.rot).f ? frameCorners(plFrame(pl)) : cornersOf(rectOf(pl));
}

/** The upright box around the turned placement. */
export function plBounds(pl: TurnedBox): Rect {
  return rotQuarter(pl.rot).f ? rectAround(plCorners(pl)) : rectOf(pl);
}

/** The point at these fractions of the placement's frame; without them, its centre. */
export function anchorPoint(pl: TurnedBox, ax?: number, ay?: number): Point {
  return framePoint(plFrame(pl), num(ax, 0.5), num(ay, 0.5));
}

/** A point as fractions of the placement's frame; outside it they leave 0 to 1. */
export function anchorOf(pl: TurnedBox, point: Readonly<Point>): { ax: number; ay: number } {
  const frame = plFrame(pl);
  const [x, y] = localPoint(frame, point);
  return { ax: frame.w ? r4(x / frame.w + 0.5) : 0.5, ay: frame.h ? r4(y / frame.h + 0.5) : 0.5 };
}

/** Its size with the quarter turns undone. */
export function plOwnSize(pl: Size & { rot?: number }): Size {
  return isSideways(pl.rot) ? { w: pl.h, h: pl.w } : { w: pl.w, h: pl.h };
}

/** The geometry of the placement when it is turned to an absolute angle, about its centre. */
export function setRot(pl: TurnedBox, angle: number): Rect & { rot: number } {
  const frame = plFrame(pl);
  const [w, h] = isSideways(pl.rot) === isSideways(angle) ? [frame.w, frame.h] : [frame.h, frame.w];
  return { rot: normDeg(angle), w: r2(w), h: r2(h), x: r2(frame.cx - w / 2), y: r2(frame.cy - h / 2) };
}

/** Turns the placement itself. */
export function rotatePl<T extends TurnedBox>(pl: T, angle: number): T {
  return Object.assign(pl, setRot(pl, angle));
}

/** The resize handles, each with the signs of its side in x and y. */
export const HANDLES: Readonly<Record<string, Readonly<Point>>> = {
  nw: [-1, -1],
  n: [0, -1],
  ne: [1, -1],
  e: [1, 0],
  se: [1, 1],
  s: [0, 1],
  sw: [-1, 1],
  w: [-1, 0],
};

export interface ResizeOptions {
  /** Keep the ratio of width to height. */
  ratio?: boolean;
  /** Resize about the centre. */
  centre?: boolean;
  /** The smallest width and height; 1 mm. */
  min?: number;
}

/** The frame with one handle dragged to a point. The opposite side or corner keeps its place on the drawing. */
export function resizeFrame<F extends Frame>(
  frame: F,
  handle: string,
  point: Readonly<Point>,
  { ratio, centre, min = 1 }: ResizeOptions = {},
): F {
  const signs = own(HANDLES, handle);
  if (!signs) return frame;
  const [sx, sy] = signs;
  const [vx, vy] = localPoint(frame, point);
  const dragged = (sign: number, to: number, size: number) =>
    centre ? 2 * Math.abs(to) : sign * to + size / 2;
  let w = Math.max(min, sx ? dragged(sx, vx, frame.w) : frame.w);
  let h = Math.max(min, sy ? dragged(sy, vy, frame.h) : frame.h);
  if (ratio && frame.w > 0 && frame.h > 0) {
    const scale = Math.max(sx ? w / frame.w : 0, sy ? h / frame.h : 0);
    [w, h] = [Math.max(min, frame.w * scale), Math.max(min, frame.h * scale)];
  }
  const [dx, dy] = centre
    ? [0, 0]
    : turnVector([(sx * (w - frame.w)) / 2, (sy * (h - frame.h)) / 2], frame.a);
  return { ...frame, cx: r2(frame.cx + dx), cy: r2(frame.cy + dy), w: r2(w), h: r2(h) };
}

type SymbolBox = Pick<SymbolRecord, 'w' | 'h' | 'stretch'>;

/** Stretches a symbol into the placement's box, mirrors it, and turns it by 0, 90, 180 or 270 degrees. */
export function quarterTransform(pl: TurnedBox, sym: SymbolBox, quarter: number): SymbolMap {
  const [bw, bh] = quarter % 180 ? [pl.h, pl.w] : [pl.w, pl.h];
  let sx = bw / Math.max(0.001, sym.w);
  let sy = bh / Math.max(0.001, sym.h);
  let [ox, oy] = [0, 0];
  if (sym.stretch === 'fixed') {
    sx = sy = Math.min(sx, sy);
    [ox, oy] = [(bw - sym.w * sx) / 2, (bh - sym.h * sy) / 2];
  }
  return (u, v) => {
    const x = pl.mx ? bw - (u * sx + ox) : u * sx + ox;
    const y = pl.my ? bh - (v * sy + oy) : v * sy + oy;
    if (quarter === 90) return [pl.x + (bh - y), pl.y + x];
    if (quarter === 180) return [pl.x + (bw - x), pl.y + (bh - y)];
    if (quarter === 270) return [pl.x + y, pl.y + (bw - x)];
    return [pl.x + x, pl.y + y];
  };
}

/** The whole map of a placement: quarter turns, then the residual. */
export function placeTransform(pl: TurnedBox, sym: SymbolBox): SymbolMap {
  const { q, f } = rotQuarter(pl.rot);
  const map = quarterTransform(pl, sym, 90 * q);
  return f ? (u, v) => rotPt(map(u, v), centreOf(pl), f) : map;
}

/** Copies of the primitives, turned about a centre. Rectangles become polygons; pictures stay upright. */
export function turnPrims(prims: Primitive[], centre: Readonly<Point>, degrees: number): Primitive[] {
  if (!degrees) return prims;
  const turn = (point: Point) => rotPt(point, centre, degrees);
  return prims.map((prim): Primitive => {
    switch (prim.t) {
      case 'line': {
        const [[x1, y1], [x2, y2]] = [turn([prim.x1, prim.y1]), turn([prim.x2, prim.y2])];
        return { ...prim, x1, y1, x2, y2 };
      }
      case 'rect': {
        const { x, y, w, h, rx: _radius, ...style } = prim;
        return { ...style, t: 'poly', pts: cornersOf({ x, y, w, h }).map(turn), closed: true };
      }
      case 'ellipse': {
        const [cx, cy] = turn([prim.cx, prim.cy]);
        const isCircle = Math.abs(prim.rx - prim.ry) <= 0.001;
        return isCircle ? { ...prim, cx, cy } : { ...prim, cx, cy, rot: r2((prim.rot ?? 0) + degrees) };
      }
      case 'poly':
        return { ...prim, pts: prim.pts.map(turn) };
      case 'text': {
        const [x, y] = turn([prim.x, prim.y]);
        return { ...prim, x, y, rot: r2((prim.rot ?? 0) + degrees) };
      }
      case 'image': {
        const [cx, cy] = turn(centreOf(prim));
        return { ...prim, x: cx - prim.w / 2, y: cy - prim.h / 2 };
      }
      default:
        return { ...(prim as Primitive) };
    }
  });
}

/** No drawn arc goes round more than twice; a stored angle of 1e12 must not ask for as many points. */
const MOST_ARC_STEPS = 72;

/** Points along an arc, clockwise from `a0` to `a1` degrees, at most 10° apart. Equal angles give a full circle. */
export function arcPts(cx: number, cy: number, r: number, a0: number, a1: number): Point[] {
  const span = a1 > a0 ? a1 - a0 : a1 - a0 + 360;
  const steps = Math.min(MOST_ARC_STEPS, Math.max(6, Math.ceil(span / 10)));
  return Array.from({ length: steps + 1 }, (_, i) => {
    const angle = radians(a0 + (span * i) / steps);
    return [cx + r * Math.cos(angle), cy + r * Math.sin(angle)];
  });
}
