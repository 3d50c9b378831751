/**
 * What symbols are drawn with: shapes, text slots and the few styles that survive the sheets' palettes.
 * A palette turns every stroke to ink and every dark fill to grey, unless the shape has a role.
 */
import type { Point } from '../../../viewer/pdraw/base/primitive.ts';
import type {
  AttributeSlot,
  Port,
  SymbolPrimitive,
  SymbolRecord,
} from '../../../viewer/pdraw/base/symbol.ts';

export type Shape = SymbolPrimitive;
export type Style = Pick<Shape, 'lw' | 'f' | 'dash' | 'role'>;
type Lettering = Pick<AttributeSlot, 'anchor' | 'b' | 'rot'>;

/** One symbol as it is written here, in its own millimetres, y downwards. */
export interface Drawing {
  key: string;
  name: [english: string, arabic: string];
  size: [w: number, h: number];
  shapes: Shape[];
  ports?: Port[];
  slots?: AttributeSlot[];
  /** Only where it differs from the rest of its group. */
  stretch?: SymbolRecord['stretch'];
}

export const FACE = '#ffffff';
export const HOUSING = '#f2f2f2';
export const RECESS = '#e8e8e8';
export const COPPER = '#fbeccf';
export const GLASS = '#e0f2e8';

/** Solid black on every palette: toggles, levers, knobs. */
export const INK: Style = { f: '#111111', role: 'ph_n' };
export const EARTH: Style = { f: '#00b000', role: 'pe' };
export const RESET: Style = { f: '#0040e0', role: 'reset' };
export const HEALTHY: Style = { f: '#00b000', role: 'spd_ok' };
export const BUTTON = {
  red: { f: '#e00000', role: 'pb_r' },
  green: { f: '#00b000', role: 'pb_g' },
} satisfies Record<string, Style>;
export const LENS = {
  R: { f: '#e00000', role: 'lamp_r' },
  Y: { f: '#e0c000', role: 'lamp_y' },
  B: { f: '#0040e0', role: 'lamp_b' },
  G: { f: '#00b000', role: 'lamp_g' },
  A: { f: '#e08000', role: 'lamp_a' },
} satisfies Record<string, Style>;
export const PHASE_ROLES = ['ph_r', 'ph_y', 'ph_b', 'ph_n'];

/** Details are thin; an outline says so. */
export const outline = (f?: string): Style => (f ? { lw: 'normal', f } : { lw: 'normal' });

export function line(x1: number, y1: number, x2: number, y2: number, style?: Style): Shape {
  return { t: 'line', x1, y1, x2, y2, lw: 'thin', ...style };
}

export function rect(x: number, y: number, w: number, h: number, style?: Style, rx?: number): Shape {
  return { t: 'rect', x, y, w, h, lw: 'thin', ...style, ...(rx ? { rx } : {}) };
}

export function circle(cx: number, cy: number, r: number, style?: Style): Shape {
  return { t: 'circle', cx, cy, r, lw: 'thin', ...style };
}

export function ellipse(cx: number, cy: number, rx: number, ry: number, style?: Style): Shape {
  return { t: 'ellipse', cx, cy, rx, ry, lw: 'thin', ...style };
}

/** Clockwise from `a0` to `a1`, in degrees from three o'clock. */
export function arc(cx: number, cy: number, r: number, a0: number, a1: number, style?: Style): Shape {
  return { t: 'arc', cx, cy, r, a0, a1, lw: 'thin', ...style };
}

/** Through the points x0, y0, x1, y1, … */
export function polyline(xy: number[], style?: Style): Shape {
  return { t: 'poly', pts: pairs(xy), closed: false, lw: 'thin', ...style };
}

export function polygon(xy: number[], style?: Style): Shape {
  return { t: 'poly', pts: pairs(xy), closed: true, lw: 'thin', ...style };
}

function pairs(xy: number[]): Point[] {
  return times(xy.length / 2, (i) => [[xy[2 * i]!, xy[2 * i + 1]!] as Point]);
}

/** `y` is the baseline and `s` the font size. */
export function text(v: string, x: number, y: number, s: number, lettering?: Lettering): Shape {
  return { t: 'text', x, y, s, v, anchor: 'middle', ...lettering };
}

/**
 * Where a placement's attribute is written. Texts always read from the right, so on a device turned
 * clockwise the letters stand on the other side of their baseline: keep a letter's height free on both.
 */
export function slot(key: string, x: number, y: number, s: number, lettering?: Lettering): AttributeSlot {
  return { key, x, y, s, anchor: 'middle', ...lettering };
}

export const tag = (x: number, y: number, s: number) => slot('TAG', x, y, s, { b: 1 });

/** The length of a long rating, "100A 3P 25kA C", in font sizes. */
const RATING_LENGTH = 7.4;

/** The rating in the middle of a face `w` wide, at most `s` high and never wider than the face. */
export function rating(w: number, y: number, s: number): AttributeSlot {
  return slot('RATING', w / 2, y, Math.min(s, (0.96 * w) / RATING_LENGTH));
}

/** What `make` gives for 0 to `count` − 1, in one list. */
export function times<T>(count: number, make: (i: number) => T | T[]): T[] {
  return Array.from({ length: count }, (_, i) => i).flatMap(make);
}

export function polar(cx: number, cy: number, r: number, degrees: number): Point {
  const angle = (degrees * Math.PI) / 180;
  return [cx + r * Math.cos(angle), cy + r * Math.sin(angle)];
}
