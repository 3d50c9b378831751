// The menus for totals, for sorting and filtering, and for frozen panes.
import { ltr } from '../../../../kit/texts.ts';
import { t } from '../../../base/texts.ts';
import { cellName, columnName } from '../../formulas/addresses.ts';
import { autoSum, type Total, totalFormula } from '../../model/commands/autosum.ts';
import { freeze } from '../../model/commands/lines.ts';
import { isOneCell } from '../../model/commands/sort.ts';
import { isOfFile } from '../../model/filters.ts';
import { frozenCounts } from '../../model/moves.ts';
import { holds } from '../../model/ranges.ts';
import { attempt, mayChange, perform, targetOf } from '../input/actions.ts';
import { startTyping } from '../input/typing.ts';
import { type Grid, lastRange } from '../state.ts';
import { clearFilter, isClearable, nearestFilter, startFilter } from './filter.ts';
import { type Entry, LINE } from './menu.ts';
import { sortAfterAsking } from './sort.ts';

/**
 * Builds the entries for totals, for sorting and filtering, and for frozen panes from the active
 * cell and its sheet. What is offered, ticked off as done or greyed out is worked out when the
 * menu is built; the work itself runs at the tap. Totals and freezing change the sheet through
 * `perform`, while sorting asks `mayChange` before it starts. Choosing filter values is only asked
 * for by an event.
 */
const TOTALS: [Total, label: string][] = [
  ['SUM', 'Sum'],
  ['AVERAGE', 'Average'],
  ['COUNT', 'Count numbers'],
  ['MAX', 'Largest'],
  ['MIN', 'Smallest'],
];

/** In one cell the formula is only offered, since its range is a guess. */
function total(grid: Grid, name: Total): void {
  const sheet = grid.book.active;
  // When no range can be guessed, typing starts with an open `=SUM(`, for the person to fill in.
  // With more than one cell selected, `autoSum` writes the totals at once.
  if (isOneCell(sheet, lastRange(grid)))
    startTyping(grid, totalFormula(sheet, grid.selection.active, name) ?? `=${name}(`);
  else perform(grid, (target) => autoSum(target, name));
}

export const totalMenu = (grid: Grid): Entry[] =>
  TOTALS.map(([name, label]) => ({ label: t(label), hint: name, run: () => total(grid, name) }));

export function sortMenu(grid: Grid): Entry[] {
  const { book, selection } = grid;
  // Returns the function to run. `mayChange` stands first, so where changes are not allowed no
  // question about the sort is asked.
  const sort = (descending: boolean) => () =>
    mayChange(grid) && attempt(() => sortAfterAsking(grid, targetOf, descending, selection.active.c));
  const filter = nearestFilter(grid);
  // `nearestFilter` falls back to the sheet's first filter, which may lie away from the active
  // cell. "Filter" is then offered as well, but only while the sheet has no filter of its own in
  // the book.
  const isOther = filter && isOfFile(filter) && !holds(filter.range, selection.active.r, selection.active.c);
  const hint = t('by column %c', { c: ltr(columnName(selection.active.c)) });
  return [
    { label: t('Sort A → Z'), hint, run: sort(false) },
    { label: t('Sort Z → A'), hint, run: sort(true) },
    LINE,
    (!filter || (!!isOther && !book.filter(book.active.index))) && {
      label: t('Filter'),
      run: () => attempt(() => startFilter(targetOf(grid))),
    },
    !!filter && { label: t('Choose values…'), run: () => grid.events.emit('dialogAsked', 'filter') },
    !!filter && {
      label: isClearable(grid) ? t('Clear filter') : t('Remove filter buttons'),
      run: () => clearFilter(grid),
    },
  ];
}

export function freezeMenu(grid: Grid): Entry[] {
  // Both count from 0, so they are also the number of lines before the active cell. In C5 they are
  // 4 and 2: freezing above row 5 holds four rows, and left of column C two columns.
  const { r, c } = grid.selection.active;
  const now = frozenCounts(grid.book.active.frozen);
  // An entry that would leave the counts as they are is disabled, so "Unfreeze" is disabled when
  // nothing is frozen.
  const item = (label: string, rows: number, columns: number): Entry => ({
    label,
    disabled: rows === now.r && columns === now.c,
    run: () => perform(grid, (target) => freeze(target, rows, columns)),
  });
  // Entries for one direction keep the count of the other. With `r` or `c` at 1 the entry would
  // repeat "first row" or "first column", hence the test for more than 1.
  return [
    item(t('Freeze the first row'), 1, now.c),
    item(t('Freeze the first column'), now.r, 1),
    r > 1 && item(t('Freeze above row %n', { n: r + 1 }), r, now.c),
    c > 1 && item(t('Freeze left of column %c', { c: ltr(columnName(c)) }), now.r, c),
    r > 0 && c > 0 && item(t('Freeze above and left of %c', { c: ltr(cellName(r, c)) }), r, c),
    LINE,
    item(t('Unfreeze'), 0, 0),
  ];
}
