// The user's dimensions: their geometry, their primitives, and their ends, which may hold to placements.
import { anchorPoint, turnVector } from '../base/frames.ts';
import type { Placement } from '../base/layout.ts';
import type { Point, Primitive } from '../base/primitive.ts';
import { head, isObj, num, own, r2, str } from '../base/values.ts';
import {
  DIMENSION_TEXT_LIMIT,
  type DimensionEnd,
  type DimensionGeometry,
  type DimensionShape,
  type DimensionType,
  type DrawnView,
  type MovesDocument,
  type PerView,
  type ResolvedDimension,
  type Shape,
} from './document.ts';
import { along, arrowhead, colourOf, DIM_STYLE, direction, roundPoint, styleOf } from './shape-style.ts';
import { entriesOf, mm, recordOf } from './stored-values.ts';

/** A dimension between two known points: a stored one, or the one that is being placed. */
export interface DimensionSpec extends Pick<DimensionShape, 'text' | 'units' | 'style' | 'ts'> {
  x1: number;
  y1: number;
  x2: number;
  y2: number;
  dt?: DimensionType;
  off?: number;
  c?: string;
  lw?: number;
}

/** In paper millimetres: an extension line's gap to its point and its overshoot, an arrowhead, and the text. */
const PAPER = { gap: 1, overshoot: 1.5, arrow: 2.5, text: 2.5 };

const degreesOf = (dx: number, dy: number) => (Math.atan2(dy, dx) * 180) / Math.PI;
export const distance = (from: Point, to: Point) => Math.hypot(to[0] - from[0], to[1] - from[1]);

export function dimGeom(spec: DimensionSpec): DimensionGeometry {
  const [x1, y1, x2, y2, off] = [spec.x1, spec.y1, spec.x2, spec.y2, spec.off].map((value) => mm(value));
  const [P1, P2]: Point[] = [
    [x1, y1],
    [x2, y2],
  ];
  const geometry = (dt: DimensionType, A: Point, B: Point, val: number, ang: number, n: Point) => {
    const M: Point = [(A[0] + B[0]) / 2, (A[1] + B[1]) / 2];
    return { P1, P2, A, B, M, val, ang, n, dt };
  };
  if (spec.dt === 'h') return geometry('h', [x1, y1 + off], [x2, y1 + off], Math.abs(x2 - x1), 0, [0, 1]);
  if (spec.dt === 'v') return geometry('v', [x1 + off, y1], [x1 + off, y2], Math.abs(y2 - y1), -90, [1, 0]);

  const length = distance(P1, P2);
  const [ux, uy] = length ? direction(P1, P2) : [1, 0];
  const normal: Point = [0 - uy, ux];
  const angle = degreesOf(ux, uy);
  const upright = angle >= 90 ? angle - 180 : angle < -90 ? angle + 180 : angle;
  return geometry('a', along(P1, normal, off), along(P2, normal, off), length, upright, normal);
}

/** A length rounded to so many decimals, without separators or trailing zeros. */
export function fmtLen(value: unknown, decimals = 0): string {
  return String(Math.round(num(value) * 10 ** decimals) / 10 ** decimals);
}

export function dimText(spec: Pick<DimensionSpec, 'text' | 'units'>, value: number): string {
  const ownText = head(str(spec.text), DIMENSION_TEXT_LIMIT);
  if (ownText.trim()) return ownText.replaceAll('<>', fmtLen(value));
  return fmtLen(value) + (spec.units === 'mm' ? 'mm' : '');
}

/** In model millimetres. */
export function dimTextHeight(spec: Pick<DimensionSpec, 'ts'>, K: number): number {
  return Math.max(0.5, mm(spec.ts, PAPER.text)) * K;
}

/** Extension lines, the dimension line, its ticks or arrowheads, and the text. */
export function userDimPrims(spec: DimensionSpec, K = 1, g = 'dim'): Primitive[] {
  const { P1, P2, A, B, M, val, ang } = dimGeom(spec);
  const c = colourOf(spec.c) || DIM_STYLE.c;
  const width = num(spec.lw, DIM_STYLE.lw);
  const line = (from: Point, to: Point, lw = width): Primitive => {
    const [[x1, y1], [x2, y2]] = [roundPoint(from), roundPoint(to)];
    return { t: 'line', x1, y1, x2, y2, lw, c, g };
  };
  const extension = (point: Point, end: Point) => {
    if (distance(point, end) < PAPER.gap * K + 0.01) return [];
    const outwards = direction(point, end);
    return [line(along(point, outwards, PAPER.gap * K), along(end, outwards, PAPER.overshoot * K))];
  };
  const endMarks = () => {
    if (distance(A, B) <= 1e-6) return [];
    if (spec.style === 'tick') {
      const slant = turnVector(direction(A, B), -45);
      return [A, B].map((end) => line(along(end, slant, -K), along(end, slant, K), width * 2.5));
    }
    const length = Math.min(PAPER.arrow * K, distance(A, B) / 2.2);
    return [arrowhead(A, B, length, c, g), arrowhead(B, A, length, c, g)];
  };
  const [x, y] = roundPoint(along(M, turnVector([0, -1], ang), K));
  const [s, v] = [r2(dimTextHeight(spec, K)), dimText(spec, val)];
  const text: Primitive = { t: 'text', x, y, s, v, anchor: 'middle', b: 0, rot: r2(ang), lw: 'thin', c, g };
  return [...extension(P1, A), ...extension(P2, B), line(A, B), ...endMarks(), text];
}

/** Where an end was last drawn. */
export function storedPoint(end: unknown): Point {
  return [mm(recordOf(end).x), mm(recordOf(end).y)];
}

/** The key or pid of the placement that an end holds to; empty for a free end. */
export function tieOf(end: unknown): string {
  return str(recordOf(end).k) || str(recordOf(end).pid);
}

/** What the ends of a shape hold to: nothing unless it is a dimension. */
export function tiesOf(shape: Shape): string[] {
  return shape.t === 'dim' ? [tieOf(shape.a), tieOf(shape.b)].filter(Boolean) : [];
}

/** What draws a resolved dimension, or a stored one at the points where it was last drawn. */
export function dimSpec(shape: DimensionShape & Partial<ResolvedDimension>): DimensionSpec {
  const [x1, y1] = Array.isArray(shape._p1) ? shape._p1 : storedPoint(shape.a);
  const [x2, y2] = Array.isArray(shape._p2) ? shape._p2 : storedPoint(shape.b);
  const { dt, off, text, units, style, ts } = shape;
  const { c, lw } = styleOf(shape);
  return { x1, y1, x2, y2, dt, off, text, units, style, ts, c, lw };
}

/** The placements of one view by the names that ends hold to: stable keys first, then pids. */
export function placementsByTie(items: readonly Placement[]): Map<string, Placement> {
  const byTie = new Map<string, Placement>();
  for (const pl of items) {
    if (pl.skey) byTie.set(pl.skey, pl);
    if (!byTie.has(pl.pid)) byTie.set(pl.pid, pl);
  }
  return byTie;
}

/** A copy with its ends on their placements. An end whose placement is gone stays where it was last drawn. */
export function resolveDimension(shape: DimensionShape, byTie: Map<string, Placement>): ResolvedDimension {
  const pointOf = (end: DimensionEnd) => {
    const pl = tieOf(end) && byTie.get(tieOf(end));
    return pl ? anchorPoint(pl, mm(end.ax, 0.5), mm(end.ay, 0.5)) : storedPoint(end);
  };
  const _det = tiesOf(shape).some((tie) => !byTie.has(tie));
  const resolved = { ...shape, _p1: pointOf(shape.a), _p2: pointOf(shape.b), _det };
  return { ...resolved, _g: dimGeom(dimSpec(resolved)) };
}

function writeBack(end: DimensionEnd, point: Point): boolean {
  const [x, y] = roundPoint(point);
  if (!isObj(end) || !end.k || (end.x === x && end.y === y)) return false;
  Object.assign(end, { x, y });
  return true;
}

/** Writes into the document where its attached ends are drawn, for when their part is gone. True if any changed. */
export function refreshDimEnds(moves: MovesDocument, drawn: { views: PerView<DrawnView> }): boolean {
  let written = false;
  for (const viewName of Object.keys(recordOf(moves.shapes))) {
    const resolved = new Map(own(drawn.views, viewName)?.shapes?.map((shape) => [shape.id, shape]));
    for (const shape of entriesOf(moves.shapes, viewName)) {
      const copy = resolved.get(shape.id);
      if (shape.t !== 'dim' || copy?.t !== 'dim' || copy._det) continue;
      if (writeBack(shape.a, copy._p1)) written = true;
      if (writeBack(shape.b, copy._p2)) written = true;
    }
  }
  return written;
}

/** The point locked to the nearest multiple of 45° from the start. */
export function ortho(start: Point, point: Point): Point {
  const [dx, dy] = [point[0] - start[0], point[1] - start[1]];
  if (!dx && !dy) return point;
  const [cos, sin] = turnVector([1, 0], Math.round(degreesOf(dx, dy) / 45) * 45);
  if (Math.abs(sin) < 1e-9) return [point[0], start[1]];
  if (Math.abs(cos) < 1e-9) return [start[0], point[1]];
  return roundPoint(along(start, [cos, sin], dx * cos + dy * sin));
}

/** From one point to another as a reader counts: `dy` upwards, the angle counter-clockwise. */
export function measure(from: Point, to: Point): { dx: number; dy: number; len: number; ang: number } {
  const [dx, dy] = [to[0] - from[0], from[1] - to[1]];
  return { dx: r2(dx), dy: r2(dy), len: r2(Math.hypot(dx, dy)), ang: r2(degreesOf(dx, dy)) };
}
