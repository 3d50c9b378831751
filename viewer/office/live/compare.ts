// What changed in the live document from one of its versions to now.
import type { BlockCompare, CellCompare } from '../../codoc/engine.ts';
import type { SheetState, WordState } from '../../codoc/records.ts';
import type { VersionEntry } from '../../codoc/service.ts';
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { listNote } from '../base/projects.ts';
import { openSheet, sheetHead } from '../base/sheet.ts';
import { t } from '../base/texts.ts';
import { S } from '../state.ts';
import { coTime } from './person.ts';

const MOST_CELLS = 2000;

const SEGMENTS = {
  same: (text: string) => html`${text}`,
  add: (text: string) => html`<ins>${text}</ins>`,
  del: (text: string) => html`<del>${text}</del>`,
};

function block(compared: BlockCompare): TemplateResult | typeof nothing {
  switch (compared.kind) {
    case 'same':
      return nothing;
    case 'add':
      return html`<p dir="auto"><ins>+ ${compared.b}</ins></p>`;
    case 'del':
      return html`<p dir="auto"><del>− ${compared.a}</del></p>`;
    case 'edit':
      return html`<p dir="auto">${compared.diff.map(({ t: kind, s }) => SEGMENTS[kind](s))}</p>`;
  }
}

function blocks(compared: BlockCompare[]): TemplateResult {
  const n = compared.filter(({ kind }) => kind === 'same').length;
  const same = n === 1 ? t('One unchanged paragraph') : t('%n unchanged paragraphs', { n });
  return html`${compared.map(block)}${n > 0 ? html`<p class="note">${same}</p>` : nothing}`;
}

function cellRow(compared: CellCompare): TemplateResult {
  const { sheet, kind } = compared;
  const name = html`<td><bdi>${sheet}</bdi></td>`;
  if (kind !== 'cell')
    return html`<tr>${name}<td colspan="3">${t(kind === 'sadd' ? 'Sheet added' : 'Sheet deleted')}</td></tr>`;
  return html`<tr>${name}<td dir="ltr">${S.co!.C.cellName(compared.k)}</td>
    <td dir="auto">${compared.a && SEGMENTS.del(compared.a)}</td><td dir="auto">${compared.b && SEGMENTS.add(compared.b)}</td></tr>`;
}

const cells = (compared: CellCompare[]) =>
  html`<table>
    <thead><tr>${['Sheet', 'Cell', 'Before', 'After'].map((head) => html`<th>${t(head)}</th>`)}</tr></thead>
    <tbody>${compared.slice(0, MOST_CELLS).map(cellRow)}</tbody>
  </table>`;

function differences(then: WordState | SheetState, now: WordState | SheetState): TemplateResult {
  const { compareWord, compareSheet } = S.co!.C;
  const compared =
    then.k === 'word' ? compareWord(then, now as WordState) : compareSheet(then, now as SheetState);
  if (compared.length === 0) return listNote(t('No difference.'));
  return then.k === 'word' ? blocks(compared as BlockCompare[]) : cells(compared as CellCompare[]);
}

export function coCompare(
  { at }: VersionEntry,
  then: WordState | SheetState,
  now: WordState | SheetState,
): void {
  const content = differences(then, now);
  openSheet(
    () => html`${sheetHead(t('From the version of %t to now', { t: ltr(coTime(at)) }))}
      <div class="sb2 compared">${content}</div>`,
    'full',
  );
}
