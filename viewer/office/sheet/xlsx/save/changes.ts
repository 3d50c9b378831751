// Finds the cells in which a sheet of the grid differs from the file's.
import type { BorderEntry, GridCell, GridSheet, Merge, Range } from '../../../../codoc/grid.ts';
import { MAX_COLUMNS, MAX_ROWS, rangeName } from '../../formulas/addresses.ts';
import { type CellBorders, oedLsBorders, SIDES } from '../../model/borders.ts';
import { cellAt, eachCell, formatOf, hasContent, isCovered } from '../../model/cells.ts';
import { lineFormatAt } from '../../model/line-formats.ts';
import { keyOf, placeOfKey } from '../../model/ranges.ts';
import { REGIONAL_DATES } from '../number-formats.ts';
import { regionalDate } from '../regional-dates.ts';
import { CELL_PARTS, type CellPart, isPlainlySame, oedBorderSig, oedSig } from './signature.ts';

export interface ChangedCell {
  r: number;
  c: number;
  cell: GridCell | undefined;
  old: GridCell | undefined;
  parts: Set<CellPart | 'borders' | 'link'>;
  borders?: CellBorders;
  link?: string;
  /** The cells that its formula fills, when that is an array formula. */
  array?: string;
}

/** One side of the comparison. The sheet has its cells in `data`. */
export interface Side {
  sheet: GridSheet;
  arrays: readonly Range[];
  /** Other people write in it too, whose screens do not know the formats of its rows and columns. */
  isLive?: boolean;
}

/** The sheet with its cells in rows of its own, which may be changed. */
export function withData(sheet: GridSheet): GridSheet {
  const data: GridCell[][] = [];
  eachCell(sheet, (cell, r, c) => {
    (data[r] ??= [])[c] = cell;
  });
  return { ...sheet, data, celldata: undefined, blanks: undefined };
}

/** The shared state holds no links and no frozen panes: those that such a sheet lacks are unknown, not removed. */
export const isFromSharedState = (sheet: GridSheet): boolean => !!sheet.fromSharedState || !sheet.hyperlink;

export const keysOfBoth = (a: object = {}, b: object = {}): Set<string> =>
  new Set([...Object.keys(a), ...Object.keys(b)]);

/** The merges that only the first sheet has. */
export function mergesOnlyIn(sheet: GridSheet, other: GridSheet): Merge[] {
  const id = ({ r, c, rs, cs }: Merge) => [r, c, rs, cs].join();
  const others = new Set(Object.values(other.config?.merge ?? {}).map(id));
  return Object.values(sheet.config?.merge ?? {}).filter(
    (merge) => merge.rs * merge.cs > 1 && !others.has(id(merge)),
  );
}

const uncovered = (cell: GridCell | undefined) => (isCovered(cell) ? undefined : cell);

function isSameEntry(a: BorderEntry, b: BorderEntry): boolean {
  if (a.rangeType !== 'cell' || b.rangeType !== 'cell') return false;
  const [x, y] = [a.value, b.value];
  return (
    x.row_index === y.row_index &&
    x.col_index === y.col_index &&
    SIDES.every((side) => x[side]?.style === y[side]?.style && x[side]?.color === y[side]?.color)
  );
}

const arraysByCell = ({ arrays }: Side) =>
  Object.fromEntries(arrays.map((range) => [keyOf(range.row[0], range.column[0]), rangeName(range)]));

/** A live workbook that was shared long ago may hold the month first code that its region's dates had then. */
function isOldDateCode(now: string, before: string): boolean {
  const id = regionalDate(now, 'ods');
  return id !== undefined && REGIONAL_DATES[Number(id)] === before;
}

const PLAIN = oedSig();

function isPlain(cell: GridCell): boolean {
  const look = oedSig(cell);
  return (['font', 'fill', 'align', 'fmt'] as const).every((part) => look[part] === PLAIN[part]);
}

/** In no particular order. */
export function changedCells(grid: Side, file: Side): ChangedCell[] {
  const [{ sheet }, { sheet: old }] = [grid, file];
  const isShared = isFromSharedState(sheet);
  const changes = new Map<number, ChangedCell>();
  const [arrays, oldArrays] = [arraysByCell(grid), arraysByCell(file)];
  /** Both cells. Where one side has none, it is what a new cell starts from there. */
  const cellsAt = (r: number, c: number): [now: GridCell | undefined, before: GridCell | undefined] => {
    const [now, before] = [cellAt(sheet, r, c), cellAt(old, r, c)];
    const [a, b] = [uncovered(now), uncovered(before)];
    if (isShared || !!now === !!before) return [a, b];
    if (!now) return [b && lineFormatAt(sheet, r, c), b];
    return [a, a && !(grid.isLive && isPlain(a)) ? lineFormatAt(old, r, c) : undefined];
  };
  const note = (r: number, c: number, part: CellPart | 'borders' | 'link') => {
    if (r >= MAX_ROWS || c >= MAX_COLUMNS) throw new Error('a cell lies outside the worksheet');
    const [cell, before] = cellsAt(r, c);
    const change = changes.get(r * MAX_COLUMNS + c) ?? {
      r,
      c,
      cell,
      old: before,
      parts: new Set(),
      array: arrays[keyOf(r, c)],
    };
    changes.set(r * MAX_COLUMNS + c, change);
    change.parts.add(part);
    return change;
  };
  const compare = (r: number, c: number) => {
    const [a, b] = cellsAt(r, c);
    if (isPlainlySame(a, b)) return;
    const [now, before] = [oedSig(a), oedSig(b)];
    if (isShared && isOldDateCode(now.fmt, before.fmt)) now.fmt = before.fmt;
    else if (formatOf(a) !== formatOf(b)) {
      // The text format counts wherever it was not merely put on a text that stays: it keeps the zeros of typed codes.
      const isSameText = now.val !== '' && now.val === before.val;
      if (!isSameText) note(r, c, 'fmt');
    }
    for (const part of CELL_PARTS) if (now[part] !== before[part]) note(r, c, part);
  };
  eachCell(sheet, (_, r, c) => compare(r, c));
  eachCell(old, (_, r, c) => cellAt(sheet, r, c) || compare(r, c));

  for (const key of keysOfBoth(arrays, oldArrays)) {
    const [r, c] = placeOfKey(key);
    if (arrays[key] !== oldArrays[key] && cellAt(sheet, r, c)?.f) note(r, c, 'f');
  }

  for (const key of keysOfBoth(sheet.hyperlink, old.hyperlink)) {
    const [r, c] = placeOfKey(key);
    const before = old.hyperlink?.[key]?.linkAddress;
    const kept = sheet.hyperlink?.[key]?.linkAddress || (isFromSharedState(sheet) ? before : undefined);
    const isEmptied = !hasContent(cellAt(sheet, r, c)) && (!before || hasContent(cellAt(old, r, c)));
    const link = isEmptied ? undefined : kept;
    if (link !== before) note(r, c, 'link').link = link;
  }

  // The lines around a merge are those of the cells under it, so these count here.
  const [list = [], oldList = []] = [sheet.config?.borderInfo, old.config?.borderInfo];
  if (list.length !== oldList.length || !list.every((entry, i) => isSameEntry(entry, oldList[i]))) {
    const [now, before] = [oedLsBorders(list), oedLsBorders(oldList)];
    for (const key of keysOfBoth(now, before))
      if (oedBorderSig(now[key]) !== oedBorderSig(before[key]))
        note(...placeOfKey(key), 'borders').borders = now[key];
  }
  return [...changes.values()];
}
