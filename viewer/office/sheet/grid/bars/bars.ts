// Connects the grid's bars, menus and dialogs.
import { clamp } from '../../../../kit/geometry.ts';
import { letRepeat } from '../../../../kit/second-taps.ts';
import { filtersOf } from '../../model/filters.ts';
import { attempt, mayChange, targetOf } from '../input/actions.ts';
import type { Grid } from '../state.ts';
import { filterAt } from '../view/cell-marks.ts';
import { openLinkDialog, openNoteDialog } from './cell-dialogs.ts';
import { contextMenu } from './context-menu.ts';
import { nearestFilter, openFilterDialog, startFilter } from './filter.ts';
import { FindBar } from './find.ts';
import { connectFooter } from './footer.ts';
import { openMenu } from './menu.ts';
import { createStatistics } from './statistics.ts';
import { connectTabs } from './tabs.ts';
import { connectToolBar } from './tool-bar.ts';
import './bars.css';

/** Keys that do the same once more, such as Undo. */
letRepeat('data-repeats');

function filterActiveColumn(grid: Grid): void {
  if (!nearestFilter(grid)) attempt(() => startFilter(targetOf(grid)));
  const filter = nearestFilter(grid);
  if (filter) openFilterDialog(grid, filter, clamp(grid.selection.active.c, ...filter.range.column));
}

export function connectBars(grid: Grid): void {
  const { events } = grid;
  const find = new FindBar(grid);
  connectToolBar(grid);
  connectTabs(grid, createStatistics(grid));
  connectFooter(grid);

  events.on('menuAsked', ({ x, y }, hit) =>
    openMenu(grid, { left: x, top: y, width: 0, height: 0 }, () => contextMenu(grid, hit)),
  );
  events.on('filterAsked', (r, c) => {
    const filter = filterAt({ filters: filtersOf(grid.book, grid.book.active) }, r, c);
    if (filter) openFilterDialog(grid, filter, c);
  });
  events.on('dialogAsked', (what) => {
    if (what === 'find' || what === 'replace') find.open(what === 'replace');
    else if (what === 'filter') filterActiveColumn(grid);
    else if (mayChange(grid)) (what === 'link' ? openLinkDialog : openNoteDialog)(grid);
  });
  // Menus and dialogs lie outside the grid's own element.
  grid.life.signal.addEventListener('abort', () => {
    for (const popup of [...grid.popups]) popup.close();
  });
}
