// All marks with their pages, words and authors, and the question before they are all removed.
import { html, nothing, repeat } from '../../kit/markup.ts';
import { ask } from '../../kit/question.ts';
import { isRtlText, withLtrPieces } from '../../marks/direction.ts';
import type { TeamMark } from '../../marks/record.ts';
import { sheet } from '../base/sheet.ts';
import { ic, t } from '../base/texts.ts';
import { S } from '../state.ts';
import { changed, drop, removeMark, snapUndo } from './changes.ts';
import { markTitle, numberChip, openMarkSheet, placeholderOf } from './mark-sheet.ts';
import { countText, markedPages, numbers, sortedMarks } from './marks.ts';
import { goToMark } from './scroll-to-mark.ts';
import { canEditMark } from './state.ts';

const marksOnPages = () => countText(S.marks.length, markedPages().length);

function row(mark: TeamMark, number: number) {
  const off = S.busy || !canEditMark(mark);
  const show = () => {
    sheet.close();
    return goToMark(mark.id);
  };
  return html`<li class=${mark.id === S.sel ? 'now' : ''}>
    ${numberChip(mark, number)}
    <button class="what" aria-label=${t('Go to the page')} @click=${show}>
      <b>${markTitle(mark)}</b>
      ${mark.text.trim() ? html`<span class="two-lines" dir=${isRtlText(mark.text) ? 'rtl' : 'ltr'}>${withLtrPieces(mark.text)}</span>` : html`<i class="sub">${placeholderOf(mark)}</i>`}
      ${mark.author ? html`<small class="sub" dir="auto">${mark.author}</small>` : nothing}
    </button>
    <button class="key bare icon-only" aria-label=${t('Edit')} ?disabled=${off}
      @click=${() => show().then(() => openMarkSheet(mark.id, false))}>${ic('pen', 20)}</button>
    <button class="key bare icon-only" aria-label=${t('Remove')} ?disabled=${off}
      @click=${() => removeMark(mark.id)}>${ic('trash', 20)}</button>
  </li>`;
}

const empty = () => html`<div class="state">${ic('pen', 34)}<b>${t('No marks yet.')}</b>
  <span>${t('Tap Markup, pick a tool, then tap or drag on the drawing.')}</span></div>`;

/** Opens the list of marks. It follows every change while it is open. */
export function openList(): void {
  sheet.open({
    kind: 'list',
    tall: true,
    view() {
      const marks = sortedMarks();
      const number = numbers();
      return {
        title: t('Marks'),
        sub: marks.length > 0 ? marksOnPages() : undefined,
        body:
          marks.length > 0
            ? html`<ul class="rows marks-list">${repeat(
                marks,
                (mark) => mark.id,
                (mark) => row(mark, number.get(mark.id)!),
              )}</ul>`
            : empty(),
        foot: html`${marks.length > 0 ? html`<button class="key bare stop-word" ?disabled=${S.busy} @click=${openClear}>${ic('trash', 20)}<span class="word">${t('Clear marks')}</span></button>` : nothing}
          <button class="key" data-x @click=${() => sheet.close()}>${t('Close')}</button>`,
      };
    },
  });
}

/** Asks before it removes every mark that this user may change; one step of undo. */
export async function openClear(): Promise<void> {
  if (S.marks.length === 0 || S.busy) return;
  const sure = await ask(sheet, {
    title: t('Remove all marks from the PDF?'),
    text: marksOnPages(),
    yes: t('Remove marks'),
    no: t('Cancel'),
    icon: 'trash',
    stop: true,
  });
  if (!sure || S.marks.length === 0 || S.busy) return;
  snapUndo();
  drop(canEditMark);
  changed(true);
}
