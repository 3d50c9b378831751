// A note as a card, with its files and buttons, and what those buttons do.
import './notes.css';
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import { haptic } from '../../workshop/feedback.ts';
import { call } from '../base/app.ts';
import { leftToRight, tip } from '../base/controls.ts';
import { fmtAt } from '../base/names.ts';
import { t } from '../base/texts.ts';
import { emit } from '../events.ts';
import { cur, isUser } from '../list/rows.ts';
import type { NoteFile, WorkshopNote } from '../record.ts';
import { C, F } from '../state.ts';
import { noteAdd, noteDel, wsnOpen } from './writing.ts';

/** The page may load pictures from the app only. */
function isLoadable(address = ''): boolean {
  if (/^(data:image\/|blob:)/.test(address)) return true;
  try {
    return address !== '' && new URL(address, location.href).origin === location.origin;
  } catch {
    return false;
  }
}

function fileHtml({ id, kind, thumb, name }: NoteFile) {
  const isPdf = kind === 'pdf';
  return html`<button data-nfile=${id!} ${tip(isPdf ? 'Open this PDF' : 'Open the picture full size')}>
    ${isLoadable(thumb) ? html`<img src=${thumb!} alt="" loading="lazy">` : html`<i>${isPdf ? 'PDF' : '🖼'}</i>`}
    <small class="cut" dir="auto">${name}</small></button>`;
}

function filesHtml(files: NoteFile[] = []) {
  const kept = files.filter((file) => file.id && !file.deleted);
  return kept.length > 0 ? html`<div class="wrap files">${kept.map(fileHtml)}</div>` : nothing;
}

function buttons(note: WorkshopNote) {
  if (F.ndelAsk !== '' && F.ndelAsk === String(note.id)) {
    return html`<b>${t('Delete this note?')}</b>
      <button class="key slim stop" data-ndelyes=${note.id} ${tip('Delete this note')}>🗑 <span>${t('Delete')}</span></button>
      <button class="key slim" data-ndelno ${tip('Keep it')}>${t('Cancel')}</button>`;
  }
  const why = isUser(note) || C.view ? '' : 'Only its author or one of the managers can delete this note.';
  const edit = html`<button class="key slim" data-nwsn ${tip('Edit this note, add pictures or PDFs to it')}>
    ✎ <span>${t('Edit / files')}</span></button>`;
  return html`${C.wsn && !why ? edit : nothing}
    <button class="key slim" data-ndel=${note.id} ?disabled=${!!why} ${tip('Delete this note', why)}>
      🗑 <span>${t('Delete')}</span></button>`;
}

export function noteHtml(note: WorkshopNote): TemplateResult {
  const resolver = note.resolved_by ? html` · <bdi>${note.resolved_by}</bdi>` : nothing;
  return html`<article class="note-card ${note.issue ? 'problem' : ''} ${note.resolved_at ? 'resolved' : ''}">
    <header class="wrap small sub">
      <b class="cut" dir="auto">${note.bn || note.by}</b>
      ${leftToRight(fmtAt(note.at))}
      ${note.edited_at ? html`<span>${t('edited')}</span>` : nothing}
      ${(note.pp ?? 0) > 0 ? html`<span>${t('p. %n', { n: note.pp! })}</span>` : nothing}
      ${note.issue ? html`<span class="chip stop">⚠ ${t('Problem')}</span>` : nothing}
      ${note.resolved_at ? html`<span class="chip go"><span class="cut">✓ ${t('Resolved')}${resolver}</span></span>` : nothing}
    </header>
    <p dir="auto">${note.text}</p>
    ${filesHtml(note.files)}
    <footer class="wrap">${buttons(note)}</footer>
  </article>`;
}

function askDeletion(id: string) {
  F.ndelAsk = id;
  emit('notesChanged');
}

function add(button: HTMLElement) {
  const row = cur();
  if (!row) return;
  const field = button.closest('.note-form')?.querySelector('textarea');
  if (!field?.value.trim()) field?.focus();
  void noteAdd(row);
}

function openFile(id: string) {
  const files = F.det.get(cur()?.k ?? '')?.notes?.flatMap((note) => note.files ?? []);
  void call('wsn_file', { id: files?.find((file) => String(file.id) === id)?.id ?? id });
}

/** By data attribute; a handler gets the attribute's value. */
const HANDLERS: Record<string, (value: string, button: HTMLElement) => unknown> = {
  nadd: (_, button) => add(button),
  nfile: openFile,
  nwsn: () => wsnOpen(false),
  ngen: () => wsnOpen(true),
  ndel(id) {
    haptic();
    askDeletion(id);
  },
  ndelno: () => askDeletion(''),
  ndelyes(id) {
    askDeletion('');
    return noteDel(id);
  },
};

/** Runs a notes button; false for any other. */
export function noteClick(button: HTMLElement): boolean {
  const name = Object.keys(HANDLERS).find((attribute) => attribute in button.dataset);
  if (name) HANDLERS[name](button.dataset[name]!, button);
  return name !== undefined;
}
