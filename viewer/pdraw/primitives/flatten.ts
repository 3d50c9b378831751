// Draws a placed symbol: from its own units to primitives in view millimetres. Symbols are the server's data, edited
// by hand, so their numbers are read leniently and what is no shape is passed over.
import {
  arcPts,
  centreOf,
  placeTransform,
  quarterTransform,
  rotQuarter,
  type SymbolMap,
  turnPrims,
} from '../base/frames.ts';
import type { Placement } from '../base/layout.ts';
import type { Anchor, Point, Primitive, PrimitiveStyle } from '../base/primitive.ts';
import type { SymbolPrimitive, SymbolRecord, SymbolStyle, TextSlot } from '../base/symbol.ts';
import { int, isObj, num, own, str } from '../base/values.ts';
import { PHASE_COLOURS } from '../rules/palettes.ts';

/** How one placement draws its symbol. */
interface Pen {
  pl: Placement;
  at(u: unknown, v: unknown): Point;
  /** Scales text sizes and corner radii. */
  scale: number;
  sideways: boolean;
}

const entriesOf = <Entry>(list: Entry[] | undefined): Entry[] =>
  Array.isArray(list) ? list.filter(isObj) : [];

function styleOf({ lw, c, f, dash, role }: SymbolStyle, group: string): PrimitiveStyle {
  const style: PrimitiveStyle = { lw: lw || 'normal', c: c || '#000' };
  if (f) style.f = f;
  if (dash) style.dash = 1;
  if (group) style.g = group;
  if (role) style.pr = role;
  return style;
}

function scaleOf(pl: Placement, sym: SymbolRecord): number {
  if (sym.stretch === 'fixed') return Math.min(pl.w / Math.max(0.001, sym.w), pl.h / Math.max(0.001, sym.h));
  return Math.sqrt(Math.abs((pl.w * pl.h) / Math.max(1, sym.w * sym.h))) || 1;
}

const ANCHORS: Anchor[] = ['start', 'middle', 'end'];

/** Texts are never mirrored or upside down; on a device that lies on its side they run along it. */
function textOf(pen: Pen, slot: TextSlot, value: unknown): Primitive | null {
  const v = str(value);
  if (!v) return null;
  const [x, y] = pen.at(slot.x, slot.y);
  return {
    t: 'text',
    x,
    y,
    s: Math.max(0.5, num(slot.s, 3) * pen.scale),
    v,
    anchor: ANCHORS.find((anchor) => anchor === slot.anchor) ?? 'middle',
    b: slot.b ? 1 : 0,
    rot: int(slot.rot) || (pen.sideways ? -90 : 0),
    ...styleOf(slot, pen.pl.pid),
  };
}

function ellipseOf(pen: Pen, u: number, v: number, ru: number, rv: number) {
  const [cx, cy] = pen.at(u, v);
  const [[ax, ay], [bx, by]] = [pen.at(u + ru, v), pen.at(u, v + rv)];
  return { cx, cy, rx: Math.abs(ax - cx) + Math.abs(bx - cx), ry: Math.abs(ay - cy) + Math.abs(by - cy) };
}

function primitiveOf(pen: Pen, prim: SymbolPrimitive): Primitive | null {
  const { pl, at } = pen;
  if (prim.t === 'text') return pl.notext ? null : textOf(pen, prim, prim.v);
  if (prim.t === 'attr') return textOf(pen, prim, own(pl.attrs, prim.key));
  const style = styleOf(prim, pl.pid);
  switch (prim.t) {
    case 'line': {
      const [[x1, y1], [x2, y2]] = [at(prim.x1, prim.y1), at(prim.x2, prim.y2)];
      return { t: 'line', x1, y1, x2, y2, ...style };
    }
    case 'rect': {
      const [ax, ay] = at(prim.x, prim.y);
      const [bx, by] = at(num(prim.x) + num(prim.w), num(prim.y) + num(prim.h));
      const [x, y, w, h] = [Math.min(ax, bx), Math.min(ay, by), Math.abs(bx - ax), Math.abs(by - ay)];
      return { t: 'rect', x, y, w, h, rx: num(prim.rx) * pen.scale, ...style };
    }
    case 'circle':
      return {
        t: 'ellipse',
        ...ellipseOf(pen, num(prim.cx), num(prim.cy), num(prim.r), num(prim.r)),
        ...style,
      };
    case 'ellipse':
      return {
        t: 'ellipse',
        ...ellipseOf(pen, num(prim.cx), num(prim.cy), num(prim.rx), num(prim.ry)),
        ...style,
      };
    case 'arc': {
      const points = arcPts(num(prim.cx), num(prim.cy), num(prim.r), num(prim.a0), num(prim.a1));
      return { t: 'poly', pts: points.map(([u, v]) => at(u, v)), closed: false, ...style };
    }
    case 'poly': {
      const points = Array.isArray(prim.pts) ? prim.pts.filter(Array.isArray) : [];
      if (points.length < 2) return null;
      return { t: 'poly', pts: points.map(([u, v]) => at(u, v)), closed: Boolean(prim.closed), ...style };
    }
    default:
      return null;
  }
}

const lenient = (map: SymbolMap) => (u: unknown, v: unknown) => map(num(u), num(v));

/** New primitives for a placement, each with its pid as the group. */
export function flatten(pl: Placement, sym: SymbolRecord): Primitive[] {
  const { q, f } = rotQuarter(pl.rot);
  const pen = {
    pl,
    at: lenient(quarterTransform(pl, sym, 90 * q)),
    scale: scaleOf(pl, sym),
    sideways: q % 2 === 1,
  };
  const prims = [
    ...entriesOf(sym.geom.prims).map((prim) => primitiveOf(pen, prim)),
    ...entriesOf(sym.geom.attrs).map((slot) => textOf(pen, slot, own(pl.attrs, slot.key))),
  ].filter((prim) => prim !== null);
  const phase = own(PHASE_COLOURS, str(pl.ph));
  if (phase)
    for (const prim of prims) if (prim.t !== 'text') Object.assign(prim, { f: phase[0], c: phase[1], pc: 1 });
  return turnPrims(prims, centreOf(pl), f);
}

/** By id: where the symbol's ports lie in the view. */
export function portsOf(pl: Placement, sym: SymbolRecord): Record<string, Point> {
  const at = lenient(placeTransform(pl, sym));
  return Object.fromEntries(entriesOf(sym.geom.ports).map((port) => [str(port.id), at(port.x, port.y)]));
}
