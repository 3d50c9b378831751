/*
 * Lays out a ruled table and returns the box of each body row. The height of the given frame is
 * ignored: rows run on downwards, so a caller has to split them beforehand, for which `rowsOn`
 * uses the same row and heading heights.
 */
import { LINE, type Pen, type Rect } from './pen.ts';

export interface Column {
  title: string;
  w: number;
  align?: 'start' | 'middle' | 'end';
  bold?: boolean;
}

const ROW = 5.6;
const HEAD = 7;

/** How many rows a page of this height takes. */
export const rowsOn = (height: number) => Math.floor((height - HEAD) / ROW);

/** Draws a table with its heading; columns share the width by their `w`. Gives each row's box. */
export function drawTable(
  pen: Pen,
  [x, y, w]: Rect,
  columns: readonly Column[],
  rows: readonly string[][],
): Rect[] {
  // Weights 1, 2 and 3 in a width of 180 give a unit of 30 and columns starting at 0, 30 and 90.
  const unit = w / columns.reduce((sum, c) => sum + c.w, 0);
  const starts: number[] = [];
  let at = x;
  for (const column of columns) {
    starts.push(at);
    at += column.w * unit;
  }
  const line = (height: number, width: number) =>
    pen.line(
      [
        [x, height],
        [x + w, height],
      ],
      { width },
    );
  const cell = (column: number, base: number, text: string, size: number, bold: boolean) => {
    const { align = 'start', w: share } = columns[column]!;
    const place = { start: 1.2, middle: (share * unit) / 2, end: share * unit - 1.2 }[align];
    pen.text(starts[column]! + place, base, text, { size, bold, align });
  };
  pen.rect(x, y, w, HEAD, { width: 0, fill: '#e8ece9' });
  columns.forEach((column, i) => {
    cell(i, y + HEAD - 2.4, column.title, 2.6, true);
  });
  line(y, LINE.normal);
  line(y + HEAD, LINE.normal);
  return rows.map((row, r) => {
    const top = y + HEAD + r * ROW;
    row.forEach((text, i) => {
      // Empty cells print nothing but keep their column. A row must not have more cells than there
      // are columns.
      if (text) cell(i, top + ROW - 1.9, text, 2.6, columns[i]!.bold ?? false);
    });
    line(top + ROW, LINE.hair);
    return [x, top, w, ROW];
  });
}
