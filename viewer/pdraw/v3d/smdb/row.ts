// SMDB pattern A: one upright row of breakers, the incomer leftmost, hanging under a horizontal busbar.
import type { Placement } from '../../base/layout.ts';
import { type LookupTable, lookup } from '../../profiles/parts.ts';
import { P } from '../data/tables.ts';
import { largestOf, spanOf, sumOf } from '../pieces/lists.ts';
import { infra, type LayoutInputs, terminalBar } from '../pieces/placements.ts';
import { barSize, type Needs, type Plate, type PlateContent } from '../pieces/plate.ts';
import { entryOfKind } from '../sizes/smdb-devices.ts';
import type { Board, Slot } from './board.ts';
import { currentTransformers, devicePl, linkBar, linkedPoles } from './makers.ts';

/** The busbar's drawn height by the incomer's current. */
const BAR_H_BY_A: LookupTable = [
  [250, 20],
  [400, 30],
  [630, 40],
  [1e9, 60],
];

/** Added between the busbar and the row for the current transformers. */
const CT_ROOM = 126;

/** The busbar reaches this far past the outermost breakers. */
const BAR_OVERHANG = 10;

export interface RowPlan extends Needs {
  /** From left to right. */
  row: Slot[];
  rowW: number;
  rowH: number;
  /** Between neighbours. */
  gap: number;
  /** The busbar's height. */
  bh: number;
  /** The tops of the busbar and of the row, below the plate's. */
  barDrop: number;
  rowDrop: number;
}

export function planA({ I0, plateDevices, amps, hasCT, bz }: Board): RowPlan {
  const row = [I0, ...[...plateDevices].sort((a, b) => b.w - a.w || a.p.current - b.p.current)];
  const gap = Math.min(20, P('smdb', 'layout.feederGap', 20));
  const rowW = sumOf(row, spanOf) + gap * (row.length - 1);
  const rowH = largestOf(row, ({ h, sT }) => h + sT);
  const bh = lookup(BAR_H_BY_A, amps);
  const barDrop = P('smdb', 'busbar.topGapBelowPlateTop', 20);
  const rowDrop = barDrop + bh + 20 + (hasCT ? CT_ROOM : 0);
  return { row, rowW, rowH, gap, bh, barDrop, rowDrop, needW: rowW + 40, needH: rowDrop + rowH + bz };
}

/** The row's devices with their left edges. The slot of a missing incomer stays free. */
function standing(plan: RowPlan, plate: Plate) {
  let next = plate.cx - plan.rowW / 2;
  return plan.row.flatMap((slot) => {
    const x = next + slot.sL;
    next += spanOf(slot) + plan.gap;
    return slot.p ? { ...slot, p: slot.p, x } : [];
  });
}

/** PE and N side by side in the bottom zone. */
function placeBars({ I0, bz }: Board, rowBottom: number, plate: Plate): Placement[] {
  const { w, h } = barSize(entryOfKind(I0.row, 'peN'));
  const y = Math.min(plate.bottom - 50, Math.max(rowBottom + 20, plate.bottom - bz / 2));
  return [terminalBar('PE', plate.cx - 10 - w, y, w, h), terminalBar('N', plate.cx + 10, y, w, h)];
}

export function placeRow(board: Board, plan: RowPlan, plate: Plate, inputs: LayoutInputs): PlateContent {
  const barY = plate.top + plan.barDrop;
  const barBottom = barY + plan.bh;
  const rowTop = plate.top + plan.rowDrop;
  const devices = standing(plan, plate);
  const cycle = { k: 0 };
  const items = devices.flatMap((device) => {
    const y = rowTop + device.sT;
    const h = y - barBottom;
    const links = linkedPoles(device, board, cycle).map(({ ph, from, thickness }) =>
      linkBar(device.p, ph, { x: device.x + from, y: barBottom, w: thickness, h }, 'up', inputs.lib),
    );
    return [devicePl(device, device.x, y, inputs), ...(h > 1 ? links : [])];
  });

  const [first, last] = [devices[0], devices[devices.length - 1]];
  if (first) {
    const length = last.x + last.w - first.x + 2 * BAR_OVERHANG;
    items.push(infra('in:busbar', 'BUSBAR_H', first.x - BAR_OVERHANG, barY, length, plan.bh, 'busbar'));
  }
  if (board.hasCT && board.I0.p) items.push(...currentTransformers(first, board, barBottom + 10, 20));
  return { items: [...items, ...placeBars(board, rowTop + plan.rowH, plate)], extra: [] };
}
