// Line weights, dashes and opacities, on which the SVG and the PDF must agree.
import type { LineWeight, PrimitiveStyle } from '../base/primitive.ts';
import { clamp, num, own, r2 } from '../base/values.ts';

/** Millimetres on paper. */
export const LW: Record<LineWeight, number> = { thin: 0.13, normal: 0.25, thick: 0.5, heavy: 0.7 };

/** Tells the editor that the outputs honour `fo`. */
export const FILL_OPACITY = true;

export const GHOST_OPACITY = 0.55;

/** The stroke's width in millimetres on a page whose weights are scaled by `lwScale`. */
export function lwOf({ lw }: PrimitiveStyle, lwScale?: number): number {
  const weight = (typeof lw === 'string' && own(LW, lw)) || num(lw, LW.normal);
  return r2(weight * (lwScale || 1) * 1000) / 1000;
}

/** The lengths of dash and gap for a stroke this wide; undefined for a solid one. */
export function dashOf({ dash }: PrimitiveStyle, width: number): [dash: number, gap: number] | undefined {
  if (!dash) return undefined;
  return dash === 2 ? [width, 2.5 * width] : [8 * width, 5 * width];
}

export function fillOpacityOf({ f, fo }: PrimitiveStyle): number {
  return f ? clamp(num(fo, 1), 0, 1) : 1;
}
