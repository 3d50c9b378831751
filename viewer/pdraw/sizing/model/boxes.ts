// The enclosures that Orvel chooses from, and its walk from the smallest to the first that is big enough.

import { type Fields, textOf } from '../../../kit/json-values.ts';
import type { Size } from '../../base/primitive.ts';
import type { Dimensions } from '../../base/record.ts';
import { int, num } from '../../base/values.ts';
import { boxOf } from './fields.ts';
import type { Box, BoxRow, ChosenBox, Formula, MccBlock, Shortfall } from './view-model.ts';

const WALL_BOX = 'Wall Mounted Enclosure';
const FREE_STANDING = 'Free Standing Enclosure';

/** The height of a free-standing box. Nothing taller is ever chosen. */
const TALLEST = 2000;

const FREE_STANDING_WIDTHS = [
  { def_id: 47, w: 800 },
  { def_id: 1629, w: 1000 },
  { def_id: 49, w: 1200 },
];

/** The percentage of its face that an MCC may fill. */
export const USABLE_PERCENT = 35;

export interface WallBox extends Box {
  desc: string;
  area: number;
  /** Its position in the answer. */
  order: number;
}

type RequiredSize = Pick<Formula, 'W' | 'H'>;
type MccNeeds = Pick<MccBlock, 'total_area' | 'max_depth'>;

export const faceText = ({ w, h }: Size) => `${w}×${h}`;
export const sizeText = ({ w, h, d }: Dimensions) => `${w}×${h}×${d}`;

/** Without the depth when that is not known. */
export const boxText = (box: Dimensions) => (box.d ? sizeText(box) : faceText(box));

export const usableArea = ({ w, h }: Size) => Math.trunc((w * h * USABLE_PERCENT) / 100);

const nameOf = (candidate: Fields) => textOf(candidate.name).trim();
const withArea = (box: Box) => ({ ...box, area: box.w * box.h });
const byArea = (a: { area: number }, b: { area: number }) => a.area - b.area;

/** Smallest area first; equal areas keep their order. */
export function wallBoxes(candidates: readonly Fields[]): WallBox[] {
  return candidates
    .filter((box) => nameOf(box) === WALL_BOX && num(box.w) > 0 && num(box.h) > 0)
    .map((box, order) => ({ ...withArea(boxOf(box)), desc: textOf(box.description), order }))
    .sort(byArea);
}

export function chosenBox({ def_id, name, w, h, d }: Box, kind: ChosenBox['kind'], qty = 1): ChosenBox {
  return { def_id, name, w, h, d, kind, qty };
}

export function freeStandingBox({ W, H }: RequiredSize): ChosenBox | null {
  const box = H <= TALLEST && FREE_STANDING_WIDTHS.find(({ w }) => W <= w);
  return box ? chosenBox({ ...box, name: FREE_STANDING, h: TALLEST, d: 600 }, 'fs') : null;
}

const shortOf = (k: Shortfall['k'], have: number, need: number) => (have < need ? [{ k, have, need }] : []);

export function sizeShortfalls({ w, h }: Size, { W, H }: RequiredSize): Shortfall[] {
  return [...shortOf('w', w, W), ...shortOf('h', h, H)];
}

export function mccShortfalls(box: Dimensions & { usable: number }, needs: MccNeeds): Shortfall[] {
  const why = [...shortOf('area', box.usable, needs.total_area), ...shortOf('d', box.d, needs.max_depth)];
  return box.h > TALLEST ? [...why, { k: 'hmax', have: box.h, need: TALLEST }] : why;
}

/** The rows about the first fit, which is marked as chosen; the last rows when nothing fits. */
function aroundFirstFit<Row extends { why: Shortfall[] }>(rows: Row[], before: number, after: number) {
  const found = rows.findIndex(({ why }) => !why.length);
  const fit = found < 0 ? rows.length : found;
  return rows
    .map((row, i) => ({ ...row, ok: !row.why.length, chosen: i === fit, after: i > fit }))
    .slice(Math.max(0, fit - before), fit + after + 1);
}

export function walkList(boxes: readonly WallBox[], required: RequiredSize): BoxRow[] {
  const rows = boxes.map(({ desc, order, ...box }) => ({ ...box, why: sizeShortfalls(box, required) }));
  return aroundFirstFit(rows, 6, 2);
}

const mayHoldMcc = (box: Fields) =>
  nameOf(box) === WALL_BOX ||
  (nameOf(box) === FREE_STANDING && int(box.h) <= TALLEST && box.cons_form === 'Form 2');

export function mccWalkList(candidates: readonly Fields[], needs: MccNeeds): (BoxRow & { usable: number })[] {
  const rows = candidates
    .filter(mayHoldMcc)
    .map(boxOf)
    .map((box) => ({ ...withArea(box), usable: usableArea(box) }))
    .sort(byArea)
    .map((box) => ({ ...box, why: mccShortfalls(box, needs) }));
  return aroundFirstFit(rows, 4, 1);
}
