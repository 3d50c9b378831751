// The primitives of a symbol: how the tools make them, and how they are moved and changed.
import type { Point } from '../base/primitive.ts';
import type { Port, SymbolPrimitive } from '../base/symbol.ts';
import { num, r2 } from '../base/values.ts';

export const ATTR_KEYS = ['TAG', 'NO', 'RATING', 'NAME', 'LOAD', 'CABLE', 'TYPE', 'PHASE', 'POLES', 'KA'];

/** The numbers of each kind that can be typed. */
export const NUMF: Record<SymbolPrimitive['t'], string[]> = {
  line: ['x1', 'y1', 'x2', 'y2'],
  rect: ['x', 'y', 'w', 'h', 'rx'],
  circle: ['cx', 'cy', 'r'],
  ellipse: ['cx', 'cy', 'rx', 'ry'],
  arc: ['cx', 'cy', 'r', 'a0', 'a1'],
  poly: [],
  text: ['x', 'y', 's', 'rot'],
  attr: ['x', 'y', 's', 'rot'],
};

/** A primitive, port or slot by the names of its fields. Stored ones may lack any, or hold anything in them. */
export const fieldsOf = (thing: object) => thing as Record<string, unknown>;

export const isFilled = ({ f }: SymbolPrimitive) => Boolean(f) && f !== 'none';

export function pointsOf({ pts }: { pts?: Point[] }): Point[] {
  return Array.isArray(pts) ? pts.filter(Array.isArray).map(([x, y]) => [num(x), num(y)]) : [];
}

/** Moves a primitive, a port or an attribute slot, in place. */
export function primMove(p: object, dx: number, dy: number): void {
  const fields = fieldsOf(p);
  const shift = (names: string[], by: number) => {
    for (const name of names) if (fields[name] != null) fields[name] = r2(num(fields[name]) + by);
  };
  shift(['x', 'x1', 'x2', 'cx'], dx);
  shift(['y', 'y1', 'y2', 'cy'], dy);
  if (fields.pts) fields.pts = pointsOf(p).map(([x, y]) => [r2(x + dx), r2(y + dy)]);
}

const PEN = { lw: 'normal', c: '#000000' } as const;

export type DraggedKind = 'line' | 'rect' | 'circle' | 'arc';

/** The shape that a drag from one point to another draws. */
export function newPrim(t: DraggedKind, [ax, ay]: Point, [bx, by]: Point): SymbolPrimitive {
  if (t === 'line') return { t, x1: ax, y1: ay, x2: bx, y2: by, ...PEN };
  const [w, h] = [Math.abs(bx - ax), Math.abs(by - ay)];
  if (t === 'rect') return { t, x: Math.min(ax, bx), y: Math.min(ay, by), w, h, ...PEN };
  const round = { cx: ax, cy: ay, r: r2(Math.hypot(w, h)) };
  return t === 'circle' ? { t, ...round, ...PEN } : { t, ...round, a0: 180, a1: 360, ...PEN };
}

export const newPolyline = (first: Point): SymbolPrimitive => ({
  t: 'poly',
  pts: [first],
  closed: false,
  ...PEN,
});

export function newText(t: 'text' | 'attr', [x, y]: Point, symbolHeight: number): SymbolPrimitive {
  const slot = {
    x,
    y,
    s: r2(Math.max(2, symbolHeight / 12)),
    anchor: 'middle',
    c: PEN.c,
    lw: 'thin',
  } as const;
  return t === 'text' ? { t, v: 'TEXT', ...slot } : { t, key: 'TAG', ...slot };
}

export function newPort(ports: readonly Port[], [x, y]: Point): Port {
  return { id: ports.length ? `p${ports.length + 1}` : 'in', x, y };
}

/** Whether a draft is worth keeping. */
export function hasSize(draft: SymbolPrimitive): boolean {
  if (draft.t === 'line') return draft.x1 !== draft.x2 || draft.y1 !== draft.y2;
  if (draft.t === 'rect') return draft.w !== 0;
  if (draft.t === 'poly') return draft.pts.length > 1;
  return 'r' in draft && draft.r !== 0;
}

/** Takes over what was typed, chosen or ticked. `nofill` is the tick that takes the fill away. */
export function setShapeField(prim: SymbolPrimitive, field: string, value: string | boolean): void {
  const fields = fieldsOf(prim);
  if (field === 'nofill') {
    if (value) delete prim.f;
    else prim.f = '#ffffff';
  } else if (typeof value === 'boolean') {
    if (value) fields[field] = 1;
    else delete fields[field];
  } else if (!NUMF[prim.t]?.includes(field)) fields[field] = value;
  else if (!Number.isNaN(num(value, Number.NaN))) fields[field] = num(value);
}
