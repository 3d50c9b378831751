// The Position drawing in millimetres: an item's shape and dimension lines. x runs to the right as seen, y downwards.
// The numbers are the server's distances; the boxes only place the lines.
import { type Box, overlap, type Point } from '../../kit/geometry.ts';
import { r1 } from '../base/numbers.ts';
import type { EdgeDistances, InstallRow, SurfaceBox } from '../record.ts';

export interface Rect extends Point {
  readonly w: number;
  readonly h: number;
}

export interface Line {
  x1: number;
  y1: number;
  x2: number;
  y2: number;
}

export type Side = keyof EdgeDistances;

export interface Dimension extends Line {
  /** The edge of the surface as seen, or "a" for the offset along the carrier. */
  k: Side | 'a';
  v: number;
  /** It ends on a rail's centre line or a hole's centre. */
  c: boolean;
}

export interface Geometry {
  /** The surface, the item (its hole, when it is punched) and its carrier. */
  S: Rect;
  I: Rect;
  C?: Rect;
  /** Left, right, top, bottom, then the offset; only those that are known. */
  dims: Dimension[];
  /** A DIN rail's centre line. */
  cl?: Line;
  /** The hole. */
  pu?: { shape: 'circle' | 'square'; cx: number; cy: number; w: number; h: number };
}

export const middle = ({ x, y, w, h }: Rect): Point => ({ x: x + w / 2, y: y + h / 2 });
export const around = ({ x, y }: Point, w: number, h: number): Rect => ({ x: x - w / 2, y: y - h / 2, w, h });
export const grown = (rect: Rect, by: number): Rect => around(middle(rect), rect.w + 2 * by, rect.h + 2 * by);

const corners = ({ x, y, w, h }: Rect): Box => [x, y, x + w, y + h];
export const overlaps = (a: Rect, b: Rect): boolean => overlap(corners(a), corners(b));

/** `mir`: a door seen from the inside. */
const across = (u: number, mir: boolean) => (mir ? -u : u);

function rectOf({ u0, u1, v0, v1 }: SurfaceBox, mir: boolean): Rect {
  const x = Math.min(across(u0, mir), across(u1, mir));
  return { x, y: -Math.max(v0, v1), w: Math.abs(u1 - u0), h: Math.abs(v1 - v0) };
}

const NOWHERE: SurfaceBox = { u0: 0, u1: 0, v0: 0, v1: 0 };

/** The rectangle that an item is drawn in: around its hole, else its box. */
export function itemRect({ box, punch }: InstallRow, mir: boolean): Rect {
  if (!box || !punch) return rectOf(box ?? NOWHERE, mir);
  return around({ x: across(punch.cx, mir), y: -punch.cy }, punch.w, punch.h);
}

/** How a DIN rail lies; empty for anything else. */
export function railAxis({ cat, box }: InstallRow): 'h' | 'v' | '' {
  if (cat !== 'rail' || !box) return '';
  const { w, h } = rectOf(box, false);
  return w >= h ? 'h' : 'v';
}

/** From a rail's edge to its centre line. */
function railHalf({ box = NOWHERE }: InstallRow, axis: 'h' | 'v'): number {
  const { w, h } = rectOf(box, false);
  return (axis === 'h' ? h : w) / 2;
}

export function geo(row: InstallRow, surface: SurfaceBox, mir: boolean, carrier?: InstallRow): Geometry {
  const [S, I] = [rectOf(surface, mir), itemRect(row, mir)];
  const G: Geometry = { S, I, dims: [] };
  if (!row.box) return G;

  const { x: cx, y: cy } = middle(I);
  const { punch } = row;
  const axis = punch ? '' : railAxis(row);
  const half = axis ? railHalf(row, axis) : 0;
  const { l, r, t, b } = punch?.c ?? row.dist ?? {};
  const [centredX, centredY] = [!!punch || axis === 'v', !!punch || axis === 'h'];
  const [left, right] = centredX ? [cx, cx] : [I.x, I.x + I.w];
  const [top, bottom] = centredY ? [cy, cy] : [I.y, I.y + I.h];
  const add = (k: Side, given: EdgeDistances[Side], c: boolean, line: Line) => {
    if (typeof given === 'number') G.dims.push({ k, v: given + (c ? half : 0), c, ...line });
  };
  add('l', mir ? r : l, centredX, { x1: S.x, y1: cy, x2: left, y2: cy });
  add('r', mir ? l : r, centredX, { x1: right, y1: cy, x2: S.x + S.w, y2: cy });
  add('t', t, centredY, { x1: cx, y1: S.y, x2: cx, y2: top });
  add('b', b, centredY, { x1: cx, y1: bottom, x2: cx, y2: S.y + S.h });

  if (punch) return { ...G, pu: { shape: punch.shape, cx, cy, w: I.w, h: I.h } };
  if (axis === 'h') G.cl = { x1: I.x, y1: cy, x2: I.x + I.w, y2: cy };
  if (axis === 'v') G.cl = { x1: cx, y1: I.y, x2: cx, y2: I.y + I.h };
  if (carrier?.box && row.along !== undefined) {
    G.C = rectOf(carrier.box, mir);
    const { y } = middle(G.C);
    const [x1, x2] = [across(carrier.box.u0, mir), across(row.box.u0, mir)];
    G.dims.push({ k: 'a', v: row.along, c: false, x1, y1: y, x2, y2: y });
  }
  return G;
}

/**
 * Where a dimension's pill of that size goes: on the middle of its line, or beside the item `I` where it would cover
 * it. The side follows from the dimension's kind, since a line of no length has no direction.
 */
export function pillAt(dim: Dimension, I: Rect, pw: number, ph: number): Rect {
  const pill = around({ x: (dim.x1 + dim.x2) / 2, y: (dim.y1 + dim.y2) / 2 }, pw, ph);
  if (!overlaps(pill, I)) return pill;
  const gap = 0.3 * ph;
  const beside = {
    l: { x: I.x - gap - pw },
    r: { x: I.x + I.w + gap },
    t: { y: I.y - gap - ph },
    b: { y: I.y + I.h + gap },
    a: { y: Math.min(dim.y1, I.y) - gap - ph },
  };
  return { ...pill, ...beside[dim.k] };
}

/** Holes whose centres differ by no more in height are on one row. */
const PUNCH_ROW = 5;

/** A punched item beside another, and the distance between their centres. */
export interface Neighbour {
  row: InstallRow;
  v: number;
}

export type Neighbours = Partial<Record<'l' | 'r', Neighbour>>;

/** The nearest holes to the left and right as seen, on the same row of the same surface. */
export function punchNb(rows: readonly InstallRow[], row: InstallRow, mir: boolean): Neighbours {
  const nearest: Neighbours = {};
  const { punch } = row;
  if (!punch) return nearest;
  for (const other of rows) {
    if (!other.punch || other.k === row.k || other.sf !== row.sf) continue;
    if (r1(Math.abs(other.punch.cy - punch.cy)) > PUNCH_ROW) continue;
    const way = across(other.punch.cx - punch.cx, mir);
    const [side, v] = [way < 0 ? 'l' : 'r', r1(Math.abs(way))] as const;
    if (v >= 1 && v < (nearest[side]?.v ?? Number.POSITIVE_INFINITY)) nearest[side] = { row: other, v };
  }
  return nearest;
}
