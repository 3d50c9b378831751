// Fits an item's distances to the measured size of its mounting plate, so that both gaps and the item add up to it.
import { clamp } from '../../kit/geometry.ts';
import type { EdgeDistances, InstallRow, InstallSurface, PlateSize } from '../record.ts';

export interface FittedRow extends InstallRow {
  /** The actual size minus the drawing's. */
  fit?: PlateSize;
  /** A duct or rail that is too long: the length to cut it to, across (u) or up (v), and its length on the drawing. */
  cut?: { ax: 'u' | 'v'; len: number; was: number };
  /** Bigger than the actual plate, and centred on it. */
  over?: 1;
}

/** The plate and an item on it, along one axis. `near` is the left or top gap. */
interface Span {
  drawn: number;
  actual: number;
  length: number;
  near: number;
  far: number;
}

/** A gap that the server does not give is taken from the boxes. */
function spans(row: InstallRow, surface: InstallSurface, A: PlateSize): Record<'u' | 'v', Span> {
  const { u0, u1, v0, v1 } = row.box ?? surface;
  const { l, r, t, b } = row.dist ?? {};
  const [width, height] = [Math.abs(u1 - u0), Math.abs(v1 - v0)];
  const [left, top] = [l ?? Math.min(u0, u1) - surface.u0, t ?? surface.v1 - Math.max(v0, v1)];
  return {
    u: { drawn: surface.w, actual: A.w, length: width, near: left, far: r ?? surface.w - width - left },
    v: { drawn: surface.h, actual: A.h, length: height, near: top, far: b ?? surface.h - height - top },
  };
}

const canBeCut = ({ cat }: InstallRow) => cat === 'duct' || cat === 'rail';
// The allowance is for the error of subtracting two decimal coordinates.
const tooLong = ({ length, actual }: Span) => length > actual + 1e-6;

/** The gaps of an item that is too long: scaled with the plate when it is cut, else equal. */
function gapsOfLong({ drawn, actual, length, near, far }: Span, cut: boolean): [near: number, far: number] {
  const scaled = (gap: number) => Math.max(0, Math.round((gap * actual) / drawn));
  if (cut) return [scaled(near), scaled(far)];
  const centred = Math.round((actual - length) / 2);
  return [centred, actual - length - centred];
}

function shiftAlong(span: Span, cut: boolean): number {
  const { drawn, actual, near, far } = span;
  if (tooLong(span)) return gapsOfLong(span, cut)[0] - near;
  const difference = actual - drawn;
  const shift = Math.round(difference * (near + far > 0 ? clamp(near / (near + far), 0, 1) : 0.5));
  // Rounding must not push an item over an edge that it kept clear of.
  return near >= 0 && far >= 0 ? clamp(shift, -near, far + difference) : shift;
}

/**
 * How far the left (`du`) and top (`dv`) distance move, and whether the item is too long across (`ou`) or up (`ov`).
 * The two gaps share the difference in proportion: an item at an edge stays at that edge, a centred one in the centre.
 */
function fitShift(top: InstallRow, surface: InstallSurface, A: PlateSize) {
  const { u, v } = spans(top, surface, A);
  const cut = canBeCut(top);
  return { du: shiftAlong(u, cut), dv: shiftAlong(v, cut), ou: tooLong(u), ov: tooLong(v) };
}

const moved = (distance: number | null | undefined, by: number) =>
  typeof distance === 'number' ? distance + by : undefined;

function fitDist({ l, r, t, b }: EdgeDistances, du: number, dv: number, ddw: number, ddh: number) {
  return { l: moved(l, du), r: moved(r, ddw - du), t: moved(t, dv), b: moved(b, ddh - dv) };
}

/** Cuts or flags an item that is too long along that axis. Its near gap is in place already. */
function fitCut(row: FittedRow, ax: 'u' | 'v', span: Span): FittedRow {
  if (!canBeCut(row)) return { ...row, over: 1 };
  const [near, far] = gapsOfLong(span, true);
  const len = Math.max(0, span.actual - near - far);
  const [farSide, entry] = ax === 'u' ? (['r', 0] as const) : (['b', 1] as const);
  return {
    ...row,
    dist: typeof row.dist?.[farSide] === 'number' ? { ...row.dist, [farSide]: far } : row.dist,
    size: row.size?.map((mm, i) => (i === entry ? len : mm)),
    cut: { ax, len, was: Math.round(span.length) },
  };
}

/** What the item moves with: the last of its carriers on the same surface, or itself. */
function topCarrier(row: InstallRow, byK: ReadonlyMap<string, InstallRow>): InstallRow {
  const visited = new Set([row.k]);
  for (let top = row; ; ) {
    const carrier = byK.get(top.on ?? '');
    if (!carrier?.box || carrier.sf !== row.sf || visited.has(carrier.k)) return top;
    visited.add(carrier.k);
    top = carrier;
  }
}

/** The row as it is on the actual plate `A`; the row itself where there is nothing to fit. */
export function fitRow(
  row: InstallRow,
  surface: InstallSurface,
  A: PlateSize | null,
  byK: ReadonlyMap<string, InstallRow>,
): FittedRow {
  if (!A || !row.box || !row.dist) return row;
  const top = topCarrier(row, byK);
  const { du, dv, ou, ov } = fitShift(top, surface, A);
  const fit = { h: A.h - surface.h, w: A.w - surface.w };
  const fitted = (distances: EdgeDistances) => fitDist(distances, du, dv, fit.w, fit.h);
  const punch = row.punch && { ...row.punch, c: fitted(row.punch.c) };
  let result: FittedRow = { ...row, fit, dist: fitted(row.dist), punch };
  if (top !== row) return result;
  const { u, v } = spans(row, surface, A);
  if (ou) result = fitCut(result, 'u', u);
  if (ov) result = fitCut(result, 'v', v);
  return result;
}

/**
 * The size to fit distances to; null where the saved one is the drawing's. Sizes are saved in whole millimetres, so a
 * drawing's decimals are no difference.
 */
export function sizeToFit(drawn: PlateSize, saved: PlateSize): PlateSize | null {
  const side = (name: keyof PlateSize) =>
    saved[name] === Math.round(drawn[name]) ? drawn[name] : saved[name];
  const [h, w] = [side('h'), side('w')];
  return drawn.h > 0 && drawn.w > 0 && (h !== drawn.h || w !== drawn.w) ? { h, w } : null;
}

/** Why a measured size is refused: no plate's size, or too far from the drawing's. Empty when it is good. */
export function plateBad(drawn: PlateSize, h: number, w: number): '' | 'range' | 'far' {
  if (![h, w].every((mm) => mm >= 100 && mm <= 4000)) return 'range';
  // Where the drawing has no size there is nothing to be far from.
  const far = (mm: number, from: number) => from > 0 && Math.abs(mm - from) > Math.max(100, from / 4);
  return far(h, drawn.h) || far(w, drawn.w) ? 'far' : '';
}
