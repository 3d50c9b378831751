// The current item's notes with the form for a new one: the Notes tab of a phone, a sheet in the other layouts.
import { live } from 'lit-html/directives/live.js';
import { html, nothing, render, repeat } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { NOT_A_TECHNICIAN, spin, tip } from '../base/controls.ts';
import { el } from '../base/elements.ts';
import { tagOf } from '../base/names.ts';
import { sheet } from '../base/sheet.ts';
import { t } from '../base/texts.ts';
import { loadDet } from '../list/details.ts';
import { cur } from '../list/rows.ts';
import type { InstallRow } from '../record.ts';
import { C, F } from '../state.ts';
import { noteClick, noteHtml } from './cards.ts';
import { draftOf, editDraft, MOST_LETTERS } from './writing.ts';

const mayWrite = () => C.tech || C.view;
const titleOf = (row: InstallRow | null) => (row ? t('Notes — %t', { t: ltr(tagOf(row)) }) : t('Notes'));

function appButtons() {
  if (!C.wsn) return nothing;
  const why = mayWrite() ? '' : 'Only workshop technicians can add notes.';
  return html`<div class="wrap">
    <button class="key slim" data-nwsn
      ${tip('Add pictures (camera) or PDFs to this item’s notes, edit or resolve them', why)}>
      📎 <span>${t('Pictures / PDF…')}</span></button>
    <button class="key slim" data-ngen
      ${tip('Write a general note for this panel (not one item) — with pictures or PDFs')}>
      ＋ <span>${t('General note…')}</span></button>
  </div>`;
}

function list(k: string) {
  const notes = F.det.get(k)?.notes;
  if (notes?.length) return repeat(notes, ({ id }, index) => id || index, noteHtml);
  if (notes) return html`<p class="sub">${t('No note yet.')}</p>`;
  if (F.detRead.get(k) !== 'failed') return html`<p class="sub">${spin(t('Loading…'))}</p>`;
  const again = () => {
    F.detRead.delete(k);
    refreshNotes();
  };
  return html`<p class="sub wrap">${t('Could not load.')}
    <button class="key slim" ${tip('Try again')} @click=${again}>↻ <span>${t('Try again')}</span></button></p>`;
}

function form(k: string) {
  const { text, issue, sending } = draftOf(k);
  const why = mayWrite() ? '' : NOT_A_TECHNICIAN;
  const field = (event: Event) => event.target as HTMLInputElement;
  return html`<div class="note-form">
    <label class="field"><textarea rows="2" dir="auto" maxlength=${MOST_LETTERS} aria-label=${t('Add a note')}
      placeholder=${t('Add a note')} .value=${live(text)}
      @input=${(event: Event) => editDraft(k, { text: field(event).value })}></textarea></label>
    <label class="tick" title=${t("Tick it when something is wrong: it shows on the managers' dashboard as an issue.")}>
      <input type="checkbox" .checked=${live(issue)}
        @change=${(event: Event) => editDraft(k, { issue: field(event).checked })}>
      <span>⚠ ${t('This is a problem')}</span></label>
    <button class="key main" data-nadd ?disabled=${!!why || !!sending}
      ${tip('Save the note on this item (the managers see the problems on their dashboard)', why)}>
      ${sending ? html`<i class="ring"></i>` : '＋'} <span>${t('Add')}</span></button>
  </div>`;
}

const body = ({ k }: InstallRow) => html`${appButtons()}<div class="note-list">${list(k)}</div>${form(k)}`;

function onSheetClick({ target }: Event) {
  const button = (target as Element).closest('button');
  if (button && !button.disabled) noteClick(button);
}

export function openNotesSheet(): void {
  if (!cur()) return;
  sheet.open({
    kind: 'notes',
    view() {
      const row = cur();
      return {
        title: titleOf(row),
        closeTip: t('Close the notes'),
        body: row ? html`<div class="notes" @click=${onSheetClick}>${body(row)}</div>` : nothing,
      };
    },
  });
  refreshNotes();
}

/** Repaints the notes where they are in sight, and reads them when they have not been read. */
export function refreshNotes(): void {
  const row = cur();
  const inSheet = sheet.now?.kind === 'notes';
  const inTab = !el('notes').hidden;
  if (row && (inSheet || inTab) && !F.det.has(row.k) && !F.detRead.has(row.k)) void loadDet(row.k);
  if (inSheet) sheet.paint();
  if (inTab) notesFill(row);
}

function notesFill(row: InstallRow | null) {
  render(
    row ? html`<div class="notes"><h2 class="cut">${titleOf(row)}</h2>${body(row)}</div>` : nothing,
    el('notes'),
  );
}

/** Brings the form into sight when the keyboard has come up for it. */
export function revealNoteForm(): void {
  document.activeElement?.closest('.note-form')?.scrollIntoView({ block: 'nearest' });
}
