// Automatic dimensions: what the layouts measure, in named sets that a drawing switches on and off.
import type { LayoutResult } from '../base/layout.ts';
import type { Primitive } from '../base/primitive.ts';
import { isObj, str } from '../base/values.ts';

/** The sets, and whether a new drawing shows them. */
export const AUTO_DIMS = { overall: true, sections: true, compartments: false, zones: false, devices: false };

export type DimensionSet = keyof typeof AUTO_DIMS;

/** Half the length of a tick. */
const TICK = 12;

/** A dimension line, its two ticks and its text. A horizontal one lies at `y0`, a vertical one at `x0`. */
export function dimPrims(
  x0: number,
  y0: number,
  x1: number,
  y1: number,
  text: string | number,
  horiz: boolean,
  g?: string | null,
  set?: DimensionSet | null,
): Primitive[] {
  const ds = set || 'overall';
  const style = { lw: 'thin', c: '#5f6368', g: g || (ds === 'overall' ? 'dim' : `dim:${ds}`), ds } as const;
  const line = (xa: number, ya: number, xb: number, yb: number): Primitive => ({
    t: 'line',
    x1: xa,
    y1: ya,
    x2: xb,
    y2: yb,
    ...style,
  });
  const label = (x: number, y: number, rot: number): Primitive => ({
    t: 'text',
    x,
    y,
    s: 22,
    v: str(text),
    anchor: 'middle',
    b: 0,
    rot,
    ...style,
  });
  if (horiz) {
    const ticks = [x0, x1].map((x) => line(x, y0 - TICK, x, y0 + TICK));
    return [line(x0, y0, x1, y0), ...ticks, label((x0 + x1) / 2, y0 - 6, 0)];
  }
  const ticks = [y0, y1].map((y) => line(x0 - TICK, y, x0 + TICK, y));
  return [line(x0, y0, x0, y1), ...ticks, label(x0 - 8, (y0 + y1) / 2, -90)];
}

/** Takes the sets that are switched off out of the layout itself, which must be a copy of the automatic one. */
export function applyAutoDims<L extends Pick<LayoutResult, 'views'>>(layout: L, switches?: unknown): L {
  const on: Record<string, unknown> = { ...AUTO_DIMS, ...(isObj(switches) ? switches : {}) };
  for (const view of Object.values(layout.views))
    if (view.extra) view.extra = view.extra.filter(({ ds }) => !ds || (!on.none && on[ds] !== false));
  return layout;
}
