// Filtering a list by the values of its columns. These answer a filter for `book.setFilter`, not edits.
import type { GridCell, GridSheet, Range } from '../../../../codoc/grid.ts';
import { cellAt } from '../cells.ts';
import { shownText } from '../display-text.ts';
import { dataRegion } from '../navigation.ts';
import { heightOf } from '../ranges.ts';
import type { Filter } from '../workbook.ts';
import { belowTitles, compareCells, isOneCell, listUnder } from './sort.ts';
import { linesIn, onlyRange, Refusal, type Target, usedPart } from './target.ts';

/** With the rows that follow it without a gap, such as those typed since. */
const withRowsBelow = (sheet: GridSheet, range: Range): Range => ({
  ...range,
  row: listUnder(sheet, range).row,
});

/** A filter that hides nothing yet: on the selection, on the list around one cell, or on the list under one row. */
export function newFilter(target: Target): Filter {
  const { sheet } = target;
  const selected = onlyRange(target);
  let range = usedPart(sheet, selected);
  if (isOneCell(sheet, selected)) range = belowTitles(sheet, dataRegion(sheet, selected));
  else if (heightOf(range) === 1) range = withRowsBelow(sheet, range);
  if (heightOf(range) < 2) throw new Refusal('Select a list with a header row to filter.');
  return { range, choices: new Map(), hidden: new Set() };
}

/** A cell under a merge has the merge's value. */
function valueCell(sheet: GridSheet, r: number, c: number): GridCell | undefined {
  const cell = cellAt(sheet, r, c);
  return cell?.mc ? cellAt(sheet, cell.mc.r, cell.mc.c) : cell;
}

const bodyOf = ({ row }: Range) => linesIn([row[0] + 1, row[1]]);

const passes = (sheet: GridSheet, r: number, choices: [number, ReadonlySet<string>][]) =>
  choices.every(([c, texts]) => texts.has(shownText(valueCell(sheet, r, c))));

export interface FilterValue {
  /** As shown; empty for the empty cells. */
  text: string;
  count: number;
  chosen: boolean;
}

/** The values to choose from, sorted: those of the rows that the other columns let through. */
export function filterValues(sheet: GridSheet, filter: Filter, column: number): FilterValue[] {
  const others = [...filter.choices].filter(([c]) => c !== column);
  const found = new Map<string, { cell: GridCell | undefined; count: number }>();
  for (const r of bodyOf(withRowsBelow(sheet, filter.range))) {
    if (!passes(sheet, r, others)) continue;
    const cell = valueCell(sheet, r, column);
    const text = shownText(cell);
    found.set(text, { cell, count: (found.get(text)?.count ?? 0) + 1 });
  }
  return [...found]
    .sort(([, a], [, b]) => compareCells(a.cell, b.cell))
    .map(([text, { count }]) => ({ text, count, chosen: filter.choices.get(column)?.has(text) ?? true }));
}

/** The filter letting only `texts` through in a column; with null, everything. */
export function withChoice(
  sheet: GridSheet,
  filter: Filter,
  column: number,
  texts: Iterable<string> | null,
): Filter {
  const choices = new Map(filter.choices);
  if (texts) choices.set(column, new Set(texts));
  else choices.delete(column);
  const range = withRowsBelow(sheet, filter.range);
  const all = [...choices];
  return { range, choices, hidden: new Set(bodyOf(range).filter((r) => !passes(sheet, r, all))) };
}
