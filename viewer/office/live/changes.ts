// The Changes sheet: who changed what in the open live document, with a way to each place.
import type { Engine } from '../../codoc/engine.ts';
import type { ChangeLogEntry } from '../../codoc/service.ts';
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import { bare, isolated, ltr } from '../../kit/texts.ts';
import { log } from '../base/app.ts';
import { sign } from '../base/buttons.ts';
import { listNote, recordsOf } from '../base/projects.ts';
import { run } from '../base/run.ts';
import { closeSheet, openSheet, sheetHead } from '../base/sheet.ts';
import { documentName, t } from '../base/texts.ts';
import { type LiveDoc, S } from '../state.ts';
import { coAvatar, coTime, namesOf } from './person.ts';
import { cdRead } from './requests.ts';

/** The kinds of change. */
export const CO_WHAT: ReadonlyMap<string, string> = new Map([
  ['field', 'Letter details'],
  ['cancelled', 'Letter number released'],
  ['edit', 'Edited'],
  ['add', 'Added'],
  ['delete', 'Deleted'],
  ['page', 'Page setup'],
  ['cells', 'Cells'],
  ['settings', 'Sheet settings'],
  ['sheet', 'Sheet'],
  ['rows', 'Rows'],
  ['columns', 'Columns'],
  ['restore', 'Restored a version'],
  ['saved', 'Saved to the folder'],
  ['members', 'People changed'],
  ['version', 'Version named'],
  ['ended', 'Sharing ended'],
  ['shared', 'Shared'],
  // "Left" alone is a side of the page, also in Arabic.
  ['left', 'Left the document'],
  ['joined', 'Joined (opened the file)'],
]);

/** Those that can be shown in the document. */
const WITH_PLACE = ['edit', 'add', 'cells'];

const MOST_ENTRIES = 500;
const MOST_CELLS = 4;
const MOST_CHARACTERS = 160;

interface Row {
  entry: ChangeLogEntry;
  label: string;
  place: string;
  before: string;
  after: string;
  /** What the search looks through. */
  words: string;
}

function blockPlace({ what, target }: ChangeLogEntry, blocks: string[]): string {
  if (!['edit', 'add', 'delete'].includes(what)) return '';
  const n = blocks.indexOf(target ?? '') + 1;
  return n > 0 ? t('Paragraph %n', { n }) : t('A paragraph (no longer there)');
}

function cellsPlace(sheet: string, { keys = [], count }: ChangeLogEntry, { cellName }: Engine): string {
  if (count === 1) return isolated(`${sheet}!${cellName(keys[0])}`);
  const names = keys.slice(0, MOST_CELLS).map(cellName).join(', ');
  return `${isolated(sheet)}!${t('%n cells', { n: count })} (${ltr(names + (keys.length > MOST_CELLS ? '…' : ''))})`;
}

function linesPlace({ what, rc }: ChangeLogEntry, { colName }: Engine): string {
  const { n, at } = rc!;
  const a = what === 'rows' ? at + 1 : colName(at);
  return t(n > 0 ? '%n inserted at %a' : '%n deleted at %a', { n: Math.abs(n), a: ltr(a) });
}

/** The place of a change in the open live document, as a text; may be empty. */
export function coWhere(entry: ChangeLogEntry): string {
  const { S: session, C: engine } = S.co!;
  const { base } = session;
  const { what, sheet = '', keys, rc } = entry;
  if (what === 'field') return t('Letter details: %f', { f: isolated(entry.field ?? '') });
  if (base.k === 'word') return blockPlace(entry, engine.Word.live(base));
  const name = engine.Sheet.sheet(base, sheet)?.m.name ?? sheet;
  if (what === 'cells' && keys?.length) return cellsPlace(name, entry, engine);
  if ((what === 'rows' || what === 'columns') && rc) return `${isolated(name)}: ${linesPlace(entry, engine)}`;
  return name && isolated(name);
}

/** The first characters, never half a pair of them. */
const cut = (text: string) =>
  text.length > MOST_CHARACTERS ? `${text.slice(0, MOST_CHARACTERS).replace(/[\ud800-\udbff]$/, '')}…` : text;

function rowOf(entry: ChangeLogEntry): Row {
  const { name, what, count, before, after, event } = entry;
  const times = what === 'edit' && count > 1 ? ` ×${count}` : '';
  const row = {
    label: t(CO_WHAT.get(what) ?? what) + times,
    place: coWhere(entry),
    before: before ?? '',
    after: after ?? (event?.file || event?.label || namesOf(event?.people ?? [])),
  };
  return { entry, ...row, words: bare([name, ...Object.values(row)].join(' ')).toLowerCase() };
}

function jump({ A: adapter }: LiveDoc, { target = '', sheet = '', keys }: ChangeLogEntry): void {
  closeSheet(true);
  try {
    if (adapter.kind === 'word') adapter.jump(target);
    else adapter.jump(sheet, keys?.[0]);
  } catch (failure) {
    log(`jump: ${failure instanceof Error ? failure.message : failure}`);
  }
}

function changeRow(co: LiveDoc, { entry, label, place, before, after }: Row): TemplateResult {
  const show = html`<button class="key slim" title=${t('Show it in the document')} @click=${() => jump(co, entry)}>${sign('👁')}${t('Show')}</button>`;
  return html`<div class="entry change">
    ${coAvatar(entry.eid, entry.name)}
    <p class="what"><b><bdi>${entry.name}</bdi></b> <time dir="ltr">${coTime(entry.at)}</time><small>${[label, place].filter(Boolean).join(' · ')}</small></p>
    ${WITH_PLACE.includes(entry.what) ? show : nothing}
    ${before ? html`<del>− <bdi>${cut(before)}</bdi></del>` : nothing}
    ${after ? html`<ins>+ <bdi>${cut(after)}</bdi></ins>` : nothing}
  </div>`;
}

function countText(shown: number, all: number): string {
  if (shown < all) return t('%v of %n changes', { v: shown, n: all });
  return all === 1 ? t('One change') : t('%n changes', { n: all });
}

export async function coLog(): Promise<void> {
  const { co } = S;
  if (!co) return;
  const answer = await run('Loading…', () => cdRead('log', { id: co.id, limit: MOST_ENTRIES }));
  if (!answer) return;
  const rows = recordsOf(answer.entries).map(rowOf);
  let shown = rows;

  function onInput(event: Event) {
    const wanted = (event.target as HTMLInputElement).value.trim().toLowerCase();
    shown = rows.filter(({ words }) => words.includes(wanted));
    sheet.paint();
  }

  const label = t('Search the changes (who, text)…');
  const sheet = openSheet(
    () => html`${sheetHead(t('Changes — %f', { f: documentName(co.name) }))}
      <div class="form">
        <input class="search" dir="auto" placeholder=${label} aria-label=${label} enterkeyhint="search" autocomplete="off" @input=${onInput}>
        <p class="note" role="status">${countText(shown.length, rows.length)}</p>
      </div>
      <div class="sb2 lined">${shown.length > 0 ? shown.map((row) => changeRow(co, row)) : listNote(t('No difference.'))}</div>`,
    'full',
  );
}
