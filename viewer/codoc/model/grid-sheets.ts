// A sheet as the grid has it, and as the shared state has it.
import type { GridCell, GridSheet, SheetSettings } from '../grid.ts';
import type { SheetMeta, SheetRecord, SheetState } from '../records.ts';
import { keyRC } from './lines.ts';
import { Sheet } from './sheet.ts';
import { whole } from './stable.ts';

const LEAST_ROWS = 84;
const LEAST_COLUMNS = 60;
/** The size of a worksheet. */
const MAX_ROWS = 1_048_576;
const MAX_COLUMNS = 16_384;

/** Keys come from other people's screens. Null when it names no cell: one far outside would make the grid endless. */
export function placeOf(key: string): [row: number, column: number] | null {
  const [r, c] = keyRC(key);
  const isInside = r >= 0 && r < MAX_ROWS && c >= 0 && c < MAX_COLUMNS;
  return isInside && key === `${r},${c}` ? [r, c] : null;
}

/**
 * A cell as it is shared; null for an empty one. Its merge marker stays behind: moved lines leave the shared cells as they
 * are, so that it would soon be wrong, and every grid makes the markers from the sheet's merges.
 */
export function sharedCell(cell: unknown): GridCell | null {
  if (cell === null || cell === undefined) return null;
  if (typeof cell !== 'object') return { v: cell as GridCell['v'], m: String(cell) };
  if ('mc' in cell) {
    const { mc: _marker, ...rest } = cell;
    return sharedCell(rest);
  }
  for (const _ in cell) return cell;
  return null;
}

/** A setting as it is shared; undefined for an empty one. A merge that deleted lines have left with one cell is none. */
export function sharedSetting<Key extends keyof SheetSettings>(
  settings: SheetSettings | undefined,
  key: Key,
): SheetSettings[Key] {
  let value = settings?.[key];
  if (key === 'merge' && value) {
    const merges = value as NonNullable<SheetSettings['merge']>;
    const isOne = (at: string) => !merges[at] || (merges[at].rs || 1) * (merges[at].cs || 1) <= 1;
    if (Object.keys(merges).some(isOne))
      value = Object.fromEntries(Object.entries(merges).filter(([at]) => !isOne(at))) as typeof value;
  }
  for (const _ in value) return value;
  return undefined;
}

export function metaOf({ name, order, color, hide }: GridSheet): SheetMeta {
  const meta: SheetMeta = { name: String(name ?? ''), order: whole(order) };
  if (color) meta.color = String(color);
  if (hide) meta.hide = 1;
  return meta;
}

export function eachSharedCell(sheet: GridSheet, visit: (key: string, cell: GridCell) => void): void {
  const take = (r: number, c: number, cell: unknown) => {
    const shared = sharedCell(cell);
    if (shared) visit(`${r},${c}`, shared);
  };
  if (!sheet.data?.length) {
    for (const { r, c, v } of sheet.celldata ?? []) take(r, c, v);
    return;
  }
  // Most rows and cells are holes, which `forEach` passes over.
  sheet.data.forEach((row, r) => {
    row?.forEach((cell, c) => {
      take(r, c, cell);
    });
  });
}

/** Of a sheet that has its cells in `data`, as the grid's own do. */
export function gridCell(sheet: GridSheet, key: string): GridCell | null {
  const place = placeOf(key);
  return place && sharedCell(sheet.data?.[place[0]]?.[place[1]]);
}

export function recordOf(sheet: GridSheet): SheetRecord {
  const cfg: SheetSettings = {};
  for (const key of Sheet.CFG as (keyof SheetSettings)[]) {
    const value = sharedSetting(sheet.config, key);
    if (value) Object.assign(cfg, { [key]: value });
  }
  const c: SheetRecord['c'] = {};
  eachSharedCell(sheet, (key, cell) => {
    c[key] = cell;
  });
  return { m: metaOf(sheet), rows: whole(sheet.row), cols: whole(sheet.column), cfg, c };
}

/** For the grid. The records of the cells are shared with the state: neither side changes one. */
export function lsSheetOf({ m, rows, cols, cfg, c }: SheetRecord, sid: string): GridSheet {
  const celldata: { r: number; c: number; v: GridCell }[] = [];
  for (const key in c) {
    const [v, place] = [sharedCell(c[key]), placeOf(key)];
    if (v && place) celldata.push({ r: place[0], c: place[1], v });
  }
  return {
    name: m.name || 'Sheet',
    index: sid,
    order: whole(m.order),
    status: 0,
    hide: m.hide ? 1 : 0,
    color: m.color ?? '',
    row: Math.max(rows, LEAST_ROWS),
    column: Math.max(cols, LEAST_COLUMNS),
    celldata,
    calcChain: celldata.flatMap(({ r, c, v }) => (v.f ? [{ r, c, index: sid }] : [])),
    config: { ...cfg },
  };
}

/** In the order of their tabs, with the first one shown. */
export function lsSheets(state: SheetState): GridSheet[] {
  return Sheet.sids(state)
    .map((sid) => lsSheetOf(Sheet.sheet(state, sid)!, sid))
    .sort((a, b) => a.order - b.order)
    .map((sheet, i) => (i === 0 ? { ...sheet, status: 1 } : sheet));
}
