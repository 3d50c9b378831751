// The frame of a view: the enclosure's outline, the mounting plate and the overall dimensions.
import type { LayoutView, Placement } from '../base/layout.ts';
import type { PanelModel } from '../base/model.ts';
import type { Primitive, Rect, Size } from '../base/primitive.ts';
import type { Dimensions } from '../base/record.ts';
import { dimPrims } from '../layout/dimensions.ts';
import { mkPl, viewBounds } from '../layout/placement.ts';

/** `mkPl` for a box that is at hand as one value. A size that margins have used up, in a tiny enclosure, is 0. */
export function boxPl(pid: string, sym: string, box: Rect, fields?: Partial<Placement>): Placement {
  return mkPl(pid, sym, box.x, box.y, Math.max(0, box.w), Math.max(0, box.h), fields);
}

/** The box made smaller by `margin` on every side. */
export function inset(box: Rect, margin: number): Rect {
  return { x: box.x + margin, y: box.y + margin, w: box.w - 2 * margin, h: box.h - 2 * margin };
}

/** The panel's enclosure at the origin, with the profile's estimate for a size that it lacks. */
export function enclosureBox(
  { enclosure }: PanelModel,
  estimate: { est_w: number; est_h: number },
): Rect & Dimensions {
  return {
    x: 0,
    y: 0,
    w: enclosure?.w || estimate.est_w,
    h: enclosure?.h || estimate.est_h,
    d: enclosure?.d || 0,
  };
}

export function enclosurePl(pid: string, sym: string, box: Rect): Placement {
  return boxPl(pid, sym, box, { layer: 'encl', movable: false, role: 'enclosure' });
}

export function platePl(pid: string, box: Rect): Placement {
  return boxPl(pid, 'MOUNT_PLATE', box, { layer: 'infra', movable: false, role: 'plate' });
}

/** The width under a box at the origin and the height left of it; `text` writes a length. */
export function overallDims({ w, h }: Size, text: (length: number) => number = Math.round): Primitive[] {
  return [...dimPrims(0, h + 45, w, h + 45, text(w), true), ...dimPrims(-45, 0, -45, h, text(h), false)];
}

/** A view with the usual bounds. */
export function viewOf(name: string, { w, h }: Size, items: Placement[], extra: Primitive[]): LayoutView {
  return { name, w, h, bounds: viewBounds(w, h), items, extra };
}

export function plinthRect(view: 'in' | 'fr', box: Rect): Primitive {
  return { t: 'rect', ...box, lw: 'normal', c: '#d000d0', pr: 'plinth', g: `${view}:plinth` };
}

/** The view of a box at the origin that may stand on a plinth: that and the overall dimensions follow `extra`. */
export function viewOnPlinth(
  name: 'inside' | 'front',
  { w, h }: Size,
  plinth: number,
  items: Placement[],
  extra: Primitive[] = [],
): LayoutView {
  const base = plinthRect(name === 'inside' ? 'in' : 'fr', { x: 0, y: h, w, h: plinth });
  const below = h + plinth + 45;
  return viewOf(name, { w, h: h + plinth }, items, [
    ...extra,
    ...(plinth > 0 ? [base] : []),
    ...dimPrims(0, below, w, below, Math.round(w), true),
    ...dimPrims(-45, 0, -45, h, Math.round(h), false),
  ]);
}
