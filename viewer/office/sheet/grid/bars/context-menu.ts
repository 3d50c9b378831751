// The menu of a long press or a right click, on cells and on headers.
import { icon } from '../../../../kit/icons.ts';
import { t } from '../../../base/texts.ts';
import { clearContents, clearFormats } from '../../model/commands/clearing.ts';
import { deleteLines, hideLines, insertLines, lineCount, showLines } from '../../model/commands/lines.ts';
import { offerFill, perform, targetOf } from '../input/actions.ts';
import { copyCells, cutCells, pasteCells } from '../input/clipboard.ts';
import type { Grid } from '../state.ts';
import type { Hit } from '../view/hits.ts';
import { activeCell, activeLink, openLinkDialog, openNoteDialog, openSizeDialog } from './cell-dialogs.ts';
import { sortMenu } from './data-menus.ts';
import { barIcon } from './icons.ts';
import { type Entry, LINE } from './menu.ts';

/** For one line, for a number of them, and for several blocks. */
const TEXTS = {
  r: {
    before: ['Insert row above', 'Insert %n rows above'],
    after: ['Insert row below', 'Insert %n rows below'],
    remove: ['Delete row', 'Delete %n rows', 'Delete rows'],
    hide: ['Hide row', 'Hide %n rows', 'Hide rows'],
    show: 'Show hidden rows',
    size: 'Row height…',
  },
  c: {
    before: ['Insert column left', 'Insert %n columns left'],
    after: ['Insert column right', 'Insert %n columns right'],
    remove: ['Delete column', 'Delete %n columns', 'Delete columns'],
    hide: ['Hide column', 'Hide %n columns', 'Hide columns'],
    show: 'Show hidden columns',
    size: 'Column width…',
  },
};

/**
 * The command gets its target from `perform` at the tap, not when the menu is built.
 */
const command = (grid: Grid, label: string, run: Parameters<typeof perform>[1]): Entry => ({
  label,
  run: () => perform(grid, run),
});

/**
 * Serves both kinds of menu: directly on a header, and in the submenus "Rows" and "Columns" on
 * cells.
 */
function lineEntries(grid: Grid, d: 'r' | 'c'): Entry[] {
  const texts = TEXTS[d];
  const n = lineCount(targetOf(grid), d);
  const isSplit = grid.selection.ranges.length > 1;
  // Three rows in one block give "Delete 3 rows", but two separate blocks give "Delete rows". The
  // texts for inserting have no third form, so there the count is shown for several blocks as
  // well.
  const counted = ([one, many, blocks]: string[]) =>
    t(isSplit && blocks ? blocks : n === 1 ? one : many, { n });
  return [
    command(grid, counted(texts.before), (target) => insertLines(target, d, 'before')),
    command(grid, counted(texts.after), (target) => insertLines(target, d, 'after')),
    command(grid, counted(texts.remove), (target) => deleteLines(target, d)),
    command(grid, counted(texts.hide), (target) => hideLines(target, d)),
    command(grid, t(texts.show), (target) => showLines(target, d)),
    { label: t(texts.size), run: () => openSizeDialog(grid, d) },
  ];
}

/**
 * Filling is offered here for a finger only; with another pointer `false` stands in its place. The
 * labels tell whether the cell already has a link or a comment, and the same dialog opens in both
 * cases.
 */
function cellEntries(grid: Grid): Entry[] {
  return [
    grid.pointer === 'finger' && { label: t('Fill…'), run: () => offerFill(grid) },
    { label: activeLink(grid) ? t('Edit the link…') : t('Link…'), run: () => openLinkDialog(grid) },
    { label: activeCell(grid)?.ps ? t('Edit the comment…') : t('Comment…'), run: () => openNoteDialog(grid) },
  ];
}

/**
 * A hit with `d` is on a header and one with `r` is on a cell. This decides where the line entries
 * stand and whether the cell entries are added at the end.
 */
export function contextMenu(grid: Grid, hit: Hit): Entry[] {
  const copy = { label: t('Copy'), picture: icon('copy'), run: () => copyCells(grid) };
  const find = {
    label: t('Find'),
    picture: icon('search'),
    // Only asks for the find bar by an event; opening it is left to whoever listens.
    run: () => grid.events.emit('dialogAsked', 'find'),
  };
  // Where nothing may be edited, the menu ends here with the two entries that change no cell.
  if (!grid.editable) return [copy, find];
  const cut = { label: t('Cut'), picture: barIcon('scissors'), run: () => cutCells(grid) };
  const paste = { label: t('Paste'), picture: barIcon('clipboard-paste'), run: () => pasteCells(grid) };
  const clear = { label: t('Clear'), picture: icon('eraser'), run: () => perform(grid, clearContents) };
  // Called when the submenu opens, so `grid.copied` is read at that time. Formats can be pasted
  // only when it is set, while values are offered without it.
  const pasteOnly = (): Entry[] => [
    { label: t('Values'), run: () => pasteCells(grid, 'values') },
    { label: t('Formats'), disabled: !grid.copied, run: () => pasteCells(grid, 'formats') },
  ];
  // On a header the direction is known and its entries stand in the menu itself. On a cell it
  // could be either, so both are offered one level down.
  const lines: Entry[] =
    'd' in hit
      ? lineEntries(grid, hit.d)
      : [
          { label: t('Rows'), submenu: () => lineEntries(grid, 'r') },
          { label: t('Columns'), submenu: () => lineEntries(grid, 'c') },
        ];
  return [
    { look: 'row', keys: [cut, copy, paste, clear] },
    LINE,
    ...lines,
    LINE,
    { label: t('Paste only'), submenu: pasteOnly },
    command(grid, t('Clear formats'), clearFormats),
    { label: t('Sort and filter'), submenu: () => sortMenu(grid) },
    ...('r' in hit ? cellEntries(grid) : []),
  ];
}
