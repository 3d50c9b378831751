// How the user's shapes and dimensions look: styles, the paper scale, arrowheads. Line widths and text heights are
// paper millimetres, so that a note reads the same on the sheet of a small box and of a long line-up.
import type { LayoutView } from '../base/layout.ts';
import type { Point, Primitive } from '../base/primitive.ts';
import { clamp, num, r2, str } from '../base/values.ts';
import type { Shape, ShapeStyle } from './document.ts';
import { recordOf } from './stored-values.ts';

export const DEFAULT_STYLE: Readonly<ShapeStyle> = { c: '#d32f2f', f: '', fo: 100, lw: 0.35, dash: 'solid' };
export const DIM_STYLE = { c: '#000000', lw: 0.18 } as const;

/** The colours, line widths and text heights on offer. */
export const PALETTE = [
  '#d32f2f',
  '#e8710a',
  '#f9ab00',
  '#188038',
  '#1a73e8',
  '#9334e6',
  '#b26b1f',
  '#5f6368',
  '#000000',
  '#ffffff',
] as const;
export const LWS = [0.13, 0.25, 0.35, 0.5, 0.7, 1] as const;
export const TEXT_SIZES = [2.5, 3.5, 5, 7] as const;

/** The drawing area of an A3 sheet. */
const PAPER = { w: 400, h: 277 };

/** Model millimetres to one of paper: the scale of line weights on the view's page. */
export function paperK(view?: Partial<LayoutView> | null): number {
  if (!view || view.paper) return 1;
  const { x0, y0, x1, y1 } = view.bounds ?? {
    x0: 0,
    y0: 0,
    x1: num(view.w, PAPER.w),
    y1: num(view.h, PAPER.h),
  };
  return Math.max((x1 - x0) / PAPER.w, (y1 - y0) / PAPER.h, 0.2);
}

/** "#" and 3 or 6 hexadecimal digits, in lower case; empty for anything else. */
export function colourOf(value: unknown): string {
  const colour = str(value).trim().toLowerCase();
  return /^#([0-9a-f]{3}){1,2}$/.test(colour) ? colour : '';
}

/** A shape's style within its limits, with the defaults of its kind. */
export function styleOf(shape: Pick<Shape, 't' | 'st'>): ShapeStyle {
  const { c, f, fo, lw, dash } = recordOf(shape.st);
  const defaults = shape.t === 'dim' ? DIM_STYLE : DEFAULT_STYLE;
  return {
    c: colourOf(c) || defaults.c,
    f: colourOf(f),
    fo: clamp(num(fo, 100), 0, 100),
    lw: clamp(num(lw, defaults.lw), 0.05, 5),
    dash: dash === 'dashed' || dash === 'dotted' ? dash : 'solid',
  };
}

export function roundPoint([x, y]: Readonly<Point>): Point {
  return [r2(x), r2(y)];
}

/** The unit vector from one point to another; zero when they coincide. */
export function direction(from: Readonly<Point>, to: Readonly<Point>): Point {
  const distance = Math.hypot(to[0] - from[0], to[1] - from[1]) || 1;
  return [(to[0] - from[0]) / distance, (to[1] - from[1]) / distance];
}

/** The point `distance` further along a unit vector. */
export function along([x, y]: Readonly<Point>, [ux, uy]: Readonly<Point>, distance: number): Point {
  return [x + ux * distance, y + uy * distance];
}

/** A filled triangle at `tip` that points away from `from`. */
export function arrowhead(tip: Point, from: Point, length: number, c: string, g: string): Primitive {
  const [ux, uy] = direction(from, tip);
  const base = along(tip, [ux, uy], -length);
  const wings = [0.33, -0.33].map((spread) => along(base, [-uy, ux], spread * length));
  return { t: 'poly', pts: [tip, ...wings].map(roundPoint), closed: true, lw: 0.05, c, f: c, g };
}
