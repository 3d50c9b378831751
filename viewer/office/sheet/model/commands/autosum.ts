// AutoSum: a total of the numbers above or beside a cell, or under selected numbers.
import type { GridCell, GridSheet, Range } from '../../../../codoc/grid.ts';
import { rangeName } from '../../formulas/addresses.ts';
import { cellAt, eachCellIn, hasContent, isCovered } from '../cells.ts';
import type { BookEdit } from '../edits.ts';
import { rowsHiddenByFile } from '../filters.ts';
import { cellOrFormat } from '../line-formats.ts';
import type { Spot } from '../navigation.ts';
import { AXIS, heightOf, rangeOf } from '../ranges.ts';
import { Draft } from './draft.ts';
import { isOneCell } from './sort.ts';
import { linesIn, needRoom, onlyRange, Refusal, sparedRows, type Target, usedPart } from './target.ts';
import { withFormula } from './typing.ts';

/** With their numbers in SUBTOTAL. */
const TOTALS = { SUM: 9, AVERAGE: 1, COUNT: 2, MAX: 4, MIN: 5 };
export type Total = keyof typeof TOTALS;

const isNumber = (cell: GridCell | undefined) => typeof cell?.v === 'number';
const isSum = (cell: GridCell | undefined) => /^=(?:SUM|SUBTOTAL)\(/i.test(cell?.f ?? '');

/** The numbers that lead up to a cell, with the gap before it, back to a text, a gap or an earlier total. */
function runBefore(sheet: GridSheet, spot: Spot, d: 'r' | 'c'): Range | null {
  const at = (line: number) => (d === 'r' ? cellAt(sheet, line, spot.c) : cellAt(sheet, spot.r, line));
  let first = spot[d] - 1;
  while (first >= 0 && !hasContent(at(first))) first--;
  if (!isNumber(at(first))) return null;
  const ofSums = isSum(at(first));
  while (isNumber(at(first - 1)) && isSum(at(first - 1)) === ofSums) first--;
  return { ...rangeOf(spot.r, spot.c), [AXIS[d]]: [first, spot[d] - 1] };
}

/**
 * Of the rows that a filter of the file lets through. One made in the grid is not saved: the file would show another total
 * than the grid.
 */
function totalOf(sheet: GridSheet, range: Range, name: Total): string {
  const isFiltered = rowsHiddenByFile(sheet).some((r) => r >= range.row[0] && r <= range.row[1]);
  return isFiltered ? `=SUBTOTAL(${TOTALS[name]},${rangeName(range)})` : `=${name}(${rangeName(range)})`;
}

/** The formula to offer for a cell; null when no numbers lead up to it. */
export function totalFormula(sheet: GridSheet, spot: Spot, name: Total = 'SUM'): string | null {
  const onlyBeside =
    isNumber(cellAt(sheet, spot.r, spot.c - 1)) && !isNumber(cellAt(sheet, spot.r - 1, spot.c));
  const range = (onlyBeside ? null : runBefore(sheet, spot, 'r')) ?? runBefore(sheet, spot, 'c');
  return range && totalOf(sheet, range, name);
}

function someCell(sheet: GridSheet, range: Range, test: (cell: GridCell) => boolean): boolean {
  let found = false;
  eachCellIn(sheet, range, (cell) => (found ||= test(cell)));
  return found;
}

/** Each column's total goes into the selection's last shown row when that is empty, else below it; one row's to its right. */
function totalsOf(target: Target, range: Range, name: Total): [Spot, string | null][] {
  const { sheet } = target;
  const d = heightOf(range) > 1 ? 'r' : 'c';
  const spared = d === 'r' ? sparedRows(target) : new Set<number>();
  const [first, last] = range[AXIS[d]];
  let line = last;
  while (line > first && spared.has(line)) line--;
  if (someCell(sheet, { ...range, [AXIS[d]]: [line, line] }, hasContent))
    do line++;
    while (spared.has(line));
  return linesIn(d === 'r' ? range.column : range.row).map((other) => {
    const spot = d === 'r' ? { r: line, c: other } : { r: other, c: line };
    const numbers = { ...rangeOf(spot.r, spot.c), [AXIS[d]]: [first, line - 1] };
    return [spot, someCell(sheet, numbers, isNumber) ? totalOf(sheet, numbers, name) : null];
  });
}

/** Nothing that a cell holds is overwritten. */
export function autoSum(target: Target, name: Total = 'SUM'): BookEdit[] {
  const { sheet } = target;
  const range = usedPart(sheet, onlyRange(target));
  const forEmptyCells = () =>
    (isOneCell(sheet, range) ? [range.column[0]] : linesIn(range.column)).map((c): [Spot, string | null] => {
      const spot = { r: range.row[0], c };
      return [spot, totalFormula(sheet, spot, name)];
    });
  const hasNumbers = !isOneCell(sheet, range) && someCell(sheet, range, isNumber);
  const totals = (hasNumbers ? totalsOf(target, range, name) : forEmptyCells()).filter(
    ([, formula]) => formula,
  );
  if (totals.length === 0) throw new Refusal('There are no numbers here to add up.');
  const draft = new Draft(target);
  for (const [{ r, c }, formula] of totals) {
    const cell = cellOrFormat(sheet, r, c);
    needRoom(rangeOf(r, c));
    if (hasContent(cell) || isCovered(cell)) throw new Refusal('The cell for the total is not empty.');
    draft.set(r, c, withFormula(sheet, cell, formula!));
  }
  return draft.edits();
}
