// A sheet as the grid has it, and as the shared state has it.
import { isRecord } from '../../kit/json-values.ts';
import type { GridCell, GridSheet, Merge, SheetSettings } from '../grid.ts';
import type { SheetMeta, SheetRecord, SheetState } from '../records.ts';
import { keyRC } from './lines.ts';
import { Sheet } from './sheet.ts';
import { whole } from './stable.ts';

const LEAST_ROWS = 84;
const LEAST_COLUMNS = 60;
/** The size of a worksheet. */
const MAX_ROWS = 1_048_576;
const MAX_COLUMNS = 16_384;
/** On a sheet. The grid marks each of them, which would take for ever. */
const MOST_MERGED = 2_000_000;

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
  // Other people's screens may send anything. On a formula that is no text every change of the grid would fail.
  const { f, v } = cell as GridCell;
  if ((f && typeof f !== 'string') || (v && typeof v === 'object')) {
    const rest = { ...cell } as GridCell;
    if (typeof f !== 'string') delete rest.f;
    if (typeof v === 'object') delete rest.v;
    return sharedCell(rest);
  }
  for (const _ in cell) return cell;
  return null;
}

/** How many cells it has; 0 when it is none, or does not fit on a worksheet. */
function sizeOf(merge: Merge): number {
  if (!isRecord(merge)) return 0;
  const { r, c, rs, cs } = merge as Merge;
  const [rows, columns] = [rs || 1, cs || 1];
  const isInside =
    [r, c, rows, columns].every((one) => Number.isInteger(one) && one >= 0) &&
    r + rows <= MAX_ROWS &&
    c + columns <= MAX_COLUMNS;
  return isInside ? rows * columns : 0;
}

/** Without those that deleted lines have left with one cell, and without what no grid can take. */
function sharedMerges(merges: Record<string, Merge>): Record<string, Merge> {
  let room = MOST_MERGED;
  const sizes = Object.entries(merges).map(([at, merge]) => [at, sizeOf(merge)] as const);
  // The smallest first: so every screen keeps the same ones.
  const kept = sizes
    .filter(([, size]) => size > 1)
    .sort(([a, x], [b, y]) => x - y || (a < b ? -1 : 1))
    .filter(([, size]) => (room -= size) >= 0);
  if (kept.length === sizes.length) return merges;
  return Object.fromEntries(kept.map(([at]) => [at, merges[at]!]));
}

/** A setting as it is shared; undefined for an empty one. */
export function sharedSetting<Key extends keyof SheetSettings>(
  settings: SheetSettings | undefined,
  key: Key,
): SheetSettings[Key] {
  let value = settings?.[key];
  if (key === 'borderInfo' ? !Array.isArray(value) : !isRecord(value)) return undefined;
  if (key === 'merge') value = sharedMerges(value as Record<string, Merge>) as typeof value;
  for (const _ in value) return value;
  return undefined;
}

function sharedSettings(settings: SheetSettings | undefined): SheetSettings {
  const shared: SheetSettings = {};
  for (const key of Sheet.CFG as (keyof SheetSettings)[]) {
    const value = sharedSetting(settings, key);
    if (value) Object.assign(shared, { [key]: value });
  }
  return shared;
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
  const c: SheetRecord['c'] = {};
  eachSharedCell(sheet, (key, cell) => {
    c[key] = cell;
  });
  return {
    m: metaOf(sheet),
    rows: whole(sheet.row),
    cols: whole(sheet.column),
    cfg: sharedSettings(sheet.config),
    c,
  };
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
    config: sharedSettings(cfg),
  };
}

/** In the order of their tabs, with the first one shown. */
export function lsSheets(state: SheetState): GridSheet[] {
  return Sheet.sids(state)
    .map((sid) => lsSheetOf(Sheet.sheet(state, sid)!, sid))
    .sort((a, b) => a.order - b.order)
    .map((sheet, i) => (i === 0 ? { ...sheet, status: 1 } : sheet));
}
