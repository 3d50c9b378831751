// The formula bar: the name box, the active cell's text, and ✕ and ✓ while that is typed.
import { icon } from '../../../../kit/icons.ts';
import { html, nothing, render } from '../../../../kit/markup.ts';
import { toast } from '../../../base/page.ts';
import { t } from '../../../base/texts.ts';
import { cellName, MAX_COLUMNS, MAX_ROWS } from '../../formulas/addresses.ts';
import { westernDigits } from '../../formulas/typed-formula.ts';
import { cellAt } from '../../model/cells.ts';
import { editText } from '../../model/commands/typing.ts';
import { type Grid, goTo } from '../state.ts';
import { focusCells } from './actions.ts';
import { showText, typingField } from './editor.ts';
import { placeNamed } from './references.ts';
import { cancelTyping, finishTyping, startTyping } from './typing.ts';

function jumpTo(grid: Grid, text: string): boolean {
  const place = placeNamed(grid.book, text) ?? placeNamed(grid.book, westernDigits(text));
  if (!place) {
    toast(t('Type the address of a cell or a range, such as B5 or A1:D9.'), 'warn');
    return false;
  }
  const { sheet, range } = place;
  const needed = ([first, last]: [number, number], most: number) =>
    first === 0 && last === most - 1 ? 0 : last + 1;
  grid.book.offer(sheet, needed(range.row, MAX_ROWS), needed(range.column, MAX_COLUMNS));
  goTo(grid, sheet.index, range);
  return true;
}

function nameBox(grid: Grid): HTMLInputElement {
  const box = Object.assign(document.createElement('input'), {
    className: 'name-box',
    enterKeyHint: 'go',
    spellcheck: false,
  });
  box.setAttribute('aria-label', t('Go to cell'));
  box.addEventListener('focus', () => finishTyping(grid) && box.select());
  box.addEventListener('click', () => box.select());
  box.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' && event.key !== 'Escape') return;
    event.preventDefault();
    if (event.key === 'Escape' || jumpTo(grid, box.value.trim())) focusCells(grid);
  });
  return box;
}

export function connectFormulaBar(grid: Grid): void {
  const bar = Object.assign(document.createElement('div'), { className: 'formula' });
  const [name, field] = [nameBox(grid), typingField(grid, t('Formula'))];
  const keepFocus = (event: Event) => event.preventDefault();
  const buttons = () => html`
    <button class="key bare icon-only cancel" aria-label=${t('Cancel')} title=${t('Cancel')} @mousedown=${keepFocus} @click=${() => cancelTyping(grid)}>${icon('x')}</button>
    <button class="key bare icon-only enter" aria-label=${t('Enter')} title=${t('Enter')} @mousedown=${keepFocus} @click=${() => finishTyping(grid)}>${icon('check')}</button>`;

  function paint(): void {
    const { typing, selection, book } = grid;
    const { r, c } = typing ?? selection.active;
    bar.hidden = !grid.editable;
    if (bar.hidden) return;
    if (document.activeElement !== name) name.value = cellName(r, c);
    showText(field, typing?.text ?? editText(cellAt(book.active, r, c)), typing?.caret);
    const mistake = typing?.mistake
      ? html`<p class="mistake" role="alert" dir="auto">${typing.mistake}</p>`
      : nothing;
    render(html`${name}<i aria-hidden="true">fx</i>${field}${typing ? buttons() : nothing}${mistake}`, bar);
  }

  field.addEventListener('focus', () => startTyping(grid));
  name.addEventListener('blur', () => queueMicrotask(paint));
  for (const event of ['selected', 'changed', 'modeChanged', 'typed'] as const) grid.events.on(event, paint);
  grid.view.element.before(bar);
  paint();
}
