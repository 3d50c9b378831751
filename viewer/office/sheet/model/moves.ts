// Where the things of a sheet go when rows or columns are inserted or deleted.
import type {
  FileFilter,
  Frozen,
  GridSheet,
  LineMove,
  Link,
  Range,
  SheetSettings,
} from '../../../codoc/grid.ts';
import { rcCfg, shiftIdx, shiftRange } from '../../../codoc/model/lines.ts';
import { MAX_COLUMNS, MAX_ROWS } from '../formulas/addresses.ts';
import { type CellChange, eachCellIn } from './cells.ts';
import { isAtWork } from './filters.ts';
import { movedFormats } from './line-formats.ts';
import { mark, mergesOf, unmark } from './merges.ts';
import { AXIS, keyOf, placeOfKey, rangeOfMerge } from './ranges.ts';

type Move = Omit<LineMove, 'sheet'>;

export const WHOLE_SHEET: Range = { row: [0, MAX_ROWS - 1], column: [0, MAX_COLUMNS - 1] };

/** The lines that a move inserts or deletes. */
export const linesOf = ({ d, at, n }: Move): Range => ({
  ...WHOLE_SHEET,
  [AXIS[d]]: [at, at + Math.abs(n) - 1],
});

/** Null when it was deleted. */
export function movedPlace(r: number, c: number, { d, at, n }: Move): [r: number, c: number] | null {
  const line = shiftIdx(d === 'r' ? r : c, at, n);
  if (line === null) return null;
  return d === 'r' ? [line, c] : [r, line];
}

/** Where lines are after many moves; null for deleted ones. Each line is followed once. */
export function linesAfter(moves: readonly Move[]): (d: Move['d'], line: number) => number | null {
  const known = { r: new Map<number, number | null>(), c: new Map<number, number | null>() };
  return (d, line) => {
    const found = known[d].get(line);
    if (found !== undefined) return found;
    let now: number | null = line;
    for (const { d: along, at, n } of moves) if (along === d && now !== null) now = shiftIdx(now, at, n);
    known[d].set(line, now);
    return now;
  };
}

/** Null when all of it was deleted. */
export function movedRange(range: Range, { d, at, n }: Move): Range | null {
  const lines = shiftRange(range[AXIS[d]], at, n);
  return lines && { ...range, [AXIS[d]]: lines };
}

export function movedConfig(config: SheetSettings, { d, at, n }: Move): SheetSettings {
  const moved = { ...config };
  rcCfg(moved, d, at, n);
  // Files often size or hide all lines to the worksheet's end: what is pushed beyond it goes.
  const end = WHOLE_SHEET[AXIS[d]][1];
  for (const map of d === 'r' ? [moved.rowlen, moved.rowhidden] : [moved.columnlen, moved.colhidden])
    for (let line = end + 1; map && line <= end + n; line++) delete map[line];
  if (moved.merge)
    moved.merge = Object.fromEntries(Object.entries(moved.merge).filter(([, { rs, cs }]) => rs * cs > 1));
  return moved;
}

export function movedLinks(links: Record<string, Link>, move: Move): Record<string, Link> {
  const moved: Record<string, Link> = {};
  for (const [key, link] of Object.entries(links)) {
    const place = movedPlace(...placeOfKey(key), move);
    if (place) moved[keyOf(...place)] = link;
  }
  return moved;
}

/** How many rows and columns are frozen. */
export function frozenCounts(frozen: Frozen | null | undefined): { r: number; c: number } {
  if (!frozen) return { r: 0, c: 0 };
  const last = frozen.type.startsWith('range') ? frozen.range : undefined;
  return {
    r: /column/i.test(frozen.type) ? 0 : (last?.row_focus ?? 0) + 1,
    c: /row/i.test(frozen.type) ? 0 : (last?.column_focus ?? 0) + 1,
  };
}

export function frozenAt(rows: number, columns: number): Frozen | null {
  if (!rows && !columns) return null;
  const type = rows && columns ? 'rangeBoth' : rows ? 'rangeRow' : 'rangeColumn';
  return { type, range: { row_focus: Math.max(rows - 1, 0), column_focus: Math.max(columns - 1, 0) } };
}

export function movedFrozen(frozen: Frozen, { d, at, n }: Move): Frozen | null {
  const counts = frozenCounts(frozen);
  if (at >= counts[d]) return frozen;
  counts[d] = Math.max(counts[d] + n, at);
  return frozenAt(counts.r, counts.c);
}

function movedFilter(filter: FileFilter, move: Move): FileFilter[] {
  const range = movedRange(filter.range, move);
  if (!range) return [];
  const shift = (line: number) => shiftIdx(line, move.at, move.n);
  if (move.d === 'r') {
    // It goes with its header. Others in a live workbook may not know it: then the rows that it hides are still spared.
    if (shift(filter.range.row[0]) === null && (filter.table || !isAtWork(filter))) return [];
    const moved = (rows: ReadonlySet<number>) => new Set([...rows].flatMap((r) => shift(r) ?? []));
    return [{ ...filter, range, others: new Map([...filter.others].map(([c, rows]) => [c, moved(rows)])) }];
  }
  const byColumn = <T>(map: ReadonlyMap<number, T>) =>
    new Map([...map].flatMap(([c, value]): [number, T][] => (shift(c) === null ? [] : [[shift(c)!, value]])));
  const [choices, others, chosen] = [
    byColumn(filter.choices),
    byColumn(filter.others),
    byColumn(filter.chosen),
  ];
  return [{ ...filter, range, choices, others, chosen }];
}

export const movedFilters = (filters: readonly FileFilter[], move: Move): FileFilter[] =>
  filters.flatMap((filter) => movedFilter(filter, move));

export function moveItems(items: unknown[], { at, n }: Move): void {
  const length = items.length;
  if (at >= length) return;
  if (n < 0) {
    items.splice(at, -n);
    return;
  }
  items.length += n;
  items.copyWithin(at + n, at, length);
  for (let i = at; i < at + n; i++) delete items[i];
}

/** The fewest rows and columns that deleting leaves on offer. */
const LEAST = { r: 100, c: 26 };

/** Moves the sheet's cells and settings, but rewrites no formula. Answers the cells that were deleted. */
export function moveLines(sheet: GridSheet, move: Move): CellChange[] {
  const axis = AXIS[move.d];
  const lost: CellChange[] = [];
  const reached = () => mergesOf(sheet).filter((merge) => rangeOfMerge(merge)[axis][1] >= move.at - 1);
  for (const merge of reached()) unmark(sheet, merge);
  if (move.n < 0) eachCellIn(sheet, linesOf(move), (v, r, c) => lost.push({ r, c, v }));

  const data = sheet.data ?? [];
  if (move.d === 'r') moveItems(data, move);
  else for (const row of data) if (row) moveItems(row, move);
  const offered = Math.max(sheet[axis] + move.n, Math.min(sheet[axis], LEAST[move.d]));
  sheet[axis] = Math.min(offered, WHOLE_SHEET[axis][1] + 1);

  if (sheet.config) sheet.config = movedConfig(sheet.config, move);
  if (sheet.hyperlink) sheet.hyperlink = movedLinks(sheet.hyperlink, move);
  if (sheet.formats) sheet.formats = movedFormats(sheet.formats, move);
  if (sheet.filters) sheet.filters = movedFilters(sheet.filters, move);
  const frozen = sheet.frozen && movedFrozen(sheet.frozen, move);
  if (frozen) sheet.frozen = frozen;
  else delete sheet.frozen;
  for (const merge of reached()) mark(sheet, merge);
  return lost;
}
