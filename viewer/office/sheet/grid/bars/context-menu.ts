// The menu of a long press or a right click, on cells and on headers.
import { icon } from '../../../../kit/icons.ts';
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

const WORDS = {
  r: { line: 'row', before: 'above', after: 'below', size: 'Row height…' },
  c: { line: 'column', before: 'left', after: 'right', size: 'Column width…' },
};

const command = (grid: Grid, label: string, run: Parameters<typeof perform>[1]): Entry => ({
  label,
  run: () => perform(grid, run),
});

function lineEntries(grid: Grid, d: 'r' | 'c'): Entry[] {
  const { ranges } = grid.selection;
  const { line, size } = WORDS[d];
  const count = lineCount(targetOf(grid), d);
  const lines = count === 1 ? line : `${count} ${line}s`;
  const selected = ranges.length > 1 ? `${line}s` : lines;
  const insert = (side: 'before' | 'after') =>
    command(grid, `Insert ${lines} ${WORDS[d][side]}`, (target) => insertLines(target, d, side));
  return [
    insert('before'),
    insert('after'),
    command(grid, `Delete ${selected}`, (target) => deleteLines(target, d)),
    command(grid, `Hide ${selected}`, (target) => hideLines(target, d)),
    command(grid, `Show hidden ${line}s`, (target) => showLines(target, d)),
    { label: size, run: () => openSizeDialog(grid, d) },
  ];
}

function cellEntries(grid: Grid): Entry[] {
  return [
    grid.pointer === 'finger' && { label: 'Fill…', run: () => offerFill(grid) },
    { label: activeLink(grid) ? 'Edit the link…' : 'Link…', run: () => openLinkDialog(grid) },
    { label: activeCell(grid)?.ps ? 'Edit the comment…' : 'Comment…', run: () => openNoteDialog(grid) },
  ];
}

export function contextMenu(grid: Grid, hit: Hit): Entry[] {
  const copy = { label: 'Copy', picture: icon('copy'), run: () => copyCells(grid) };
  const find = { label: 'Find', picture: icon('search'), run: () => grid.events.emit('dialogAsked', 'find') };
  if (!grid.editable) return [copy, find];
  const cut = { label: 'Cut', picture: barIcon('scissors'), run: () => cutCells(grid) };
  const paste = { label: 'Paste', picture: barIcon('clipboard-paste'), run: () => pasteCells(grid) };
  const clear = { label: 'Clear', picture: icon('eraser'), run: () => perform(grid, clearContents) };
  const pasteOnly = (): Entry[] => [
    { label: 'Values', run: () => pasteCells(grid, 'values') },
    { label: 'Formats', disabled: !grid.copied, run: () => pasteCells(grid, 'formats') },
  ];
  const lines: Entry[] =
    'd' in hit
      ? lineEntries(grid, hit.d)
      : [
          { label: 'Rows', submenu: () => lineEntries(grid, 'r') },
          { label: 'Columns', submenu: () => lineEntries(grid, 'c') },
        ];
  return [
    { look: 'row', keys: [cut, copy, paste, clear] },
    LINE,
    ...lines,
    LINE,
    { label: 'Paste only', submenu: pasteOnly },
    command(grid, 'Clear formats', clearFormats),
    { label: 'Sort and filter', submenu: () => sortMenu(grid) },
    ...('r' in hit ? cellEntries(grid) : []),
  ];
}
