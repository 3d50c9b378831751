// What the families of one box share: the choice of the box, its mounting plate, and the inside view around them.
import type { LayoutNote, LayoutView, Placement } from '../../base/layout.ts';
import type { V3dPlateDetails } from '../../base/layout-details.ts';
import type { PanelModel } from '../../base/model.ts';
import type { Primitive, Size } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import { num, r2 } from '../../base/values.ts';
import { dimPrims } from '../../layout/dimensions.ts';
import { note, viewBounds } from '../../layout/placement.ts';
import { enclosurePl, platePl } from '../../profiles/frame.ts';
import { V3 } from '../data/file.ts';
import { type Face, type FacedBox, faceOf, measuredBoxes } from './boxes.ts';
import { frameDims } from './line-up.ts';

/** The PE and the N bar of an incomer whose row gives none. */
const DEF_BAR: Size = { w: 121, h: 10 };

/** The size of the PE and the N bar, from an incomer's published width and height. */
export function barSize(published?: readonly unknown[]): Size {
  return published ? { w: num(published[0]) || DEF_BAR.w, h: Math.max(8, num(published[1])) } : DEF_BAR;
}

/** The plate that a plan needs. */
export interface Needs {
  needW: number;
  needH: number;
}

export const holds = (face: Face, { needW, needH }: Needs) => needH <= face.h && needW <= face.w;

export interface PlateBox extends FacedBox {
  /** The panel prices no box, so the engine chose this one. */
  est: boolean;
}

/** The panel's box; without one, the first measured box whose plate `fits`, else a usual wall box. */
export function boxOf({ enclosure }: PanelModel, rules: Rules, fits: (face: Face) => boolean): PlateBox {
  const faced = (W: number, H: number, D: number) => ({ W, H, D, face: faceOf(W, H, D, rules) });
  if (enclosure && enclosure.w > 0 && enclosure.h > 0)
    return { ...faced(enclosure.w, enclosure.h, num(enclosure.d)), est: false };
  const fitting = measuredBoxes(V3.data?.enclosures).find((box) => fits(box.face));
  return { ...(fitting ?? faced(800, 1000, 300)), est: true };
}

/** The plate's edges and its middle, in the view. */
export interface Plate {
  left: number;
  top: number;
  right: number;
  bottom: number;
  cx: number;
}

/** The plate stands centred in its box. */
export function platePos({ W, H, face }: FacedBox): Plate {
  const [left, top] = [r2((W - face.w) / 2), r2((H - face.h) / 2)];
  return { left, top, right: left + face.w, bottom: top + face.h, cx: left + face.w / 2 };
}

/** What a family puts on the plate. */
export interface PlateContent {
  items: Placement[];
  extra: Primitive[];
}

/** A stretch of the plate's height that gets a dimension. */
export type Zone = [top: number, height: number];

/** The inside view of a plate's content with the box under it and its dimensions, and what it says of a small plate. */
export function insideView(
  box: FacedBox,
  { items, extra }: PlateContent,
  zones: Zone[],
  needs: Needs,
): { view: LayoutView; notes: LayoutNote[] } {
  const { W, H, face } = box;
  const { left, top } = platePos(box);
  const warnings = need(box, needs);
  const view = {
    name: 'inside',
    w: W,
    h: H,
    bounds: viewBounds(W + 60, H),
    items: [
      enclosurePl('in:encl', 'ENCL_INSIDE', { x: 0, y: 0, w: W, h: H }),
      platePl('in:plate', { x: left, y: top, w: face.w, h: face.h }),
      ...items,
    ],
    extra: [
      ...extra,
      ...frameDims(W, H, 0),
      ...zones.flatMap((zone) => zoneDims(box, zone)),
      ...warnings.extra,
    ],
  };
  return { view, notes: warnings.notes };
}

/** What both families tell of their plate in the result. */
export function plateDetails({ face, est }: PlateBox, { needW, needH }: Needs): V3dPlateDetails {
  return { face, box_estimated: est, need_h: r2(needH), need_w: r2(needW) };
}

/** The dimension of a zone of the plate, to the right of the box; none for a zone without height. */
function zoneDims({ W }: FacedBox, [top, height]: Zone): Primitive[] {
  return height > 0.5
    ? dimPrims(W + 30, top, W + 30, top + height, Math.round(height), false, null, 'zones')
    : [];
}

/** The warnings for a plan that overruns its plate, and their red dimension. The plan is drawn all the same. */
function need(box: FacedBox, { needW, needH }: Needs): { notes: LayoutNote[]; extra: Primitive[] } {
  const { face } = box;
  const notes: LayoutNote[] = [];
  let extra: Primitive[] = [];
  if (needH > face.h + 0.5) {
    const [needed, given] = [needH, face.h].map(Math.round);
    notes.push(
      note(
        'v3d_too_low',
        `Varo 3D style needs a plate about ${needed} mm high; this box has ${given} mm.`,
        `يحتاج أسلوب Varo 3D لوح تركيب بارتفاع نحو ${needed} مم؛ وفي هذه الخزانة ${given} مم.`,
      ),
    );
    const [x, { top, bottom }] = [box.W + 70, platePos(box)];
    const dimension = dimPrims(x, top, x, bottom, `needs ${needed} mm`, false, null, 'zones');
    extra = dimension.map((prim) => ({ ...prim, c: '#d00000' }));
  }
  if (needW > face.w + 0.5) {
    const [needed, given] = [needW, face.w].map(Math.round);
    notes.push(
      note(
        'v3d_too_narrow',
        `Varo 3D style needs a plate about ${needed} mm wide; this box has ${given} mm.`,
        `يحتاج أسلوب Varo 3D لوح تركيب بعرض نحو ${needed} مم؛ وفي هذه الخزانة ${given} مم.`,
      ),
    );
  }
  return { notes, extra };
}

/** Turns what stands on the plate upside down about the line at `cy`, in place: the layout for top cable entry. */
export function mirror({ items, extra }: PlateContent, cy: number): void {
  const flipped = (y: number, h = 0) => r2(2 * cy - y - h);
  for (const item of items) item.y = flipped(item.y, item.h);
  for (const prim of extra) {
    if ('y' in prim) prim.y = flipped(prim.y, 'h' in prim ? prim.h : 0);
    if (prim.t === 'line') [prim.y1, prim.y2] = [flipped(prim.y1), flipped(prim.y2)];
  }
}
