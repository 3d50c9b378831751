// SMDB pattern C: above the columns of pattern B, two upright DIN rails with their combs and ducts.
import type { Placement } from '../../base/layout.ts';
import { num } from '../../base/values.ts';
import { C } from '../data/tables.ts';
import { largestOf, spanOf, sumOf } from '../pieces/lists.ts';
import { duct, infra, type LayoutInputs, RAIL_H } from '../pieces/placements.ts';
import type { Plate } from '../pieces/plate.ts';
import type { SizedDevice } from '../sizes/smdb-devices.ts';
import { across, type Board } from './board.ts';
import { type ColumnsPlan, planB } from './columns.ts';
import { devicePl } from './makers.ts';

/** The rails end this far under the plate's top. */
const SMDB_C_TOP = 20;

/** Between the rails and the columns under them. */
const ZONE_GAP = 20;

const CENTRE_DUCT_W = 60;
const OUTER_DUCT_W = 40;

/** The kinds that come first on the rails. */
const RAIL_ORDER = ['mcb', 'rccb', 'rcbo'];

interface DinRail {
  /** From the bottom up. */
  devices: SizedDevice[];
  len: number;
  /** Width of the strip that its devices take. */
  acr: number;
}

interface DinZone {
  /** Left and right. */
  rails: DinRail[];
  /** The gap between the rails' strips. */
  cg: number;
  /** A comb busbar's width. */
  comb: number;
  dinH: number;
}

export interface DinPlan extends ColumnsPlan {
  c: DinZone;
}

/** Cuts the devices, ordered by kind, near their middle: kinds stay together and the rails come out about equal. */
function splitRails(devices: readonly SizedDevice[]): DinRail[] {
  const sequence = [
    ...RAIL_ORDER.flatMap((kind) => devices.filter(({ p }) => p.device === kind)),
    ...devices.filter(({ p }) => !RAIL_ORDER.includes(p.device)),
  ];
  const half = sumOf(sequence, spanOf) / 2;
  const [left, right]: SizedDevice[][] = [[], []];
  let assigned = 0;
  for (const device of sequence) {
    // A device whose middle lies on the half belongs left, however the sums were rounded.
    (assigned + spanOf(device) / 2 <= half + 1e-9 ? left : right).push(device);
    assigned += spanOf(device);
  }
  return [left, right].map((onRail) => ({
    devices: onRail,
    len: sumOf(onRail, spanOf),
    acr: largestOf(onRail, across),
  }));
}

export function planC(board: Board): DinPlan {
  const rails = splitRails(board.railDevices);
  const cg = num(C('smdb').typeCCentreGapMm) || 100;
  const comb = num(C('smdb').combWidth3PMm) || 20;
  const dinH = largestOf(rails, ({ len }) => len);
  const columns = board.railDevices.length ? planB(board, SMDB_C_TOP + dinH + ZONE_GAP) : planB(board);
  const zoneW = sumOf(rails, ({ acr }) => acr) + cg + 2 * (comb + 10 + OUTER_DUCT_W);
  return { ...columns, needW: Math.max(columns.needW, zoneW), c: { rails, cg, comb, dinH } };
}

/** The left rail (number 1) or the right one, with its comb, its outer duct and its devices. */
function placeRail(
  zone: DinZone,
  number: 1 | 2,
  bottom: number,
  plate: Plate,
  inputs: LayoutInputs,
): Placement[] {
  const { cg, comb, dinH } = zone;
  const { devices, len, acr } = zone.rails[number - 1];
  const isLeft = number === 1;
  const left = isLeft ? plate.cx - cg / 2 - acr : plate.cx + cg / 2;
  const cx = left + acr / 2;
  /** The x of something `w` wide that stands `gap` outside the strip. */
  const outside = (gap: number, w: number) => (isLeft ? left - gap - w : left + acr + gap);
  const length = Math.max(20, len);
  const ductX = Math.max(plate.left, Math.min(plate.right - OUTER_DUCT_W, outside(comb + 10, OUTER_DUCT_W)));
  const items = [
    infra(`in:crail${number}`, 'DIN_RAIL', cx - RAIL_H / 2, bottom - length, RAIL_H, length, 'rail', {
      rot: 90,
    }),
    infra(`in:comb${number}`, 'COMB_BUSBAR', outside(4, comb), bottom - length, comb, length, 'comb', {
      rot: 90,
    }),
    duct(`in:sduct${number}`, ductX, bottom - dinH, OUTER_DUCT_W, dinH),
  ];
  let y = bottom;
  for (const device of devices) {
    items.push(devicePl(device, cx - device.h / 2, y - device.sL - device.w, inputs, { rot: 90 }));
    y -= spanOf(device);
  }
  return items;
}

export function placeDinZone({ c, drop }: DinPlan, plate: Plate, inputs: LayoutInputs): Placement[] {
  const bottom = plate.top + drop - ZONE_GAP;
  return [
    duct('in:cduct', plate.cx - CENTRE_DUCT_W / 2, bottom - c.dinH, CENTRE_DUCT_W, c.dinH),
    ...placeRail(c, 1, bottom, plate, inputs),
    ...placeRail(c, 2, bottom, plate, inputs),
  ];
}
