// What a command works on, and how it says no. A command changes nothing: it answers the edits for `book.apply`.
import type { GridCell, GridSheet, Range } from '../../../../codoc/grid.ts';
import { MAX_COLUMNS, MAX_ROWS } from '../../formulas/addresses.ts';
import { eachCellIn, usedRange } from '../cells.ts';
import { rowsHiddenByFile } from '../filters.ts';
import { cellOrFormat } from '../line-formats.ts';
import { cutsMerge } from '../merges.ts';
import { AXIS, areaOf, intersection, rangeOf } from '../ranges.ts';
import type { Workbook } from '../workbook.ts';

/** The selection. Whole lines reach from 0 to the last line that the sheet offers, or beyond. */
export interface Target {
  book: Workbook;
  sheet: GridSheet;
  ranges: readonly Range[];
  /** The ranges were meant as they are, with the rows that a filter hides. */
  withHidden?: boolean;
}

/** Thrown by a command that cannot be carried out. Its message is for the person. */
export class Refusal extends Error {}

/** The most cells that one command makes: more would take a phone's memory. */
const MAX_CELLS = 500_000;

export function needRoom(range: Range): void {
  if (range.row[1] >= MAX_ROWS || range.column[1] >= MAX_COLUMNS)
    throw new Refusal('This does not fit on the sheet.');
  if (areaOf(range) > MAX_CELLS) throw new Refusal('Too many cells are selected for this.');
}

export const PART_OF_MERGE = 'This cannot be done to part of a merged cell.';
export const PART_OF_ARRAY = 'Part of an array formula cannot be changed.';

export function needWholeMerges(sheet: GridSheet, range: Range): void {
  if (cutsMerge(sheet, range)) throw new Refusal(PART_OF_MERGE);
}

/** The selected ranges, as far as the sheet offers them. */
export function rangesOf({ sheet, ranges }: Target): Range[] {
  const offered = rangeOf(0, 0, sheet.row - 1, sheet.column - 1);
  return ranges.flatMap((range) => intersection(range, offered) ?? []);
}

export function onlyRange(target: Target): Range {
  const ranges = rangesOf(target);
  if (ranges.length !== 1) throw new Refusal('Select one block of cells for this.');
  return ranges[0];
}

export const firstCell = ({ sheet, ranges: [first] }: Target): GridCell | undefined =>
  first && cellOrFormat(sheet, first.row[0], first.column[0]);

/** Whether the range takes in all rows ("r") or all columns ("c"). */
export const spansAll = (sheet: GridSheet, range: Range, d: 'r' | 'c'): boolean =>
  range[AXIS[d]][0] === 0 && range[AXIS[d]][1] >= sheet[AXIS[d]] - 1;

/** Whole lines cut down to the part that is in use. */
export function usedPart(sheet: GridSheet, range: Range): Range {
  const [allRows, allColumns] = [spansAll(sheet, range, 'r'), spansAll(sheet, range, 'c')];
  if (!allRows && !allColumns) return range;
  const used = usedRange(sheet);
  return { row: allRows ? used.row : range.row, column: allColumns ? used.column : range.column };
}

export function linesIn([first, last]: readonly [number, number]): number[] {
  return Array.from({ length: last - first + 1 }, (_, i) => first + i);
}

type Tab = Pick<Target, 'book' | 'sheet' | 'withHidden'>;

/** The rows that filters hide. */
export const filteredRows = ({ book, sheet }: Tab): ReadonlySet<number> =>
  new Set([...(book.filter(sheet.index)?.hidden ?? []), ...rowsHiddenByFile(sheet)]);

/** Commands pass over these. A sheet from the shared state does not tell its filters: there any hidden row may be one's. */
export function sparedRows(tab: Tab): ReadonlySet<number> {
  if (tab.withHidden) return new Set();
  const rows = filteredRows(tab);
  if (!tab.sheet.fromSharedState) return rows;
  return new Set([...rows, ...Object.keys(tab.sheet.config?.rowhidden ?? {}).map(Number)]);
}

export function unfilteredRows(target: Tab, range: Range): number[] {
  const spared = sparedRows(target);
  return linesIn(range.row).filter((r) => !spared.has(r));
}

type Visit = (cell: GridCell | undefined, r: number, c: number) => void;

/** The selected cells that exist. */
export function eachSelectedCell(target: Target, visit: Visit): void {
  const spared = sparedRows(target);
  for (const range of target.ranges)
    eachCellIn(target.sheet, range, (cell, r, c) => spared.has(r) || visit(cell, r, c));
}

/** Every selected place; one without a cell as the format that it starts from. Of a huge range only the cells that exist. */
export function eachSelectedPlace(target: Target, visit: Visit): void {
  for (const range of rangesOf(target)) {
    if (areaOf(range) > MAX_CELLS) eachSelectedCell({ ...target, ranges: [range] }, visit);
    else
      for (const r of unfilteredRows(target, range))
        for (let c = range.column[0]; c <= range.column[1]; c++)
          visit(cellOrFormat(target.sheet, r, c), r, c);
  }
}

/** The rows ("r") or columns ("c") that are selected as a whole. Of the whole sheet all columns, and the rows with a format. */
export function wholeLines(target: Target, d: 'r' | 'c'): number[] {
  const { sheet } = target;
  return rangesOf(target).flatMap((range) => {
    if (!spansAll(sheet, range, d === 'r' ? 'c' : 'r')) return [];
    if (d === 'c') return linesIn(range.column);
    const rows = unfilteredRows(target, range);
    return spansAll(sheet, range, 'r') ? rows.filter((r) => sheet.formats?.r[r]) : rows;
  });
}
