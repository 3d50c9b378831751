// Sorting by the menus and the sheet tools, with a question when only part of a list's columns is selected.
import { html } from '../../../../kit/markup.ts';
import { t } from '../../../base/texts.ts';
import { sortRows, wholeRows } from '../../model/commands/sort.ts';
import type { Target } from '../../model/commands/target.ts';
import type { Grid } from '../state.ts';
import { openDialog } from './dialog.ts';

/** `target` is asked again when the person has answered. Throws a `Refusal`. */
export function sortAfterAsking(
  grid: Grid,
  target: (grid: Grid) => Target,
  descending: boolean,
  column: number,
): void {
  const sort = (whole: boolean) => {
    const selected = target(grid);
    const rows = (whole && wholeRows(selected)) || selected;
    grid.book.apply(sortRows(rows, { descending, column }), 'person');
  };
  if (!wholeRows(target(grid))) sort(false);
  else
    openDialog(grid, {
      title: t('Sort whole rows?'),
      body: () =>
        html`<p>${t('There are more cells beside the selection. Sorted alone, it would be torn from them.')}</p>`,
      yes: t('Sort whole rows'),
      submit: () => sort(true),
      other: { label: t('Only the selection'), run: () => sort(false) },
    });
}
