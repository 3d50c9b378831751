// The arithmetic of one item edit, both ways: the geometry that an edit gives, and the edit that gives a geometry.
import { isSideways, normDeg, rectOf, type TurnedBox } from '../base/frames.ts';
import type { Placement } from '../base/layout.ts';
import type { Rect } from '../base/primitive.ts';
import { isObj, r2, yes } from '../base/values.ts';
import type { ItemEdit } from './document.ts';
import { attributeTexts, bit, mm, storedCopy } from './stored-values.ts';

export interface PlacementGeom extends Rect {
  rot: number;
  mx: 0 | 1;
  my: 0 | 1;
}

/** A drawn size further than this from the automatic one is flagged as resized. */
const RESIZED_FROM = 0.05;

/** Sizes this close are the same one, rounded twice. */
const SAME_SIZE = 0.004;

export function geomOfPl(pl: TurnedBox): PlacementGeom {
  return { ...rectOf(pl), rot: normDeg(pl.rot), mx: bit(pl.mx), my: bit(pl.my) };
}

/** Something besides a lock, which is no edit of the part. */
export function changesPart(edit: ItemEdit): boolean {
  return Object.keys(edit).some((field) => field !== 'lock');
}

const hasRotation = (edit: { rot?: unknown }) => edit.rot != null && edit.rot !== '';

/** The geometry of an automatic placement under its edit. */
export function finalGeom(pl: TurnedBox, edit?: ItemEdit | null): PlacementGeom {
  const auto = geomOfPl(pl);
  if (!isObj(edit)) return auto;
  return {
    x: r2(auto.x + mm(edit.dx)),
    y: r2(auto.y + mm(edit.dy)),
    w: mm(edit.w) > 0 ? r2(mm(edit.w)) : auto.w,
    h: mm(edit.h) > 0 ? r2(mm(edit.h)) : auto.h,
    rot: hasRotation(edit) ? normDeg(edit.rot) : auto.rot,
    mx: edit.mx == null ? auto.mx : bit(edit.mx),
    my: edit.my == null ? auto.my : bit(edit.my),
  };
}

/** A copy of the automatic placement with the edit applied, and flags that say what it changed. */
export function editedPlacement(auto: Placement, edit: ItemEdit): Placement {
  const pl = { ...auto };
  if (yes(edit.lock)) pl.lock = 1;
  if (!changesPart(edit)) return pl;

  const { x, y, w, h, rot, mx, my } = finalGeom(auto, edit);
  Object.assign(pl, { w, h });
  if (mm(edit.dx) || mm(edit.dy)) Object.assign(pl, { x, y, moved: true });
  if (hasRotation(edit)) pl.rot = rot;
  if (rot !== normDeg(auto.rot)) pl.rotated = true;
  if (edit.mx != null) pl.mx = mx;
  if (edit.my != null) pl.my = my;
  if (isObj(edit.attrs)) {
    pl.attrs = { ...auto.attrs, ...attributeTexts(edit.attrs) };
    pl.attr_edit = true;
  }
  const [autoW, autoH] = isSideways(auto.rot) === isSideways(rot) ? [auto.w, auto.h] : [auto.h, auto.w];
  if (Math.abs(w - autoW) > RESIZED_FROM || Math.abs(h - autoH) > RESIZED_FROM) pl.resized = true;
  pl.edited = true;
  return pl;
}

/** The edit that brings a placement to the wanted geometry, with the old edit's texts and lock. Empty: none needed. */
export function pinEdit(pl: TurnedBox, wanted: PlacementGeom, old?: ItemEdit | null): ItemEdit {
  const auto = geomOfPl(pl);
  const edit: ItemEdit = {};
  if (isObj(old?.attrs)) edit.attrs = storedCopy(old.attrs);
  if (yes(old?.lock)) edit.lock = 1;
  const [dx, dy] = [r2(wanted.x - auto.x), r2(wanted.y - auto.y)];
  if (dx) edit.dx = dx;
  if (dy) edit.dy = dy;
  if (Math.abs(wanted.w - auto.w) > SAME_SIZE) edit.w = r2(wanted.w);
  if (Math.abs(wanted.h - auto.h) > SAME_SIZE) edit.h = r2(wanted.h);
  if (wanted.rot !== auto.rot) edit.rot = wanted.rot;
  if (wanted.mx !== auto.mx) edit.mx = wanted.mx;
  if (wanted.my !== auto.my) edit.my = wanted.my;
  return edit;
}
