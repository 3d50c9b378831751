// What the statistics bar tells of a selection.
import type { GridSheet, Range } from '../../../codoc/grid.ts';
import { eachCellIn, formatOf, hasContent } from './cells.ts';
import { isHidden } from './navigation.ts';
import { holds } from './ranges.ts';
import type { Workbook } from './workbook.ts';

export interface Statistics {
  /** The cells that hold something. */
  count: number;
  /** Null when none of them is a number. `format` is that of the first. */
  numbers: { count: number; sum: number; average: number; min: number; max: number; format: string } | null;
}

/** Hidden cells do not count, and one that lies in several ranges counts once. */
export function statisticsOf({
  book,
  sheet,
  ranges,
}: {
  book: Workbook;
  sheet: GridSheet;
  ranges: readonly Range[];
}): Statistics {
  const numbers = { count: 0, sum: 0, min: Infinity, max: -Infinity, format: '' };
  let count = 0;
  ranges.forEach((range, i) => {
    const earlier = ranges.slice(0, i);
    eachCellIn(sheet, range, (cell, r, c) => {
      if (!hasContent(cell) || isHidden(book, sheet, 'r', r) || isHidden(book, sheet, 'c', c)) return;
      if (earlier.some((other) => holds(other, r, c))) return;
      count++;
      if (typeof cell.v !== 'number') return;
      numbers.count++;
      numbers.sum += cell.v;
      numbers.min = Math.min(numbers.min, cell.v);
      numbers.max = Math.max(numbers.max, cell.v);
      numbers.format ||= formatOf(cell);
    });
  });
  if (numbers.count === 0) return { count, numbers: null };
  const sum = Number(numbers.sum.toPrecision(15));
  return { count, numbers: { ...numbers, sum, average: sum / numbers.count } };
}
