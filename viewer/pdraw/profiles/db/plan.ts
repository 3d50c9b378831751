// The plan of a distribution board: which device sits in which row and column, and how large the board is drawn.
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Size } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import { clamp } from '../../base/values.ts';
import { sortFeeders } from '../../layout/placement.ts';
import { deviceBox } from '../../model/sizes.ts';
import type { DbConstants } from './constants.ts';

export interface BoardDevice extends Size {
  part: PanelPart;
  modules: number;
}

export interface RailRow {
  /** The height of the rail's centre line. */
  y: number;
  devices: (BoardDevice & { column: number })[];
  /** Columns taken, from the left. */
  used: number;
}

export interface BoardPlan extends Size {
  /** The devices that go on no rail. */
  topRow: BoardDevice[];
  topRowH: number;
  rows: RailRow[];
  perRow: number;
  /** The left edge of the first column. */
  left: number;
  /** The modules that the devices take, and those that the board offers. */
  modules: number;
  capacity: number;
  /** The height that all of `rows` need. It may exceed `h`, which is figured from the modules alone. */
  neededH: number;
}

/** A part number read as a count of ways, or a slip in the stored sizes, would freeze the page without these limits. */
const MOST_PLANNED_ROWS = 100;
const MOST_PER_ROW = 200;

function sitsOnRail({ device, current }: PanelPart): boolean {
  return ['mcb', 'rcbo', 'rccb', 'spd', 'fuse'].includes(device) || (device === 'isolator' && current <= 125);
}

export function planBoard(model: PanelModel, rules: Rules, db: DbConstants): BoardPlan {
  const { enclosure, incomer } = model;
  const devices = devicesInOrder(model, rules);
  const topRow = devices.filter(({ part }) => !sitsOnRail(part));
  const onRails = devices.filter(({ part }) => sitsOnRail(part));
  const modules = onRails.reduce((sum, device) => sum + device.modules, 0);

  const incomerModules = onRails.find(({ part }) => part === incomer)?.modules ?? 0;
  const byWays = enclosure?.ways ? enclosure.ways + incomerModules : 0;
  const perRow = modulesPerRow(model, byWays, db);
  const capacity = Math.max(enclosure?.modules || byWays, modules);
  const wantedRows = Math.max(1, enclosure?.rows ?? 0, Math.ceil(capacity / perRow));
  const plannedRows = Math.min(wantedRows, Math.max(MOST_PLANNED_ROWS, onRails.length));

  const topRowH = topRow.length
    ? topRow.reduce((tallest, { h }) => Math.max(tallest, h), 0) + db.mccb_row_pad
    : 0;
  const railsTop = db.top + topRowH;
  const heightOf = (rowCount: number) => railsTop + rowCount * db.row_pitch + db.bottom;
  const rows = fillRows(onRails, perRow, plannedRows, (row) => railsTop + (row + 0.5) * db.row_pitch);

  const w = enclosure?.w || Math.max(260, perRow * db.module + 2 * db.side);
  const plannedH = heightOf(plannedRows);
  const h = enclosure?.h && plannedH <= enclosure.h + 1 ? enclosure.h : plannedH;
  const left = (w - perRow * db.module) / 2;
  return { w, h, topRow, topRowH, rows, perRow, left, modules, capacity, neededH: heightOf(rows.length) };
}

function devicesInOrder({ incomer, parts }: PanelModel, rules: Rules): BoardDevice[] {
  const others = sortFeeders(parts.filter((part) => part !== incomer));
  return (incomer ? [incomer, ...others] : others).map((part) => {
    const { w, h } = deviceBox(part, rules);
    return { part, w, h, modules: Math.round(w / (rules.sizes.pole_w || 18)) };
  });
}

function modulesPerRow({ enclosure }: PanelModel, byWays: number, db: DbConstants): number {
  const byWidth = enclosure?.w ? Math.floor((enclosure.w - 2 * db.side) / db.module) : 0;
  const byModules = Math.ceil((enclosure?.modules ?? 0) / (enclosure?.rows || 1));
  return clamp(byWidth || byModules || byWays || db.per_row, 4, Math.min(db.per_row_max, MOST_PER_ROW));
}

/** At least `planned` rows. A device is never split, so there may be more. */
function fillRows(devices: BoardDevice[], perRow: number, planned: number, railY: (row: number) => number) {
  const emptyRow = (index: number): RailRow => ({ y: railY(index), devices: [], used: 0 });
  const rows = Array.from({ length: planned }, (_, index) => emptyRow(index));
  let index = 0;
  for (const device of devices) {
    if (rows[index].used + device.modules > perRow) index++;
    const row = (rows[index] ??= emptyRow(index));
    row.devices.push({ ...device, column: row.used });
    row.used += device.modules;
  }
  return rows;
}
