// The formats of whole rows and columns: a new cell starts from them.
import type { GridCell, GridSheet, LineFormats, LineMove } from '../../../codoc/grid.ts';
import { shiftIdx } from '../../../codoc/model/lines.ts';
import { MAX_COLUMNS, MAX_ROWS } from '../formulas/addresses.ts';
import { cellAt } from './cells.ts';

export const NO_FORMATS: LineFormats = { r: {}, c: {} };

/** What a cell at this place starts from; nothing when its lines have no format. The row's goes before the column's. */
export function lineFormatAt(
  { formats }: Pick<GridSheet, 'formats'>,
  r: number,
  c: number,
): GridCell | undefined {
  const [row, column] = [formats?.r[r], formats?.c[c]];
  return row && column ? { ...column, ...row } : (row ?? column);
}

/** The cell, or for a place without one the format that it starts from. */
export const cellOrFormat = (sheet: GridSheet, r: number, c: number): GridCell | undefined =>
  cellAt(sheet, r, c) ?? lineFormatAt(sheet, r, c);

export function movedFormats(formats: LineFormats, { d, at, n }: Omit<LineMove, 'sheet'>): LineFormats {
  const moved: Record<number, GridCell> = {};
  for (const [line, format] of Object.entries(formats[d])) {
    const place = shiftIdx(Number(line), at, n);
    if (place !== null && place < (d === 'r' ? MAX_ROWS : MAX_COLUMNS)) moved[place] = format;
  }
  return { ...formats, [d]: moved };
}
