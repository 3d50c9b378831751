// Reading the cells of a sheet, and making a changed copy of one.
import type { GridCell, GridSheet, Range } from '../../../codoc/grid.ts';
import { keyOf, rangeOf } from './ranges.ts';

export type Value = string | number | boolean;
export type CellChange = { r: number; c: number; v: GridCell | null };

const isRecord = (cell: unknown): cell is GridCell => typeof cell === 'object' && cell !== null;

/** Of a sheet in a workbook, which keeps its cells in `data`. */
export const cellAt = (sheet: GridSheet, r: number, c: number): GridCell | undefined =>
  sheet.data?.[r]?.[c] ?? undefined;

/** A cell under a merge has the merge's value. */
export function valueCell(sheet: GridSheet, r: number, c: number): GridCell | undefined {
  const cell = cellAt(sheet, r, c);
  return cell?.mc ? cellAt(sheet, cell.mc.r, cell.mc.c) : cell;
}

/** Every cell of a sheet, whether it has `data` or `celldata`. */
export function eachCell(sheet: GridSheet, visit: (cell: GridCell, r: number, c: number) => void): void {
  if (!sheet.data?.length) {
    for (const entry of sheet.celldata ?? []) if (isRecord(entry?.v)) visit(entry.v, entry.r, entry.c);
    for (const [r, c] of sheet.blanks ?? []) visit({}, r, c);
    return;
  }
  sheet.data.forEach((row, r) => {
    row?.forEach((cell, c) => {
      if (isRecord(cell)) visit(cell, r, c);
    });
  });
}

/** The cells that exist in a range, row by row. */
export function eachCellIn(
  { data = [] }: GridSheet,
  { row, column }: Range,
  visit: (cell: GridCell, r: number, c: number) => void,
): void {
  for (let r = row[0]; r <= row[1] && r < data.length; r++) {
    const cells = data[r];
    if (!cells) continue;
    for (let c = column[0]; c <= column[1] && c < cells.length; c++) {
      const cell = cells[c];
      if (cell) visit(cell, r, c);
    }
  }
}

/** The sheet's cells by "r_c". */
export function oedLsCells(sheet: GridSheet): Record<string, GridCell> {
  const cells: Record<string, GridCell> = {};
  eachCell(sheet, (cell, r, c) => {
    cells[keyOf(r, c)] = cell;
  });
  return cells;
}

export const runsOf = (cell: GridCell | undefined) => (cell?.ct?.t === 'inlineStr' ? cell.ct.s : undefined);

/** The value, with rich text as plain text; nothing for an empty cell. */
export function cellValue(cell: GridCell | undefined): Value | undefined {
  const runs = runsOf(cell);
  const value = runs ? runs.map((run) => run.v ?? '').join('') : cell?.v;
  return value === '' || value === null ? undefined : value;
}

export const hasContent = (cell: GridCell | undefined): boolean => !!cell?.f || cellValue(cell) !== undefined;

/** The same formula, or without one the same value. */
export const sameContent = (a: GridCell | undefined, b: GridCell | undefined): boolean =>
  a?.f || b?.f ? a?.f === b?.f : cellValue(a) === cellValue(b);

export const formatOf = (cell: GridCell | undefined): string => cell?.ct?.fa || 'General';

/** Whether the cell lies under a merge, other than at its top left. */
export const isCovered = (cell: GridCell | undefined): boolean => !!cell?.mc && cell.mc.rs === undefined;

/** From A1 to the last row and column that hold something. */
export function usedRange(sheet: GridSheet): Range {
  let [lastRow, lastColumn] = [0, 0];
  eachCell(sheet, (cell, r, c) => {
    if (!hasContent(cell)) return;
    lastRow = Math.max(lastRow, r);
    lastColumn = Math.max(lastColumn, c);
  });
  return rangeOf(0, 0, lastRow, lastColumn);
}

/** A copy with other fields; an undefined one is taken away. Null when nothing is left. */
export function changed(cell: GridCell | null | undefined, fields: GridCell): GridCell | null {
  const all: Record<string, unknown> = { ...cell, ...fields };
  let copy: Record<string, unknown> | null = null;
  for (const key in all) if (all[key] !== undefined) (copy ??= {})[key] = all[key];
  return copy;
}
