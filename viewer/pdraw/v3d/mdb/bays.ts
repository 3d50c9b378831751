// What stands in the bays of a main distribution board. Each bay is laid out by itself, with x from its left wall and
// heights z up from the base, and then moved into its cubicle.

import type { Placement } from '../../base/layout.ts';
import type { PanelPart } from '../../base/model.ts';
import { r2 } from '../../base/values.ts';
import { V3 } from '../data/file.ts';
import { Yof } from '../pieces/line-up.ts';
import { spanOf } from '../pieces/lists.ts';
import { infra, pl } from '../pieces/placements.ts';
import type { MdbDevice } from './devices.ts';
import type { Bay } from './lineup.ts';
import { type Cubicle, isCouplerBay, type MdbPlan, totalWidth } from './plan.ts';

/** The bottom of the breakers that stand on a rail. */
const STANDING_Z = { acb: 1105.1, vertical: 1350.64 };
/** The rail behind them: its height, and how far its bottom lies below theirs. */
const RAIL = { h: 18.5, below: 17 };
const LINK_W = 12;

export interface PlacedBreaker {
  part: PanelPart;
  placement: Placement;
}

export interface BayContent {
  items: Placement[];
  /** Those of its breakers that stand upright, from the left. */
  standing: PlacedBreaker[];
  /** Those of its items that reach up to the main busbar. */
  toBusbar: Placement[];
}

type SymbolOf = (part: PanelPart) => string;

/** Such a breaker is joined by coloured bars once it stands in its cubicle. */
export const getsPhaseBars = (part: PanelPart) => V3.PH_INC && part.role === 'incomer';

/** The content of each bay, at its place in the line-up. */
export function fillBays(plan: MdbPlan, symbolOf: SymbolOf): BayContent[] {
  const contents = plan.bays.map((bay, index) =>
    bay.kind === 'column' ? columnBay(plan, bay, index, symbolOf) : railedBay(plan, bay, index, symbolOf),
  );
  for (const cubicle of plan.cubicles) moveInto(cubicle, plan.bays, contents);
  const busbarBottom = r2(plan.H - plan.busZ);
  for (const bar of contents.flatMap(({ toBusbar }) => toBusbar))
    if (bar.y > busbarBottom) Object.assign(bar, { y: busbarBottom, h: r2(bar.y + bar.h - busbarBottom) });
  return contents;
}

/** One ACB, or a row of upright breakers. */
function railedBay(plan: MdbPlan, bay: Bay, index: number, symbolOf: SymbolOf): BayContent {
  const { H } = plan;
  const isAcbBay = bay.kind === 'acb';
  const z = isAcbBay ? STANDING_Z.acb : STANDING_Z.vertical;
  const railY = Yof(H, z - RAIL.below, RAIL.h);
  const rail = infra(`in:srail${index + 1}`, 'CHANNEL', 5, railY, bay.W - 10, RAIL.h, 'rail');
  const content: BayContent = { items: [rail], standing: [], toBusbar: [] };
  let slot = (bay.W - bay.need) / 2;
  bay.devs.forEach((device, i) => {
    const { part, w, h } = device;
    const x = isAcbBay ? (bay.W - w) / 2 : slot + device.sL;
    slot += spanOf(device);
    const placement = pl(part, symbolOf(part), x, Yof(H, z, h), w, h, { dw: w, dh: h });
    const pidStart = isAcbBay ? `in:link${index}` : `in:link${index}_${i}`;
    const links = isCouplerBay(bay) || getsPhaseBars(part) ? [] : greyLinks(plan, pidStart, device, x, z);
    content.items.push(placement, ...links);
    content.standing.push({ part, placement });
    content.toBusbar.push(...links);
  });
  return content;
}

/** Three plain bars up to the busbar from a device whose left edge and bottom are at `x` and `z`. */
function greyLinks(
  { H, busZ }: MdbPlan,
  pidStart: string,
  { w, h }: MdbDevice,
  x: number,
  z: number,
): Placement[] {
  const pitch = Math.min(70, w / 3);
  const length = Math.max(5, busZ - z - h);
  return [-1, 0, 1].map((step, i) => {
    const left = x + w / 2 + step * pitch - LINK_W / 2;
    return infra(`${pidStart}_${i + 1}`, 'BUSBAR_V', left, Yof(H, z + h, length), LINK_W, length, 'busbar');
  });
}

/** Breakers lying under each other on a chassis, with their riser on the side of the incomer. */
function columnBay(plan: MdbPlan, bay: Bay, index: number, symbolOf: SymbolOf): BayContent {
  const { H, busZ, colTop, incomerBay } = plan;
  const { band = 0, widest = 0 } = bay;
  const margin = (bay.W - bay.usable) / 2;
  const riserLeft = incomerBay >= 0 && index > incomerBay;
  const left = riserLeft ? margin + band : bay.W - margin - band - widest;

  let slotBottom = colTop;
  let lowest = colTop;
  const breakers = bay.devs.map((device) => {
    const { part, w, h } = device;
    slotBottom -= spanOf(device);
    lowest = slotBottom + device.sL;
    return pl(part, symbolOf(part), left + (widest - h) / 2, Yof(H, lowest, w), h, w, {
      rot: 90,
      dw: w,
      dh: h,
    });
  });

  const fromLowest = (name: string, sym: string, x: number, w: number, h: number, role: string) =>
    infra(`in:${name}${index + 1}`, sym, x, Yof(H, lowest, h), w, h, role);
  const chassis = fromLowest('chassis', 'CHANNEL', left, widest, Math.max(20, colTop - lowest), 'chassis');
  const riserX = riserLeft ? left - (band - 10) : left + widest + 10;
  const riser = fromLowest(
    'colriser',
    'BUSBAR_RISER_3P',
    riserX,
    Math.max(8, band - 40),
    busZ - lowest,
    'busbar',
  );
  return { items: [...breakers, chassis, riser], standing: [], toBusbar: [riser] };
}

/** Centres a cubicle's bays in it, side by side. When they are wider, they shrink together about their middle. */
function moveInto(cubicle: Cubicle, bays: readonly Bay[], contents: readonly BayContent[]): void {
  const width = totalWidth(cubicle.bays.map((i) => bays[i]));
  const scale = Math.min(1, cubicle.W / width);
  const offset = cubicle.x + (cubicle.W - width * scale) / 2;
  const all = cubicle.bays.flatMap((i) => contents[i].items);
  const top = all.reduce((edge, { y }) => Math.min(edge, y), Infinity);
  const bottom = all.reduce((edge, { y, h }) => Math.max(edge, y + h), -Infinity);
  const middle = (top + bottom) / 2;
  let wall = 0;
  for (const i of cubicle.bays) {
    for (const item of contents[i].items) {
      item.x = r2(offset + (wall + item.x) * scale);
      item.y = r2(middle + (item.y - middle) * scale);
      item.w = r2(item.w * scale);
      item.h = r2(item.h * scale);
    }
    wall += bays[i].W;
  }
}
