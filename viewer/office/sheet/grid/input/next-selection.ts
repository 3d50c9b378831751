// Where the keys take the selection. Each function answers the next selection and changes nothing.
import type { GridSheet, Range } from '../../../../codoc/grid.ts';
import { spansAll } from '../../model/commands/target.ts';
import { extentAt, withWholeMerges } from '../../model/merges.ts';
import { dataRegion, isHidden, nextCell, type Spot } from '../../model/navigation.ts';
import { AXIS, contains, holds, rangeOf, union } from '../../model/ranges.ts';
import type { Workbook } from '../../model/workbook.ts';
import type { Selection } from '../view/selection.ts';

export interface Way {
  d: 'r' | 'c';
  by: 1 | -1;
}

/** From a cell to another; null at the sheet's edge. */
export type Step = (from: Spot) => Spot | null;

export const only = ({ r, c }: Spot): Selection => ({ ranges: [rangeOf(r, c)], active: { r, c } });

export const wholeSheet = (sheet: GridSheet): Range => rangeOf(0, 0, sheet.row - 1, sheet.column - 1);

export const wholeLines = (sheet: GridSheet, d: 'r' | 'c', a: number, b: number): Range => ({
  ...wholeSheet(sheet),
  [AXIS[d]]: [Math.min(a, b), Math.max(a, b)],
});

export const withLast = ({ ranges, active }: Selection, last: Range): Selection => ({
  ranges: [...ranges.slice(0, -1), last],
  active,
});

/** Whether the selection is one cell, or one merge. */
export const isOneCell = (sheet: GridSheet, { ranges, active }: Selection): boolean =>
  ranges.length === 1 && contains(extentAt(sheet, active.r, active.c), ranges[0]);

/** Shift with an arrow: the edge that lies away from the active cell moves. */
export function stretched(sheet: GridSheet, selection: Selection, { d, by }: Way, step: Step): Selection {
  const range = selection.ranges.at(-1)!;
  const { active } = selection;
  const [lines, own] = [range[AXIS[d]], extentAt(sheet, active.r, active.c)[AXIS[d]]];
  const movesEnd = lines[1] > own[1] || (lines[0] >= own[0] && by > 0);
  const fixed = lines[movesEnd ? 0 : 1];
  const isWhole = spansAll(sheet, range, d === 'r' ? 'c' : 'r');
  // A step into a merge may leave the range as it was: then the edge goes on.
  for (let at: Spot | null = { ...active, [d]: lines[movesEnd ? 1 : 0] }; (at = step(at)); ) {
    const wanted = { ...range, [AXIS[d]]: [Math.min(fixed, at[d]), Math.max(fixed, at[d])] };
    const next = isWhole ? wanted : withWholeMerges(sheet, wanted);
    if (!contains(next, range) || !contains(range, next)) return withLast(selection, next);
  }
  return selection;
}

/** Enter and Tab inside a selected block: along a line, then on to the next, and round again. */
export function cycled(book: Workbook, selection: Selection, { d, by }: Way): Selection {
  const sheet = book.active;
  const { ranges, active } = selection;
  const other = d === 'r' ? 'c' : 'r';
  let index = ranges.findIndex((range) => holds(range, active.r, active.c));
  const at = { ...active };
  const start = (range: Range, axis: 'r' | 'c') => range[AXIS[axis]][by > 0 ? 0 : 1];
  const isOut = () => !holds(ranges[index], at.r, at.c);
  for (let rounds = 0; rounds <= ranges.length; ) {
    at[d] += by;
    if (isOut()) [at[d], at[other]] = [start(ranges[index], d), at[other] + by];
    if (isOut()) {
      index = (index + by + ranges.length) % ranges.length;
      [at.r, at.c] = [start(ranges[index], 'r'), start(ranges[index], 'c')];
      rounds++;
    }
    const { row, column } = extentAt(sheet, at.r, at.c);
    const isShown = !isHidden(book, sheet, 'r', at.r) && !isHidden(book, sheet, 'c', at.c);
    if (isShown && row[0] === at.r && column[0] === at.c) return { ranges, active: at };
  }
  return selection;
}

/** So many shown cells further, or as far as the sheet goes. */
export function farther(book: Workbook, from: Spot, { d, by }: Way, count: number): Spot | null {
  let at: Spot | null = null;
  for (let i = 0; i < count; i++) at = nextCell(book, book.active, at ?? from, d, by) ?? at;
  return at;
}

/** The first line from `line` on that is shown. */
export function firstShown(book: Workbook, d: 'r' | 'c', line: number): number {
  let shown = line;
  while (isHidden(book, book.active, d, shown)) shown++;
  return shown < book.active[AXIS[d]] ? shown : line;
}

/** Ctrl+A: the block of data around the active cell, and from there the whole sheet. */
export function widened(sheet: GridSheet, { ranges, active }: Selection): Selection {
  const region = dataRegion(sheet, extentAt(sheet, active.r, active.c));
  return { ranges: [contains(ranges[0], region) ? wholeSheet(sheet) : region], active };
}

/** The cells that dragging the fill handle to a cell reaches: along the direction in which it went farther. */
export function fillReach(source: Range, { r, c }: Spot): Range {
  const beyond = ([first, last]: [number, number], line: number) => Math.max(first - line, line - last, 0);
  const isDown = beyond(source.row, r) >= beyond(source.column, c);
  return union(source, isDown ? rangeOf(r, source.column[0]) : rangeOf(source.row[0], c));
}
