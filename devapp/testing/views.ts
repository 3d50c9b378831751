// Views and layouts made by hand, for tests of what draws them.
import type { LayoutResult, LayoutView } from '../../viewer/pdraw/base/layout.ts';

/** A view whose bounds are its own box. */
export function plainView(name: string, w: number, h: number, fields: Partial<LayoutView> = {}): LayoutView {
  return { name, w, h, bounds: { x0: 0, y0: 0, x1: w, y1: h }, items: [], extra: [], ...fields };
}

/** A box of 800 × 1200 × 300 with an empty door. */
export function plainLayout(
  inside: Partial<LayoutView> = {},
  fields: Partial<LayoutResult> = {},
): LayoutResult {
  return {
    views: { inside: plainView('inside', 800, 1200, inside), front: plainView('front', 800, 1200) },
    notDrawn: [],
    notes: [],
    size: { w: 800, h: 1200, d: 300 },
    ...fields,
  };
}
