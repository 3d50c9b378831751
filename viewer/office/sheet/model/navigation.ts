// Finding the way on a sheet: hidden lines, the next cell, the end of a run of cells, the block of data around a cell.
import type { GridSheet, Range } from '../../../codoc/grid.ts';
import { cellAt, hasContent } from './cells.ts';
import { extentAt } from './merges.ts';
import { AXIS } from './ranges.ts';
import type { Workbook } from './workbook.ts';

export interface Spot {
  r: number;
  c: number;
}

/** Hidden by hand or by the filter. */
export function isHidden(book: Workbook, sheet: GridSheet, d: 'r' | 'c', line: number): boolean {
  if (d === 'c') return sheet.config?.colhidden?.[line] !== undefined;
  return sheet.config?.rowhidden?.[line] !== undefined || !!book.filter(sheet.index)?.hidden.has(line);
}

/** A cell under a merge counts as its top left one. */
function isFilled(sheet: GridSheet, { r, c }: Spot): boolean {
  const cell = cellAt(sheet, r, c);
  return hasContent(cell?.mc ? cellAt(sheet, cell.mc.r, cell.mc.c) : cell);
}

/** The next cell that is shown, beyond a merge; null at the sheet's edge. */
export function nextCell(
  book: Workbook,
  sheet: GridSheet,
  from: Spot,
  d: 'r' | 'c',
  by: 1 | -1,
): Spot | null {
  let line = extentAt(sheet, from.r, from.c)[AXIS[d]][by > 0 ? 1 : 0] + by;
  while (isHidden(book, sheet, d, line)) line += by;
  if (line < 0 || line >= sheet[AXIS[d]]) return null;
  return d === 'r' ? { r: line, c: from.c } : { r: from.r, c: line };
}

/** Ctrl and an arrow: to the end of the filled cells, else to the next filled one, else to the sheet's edge. */
export function jump(book: Workbook, sheet: GridSheet, from: Spot, d: 'r' | 'c', by: 1 | -1): Spot {
  let at = from;
  let next = nextCell(book, sheet, at, d, by);
  const inRun = !!next && isFilled(sheet, at) && isFilled(sheet, next);
  for (; next; next = nextCell(book, sheet, at, d, by)) {
    if (isFilled(sheet, next) !== inRun) return inRun ? at : next;
    at = next;
  }
  return at;
}

/** The range grown until only empty cells lie around it. */
export function dataRegion(sheet: GridSheet, start: Range): Range {
  const region: Range = { row: [...start.row], column: [...start.column] };
  const touches = (d: 'r' | 'c', line: number) => {
    const [first, last] = d === 'r' ? region.column : region.row;
    for (let i = first - 1; i <= last + 1; i++)
      if (isFilled(sheet, d === 'r' ? { r: line, c: i } : { r: i, c: line })) return true;
    return false;
  };
  for (let grew = true; grew; ) {
    grew = false;
    for (const d of ['r', 'c'] as const) {
      const lines = region[AXIS[d]];
      for (; touches(d, lines[0] - 1); grew = true) lines[0]--;
      for (; touches(d, lines[1] + 1); grew = true) lines[1]++;
    }
  }
  return region;
}
