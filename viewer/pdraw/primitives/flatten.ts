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
import { widthOf } from '../base/text-width.ts';
import { int, isObj, num, own, str } from '../base/values.ts';
import { PHASE_COLOURS } from '../rules/palettes.ts';

/** How one placement draws its symbol. */
interface Pen {
  pl: Placement;
  at(u: unknown, v: unknown): Point;
  /** Scales text sizes and corner radii. */
  scale: number;
  sideways: boolean;
  /** What was above a text in the symbol is now below it, or right of one that runs along the device. */
  flipped: boolean;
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

/** Of a text's size. */
const CAPITAL_HEIGHT = 0.7;

/** Of the plate's width. Bold letters, which the table of widths does not know, are part of the margin. */
const NAME_ROOM = 0.88;

/** A name that is longer than its plate is written smaller. */
function sizeOf({ pl, scale, sideways }: Pen, slot: TextSlot, text: string): number {
  const size = num(slot.s, 3) * scale;
  const room =
    'key' in slot && slot.key === 'NAME' && !int(slot.rot) ? NAME_ROOM * (sideways ? pl.h : pl.w) : 0;
  return Math.max(0.5, room > 0 ? Math.min(size, room / widthOf(text)) : size);
}

/**
 * Texts are never mirrored or upside down; on a device that lies on its side they run along it. They keep the side of
 * their point on which they stand in the symbol.
 */
function textOf(pen: Pen, slot: TextSlot, value: unknown): Primitive | null {
  const v = str(value);
  if (!v) return null;
  const [x, y] = pen.at(slot.x, slot.y);
  const s = sizeOf(pen, slot, v);
  const turn = int(slot.rot);
  const aside = pen.flipped && !turn ? CAPITAL_HEIGHT * s : 0;
  return {
    t: 'text',
    x: pen.sideways ? x + aside : x,
    y: pen.sideways ? y : y + aside,
    s,
    v,
    anchor: ANCHORS.find((anchor) => anchor === slot.anchor) ?? 'middle',
    b: slot.b ? 1 : 0,
    rot: turn || (pen.sideways ? -90 : 0),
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
    flipped: (q === 1 || q === 2) !== Boolean(pl.my),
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
