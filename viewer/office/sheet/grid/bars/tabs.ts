// The sheets' tabs below the cells, with the list of all sheets and a tab's menu.
import type { GridSheet } from '../../../../codoc/grid.ts';
import { icon } from '../../../../kit/icons.ts';
import { html, nothing, render, repeat } from '../../../../kit/markup.ts';
import { isolated } from '../../../../kit/texts.ts';
import { t } from '../../../base/texts.ts';
import {
  addSheet,
  colourSheet,
  hideSheet,
  moveSheet,
  removeSheet,
  renameSheet,
  showSheet as unhideSheet,
} from '../../model/commands/sheets.ts';
import { oedNormHex } from '../../model/style.ts';
import { perform } from '../input/actions.ts';
import { finishTyping } from '../input/typing.ts';
import { type Grid, showSheet } from '../state.ts';
import { element, keepFocus } from './backdrop.ts';
import { colourEntries, colourPatch } from './colours.ts';
import { confirmLoss, openDialog, textField } from './dialog.ts';
import { barIcon } from './icons.ts';
import { buttonBox, type Entry, LINE, openMenu } from './menu.ts';

/**
 * The active sheet keeps its tab even while it is hidden, so the bar has an open tab to mark and
 * to scroll to.
 */
const visibleSheets = ({ book }: Grid) =>
  book.sheets().filter((sheet) => sheet.hide !== 1 || sheet === book.active);

export function addAndShowSheet(grid: Grid): void {
  // The edits are applied before `showSheet` runs, because the new sheet's index, read from the
  // first edit, means nothing to the book until then.
  const edits = addSheet(grid);
  grid.book.apply(edits, 'person');
  showSheet(grid, edits[0].sheet);
}

function sheetList(grid: Grid): Entry[] {
  return grid.book.sheets().map((sheet) => ({
    label: sheet.name,
    picture: colourPatch(sheet.color),
    hint: sheet.hide === 1 ? t('Hidden: show it') : '',
    checked: sheet === grid.book.active,
    run() {
      // A visible sheet skips `perform` and is shown at once. A hidden one is shown only if
      // `perform` reports success with unhiding it.
      if (sheet.hide !== 1 || perform(grid, ({ book }) => unhideSheet({ book, sheet })))
        showSheet(grid, sheet.index);
    },
  }));
}

function tabMenu(grid: Grid, sheet: GridSheet): Entry[] {
  const { book } = grid;
  const tab = { book, sheet };
  const visible = visibleSheets(grid);
  const move = (label: string, by: number): Entry => {
    // Steps go by the visible tabs, so hidden sheets are jumped over. Past either end the lookup
    // gives `undefined`, which disables the entry.
    const neighbour = visible[visible.indexOf(sheet) + by];
    // The goal is the neighbour's place in the full list. With A, hidden B and C, moving C left
    // finds A and passes 0, not 1.
    const run = () => perform(grid, () => moveSheet(tab, book.sheets().indexOf(neighbour)));
    // 'stay' has the menu call `tabMenu` again after each move, so the neighbours are worked out
    // afresh for the next tap.
    return { label, disabled: !neighbour, run, after: 'stay' };
  };
  const rename = () =>
    openDialog(grid, {
      title: t('Rename the sheet'),
      body: () => textField(t('Name'), 'name', sheet.name),
      submit: (field) => book.apply(renameSheet(tab, field('name')), 'person'),
    });
  const remove = () =>
    confirmLoss(
      grid,
      t('Delete the sheet?'),
      t('“%s” and all that it holds will be deleted. Formulas that use it will show #REF!.', {
        s: isolated(sheet.name),
      }),
      t('Delete'),
      () => book.apply(removeSheet(tab), 'person'),
    );
  const colours = () =>
    colourEntries(t('No colour'), sheet.color, (colour) => perform(grid, () => colourSheet(tab, colour)));
  // Hide and Delete need at least two visible tabs, so that one remains.
  return [
    { label: t('Rename…'), run: rename },
    { label: t('Tab colour'), submenu: colours },
    move(t('Move left'), -1),
    move(t('Move right'), 1),
    LINE,
    { label: t('Hide'), disabled: visible.length < 2, run: () => perform(grid, () => hideSheet(tab)) },
    { label: t('Delete…'), disabled: visible.length < 2, run: remove },
  ];
}

/** A tap on the open tab opens its menu, as a right click on any does. */
function tabView(grid: Grid, sheet: GridSheet) {
  const isOpen = sheet === grid.book.active;
  const colour = oedNormHex(sheet.color);
  const onMenu = (event: Event) => {
    // This comes before the check of `editable`, so the browser's own context menu is kept away in
    // a grid that is only read, too. After it, typing must be finished before another sheet is
    // shown.
    event.preventDefault();
    if (!grid.editable || !finishTyping(grid)) return;
    showSheet(grid, sheet.index);
    openMenu(grid, buttonBox(event), () => tabMenu(grid, sheet));
  };
  // While a cell is being typed in, a tap on the open tab goes to `showSheet` and opens no menu.
  const onTap = (event: Event) => (isOpen && !grid.typing ? onMenu(event) : showSheet(grid, sheet.index));
  return html`<button role="tab" aria-selected=${isOpen} style=${colour ? `--tab:${colour}` : nothing}
    @click=${onTap} @contextmenu=${onMenu}><bdi>${sheet.name}</bdi>${isOpen && grid.editable ? icon('down', 14) : nothing}</button>`;
}

/** `end` stands at the bar's end. */
export function connectTabs(grid: Grid, end: HTMLElement): void {
  const bar = element('sheet-tabs');
  // If `finishTyping` does not succeed, no sheet is added.
  const onAdd = () => finishTyping(grid) && addAndShowSheet(grid);
  const onList = (event: Event) => openMenu(grid, buttonBox(event), () => sheetList(grid));

  function paint(): void {
    const keys = html`<button class="key bare icon-only" aria-label=${t('Add a sheet')} title=${t('Add a sheet')} @click=${onAdd}>${icon('plus')}</button>
      <button class="key bare icon-only" aria-label=${t('All sheets')} title=${t('All sheets')} @click=${onList}>${barIcon('menu')}</button>`;
    // Keyed by the sheet's index, a button stays with its sheet when tabs are added, moved or
    // hidden.
    const tabs = repeat(
      visibleSheets(grid),
      ({ index }) => index,
      (sheet) => tabView(grid, sheet),
    );
    render(html`${grid.editable ? keys : nothing}<div class="tabs" role="tablist">${tabs}</div>${end}`, bar);
    // The scrolling waits for the next frame, when the tabs just rendered can be laid out.
    requestAnimationFrame(() =>
      bar.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: 'nearest', inline: 'nearest' }),
    );
  }

  grid.events.on('sheetShown', paint);
  grid.events.on('modeChanged', paint);
  // Edits of other kinds leave the tabs as they are, so a change to cells alone does not paint the
  // bar again.
  grid.events.on('changed', ({ edits }) => {
    if (edits.some(({ kind }) => kind === 'tab' || kind === 'add' || kind === 'remove')) paint();
  });
  keepFocus(bar);
  grid.root.append(bar);
  // The first paint is made by hand, since the handlers above run only on later events.
  paint();
}
