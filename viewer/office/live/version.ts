// One kept version of the live document, as it was.
import type { SheetRecord, SheetState, WordState } from '../../codoc/records.ts';
import type { VersionEntry } from '../../codoc/service.ts';
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import { isolated, ltr } from '../../kit/texts.ts';
import { openSheet, sheetHead } from '../base/sheet.ts';
import { t } from '../base/texts.ts';
import { S } from '../state.ts';
import { coTime } from './person.ts';

const MOST_ROWS = 500;
const MOST_COLUMNS = 41;

const LOOK = `
body { max-width: 780px; margin: 14px auto; padding: 0 12px; background: #fff; color: #000; font: 11pt Calibri, Carlito, Arial, sans-serif; }
img { max-width: 100%; height: auto; }
table { max-width: 100%; border-collapse: collapse; }`;

/** The version as a page for a frame without any permission: nothing in its markup can act. */
function pageOf(state: WordState): string {
  // Its styles end where they end here, not at a tag inside them.
  const css = String(state.css ?? '').replace(/<+(?=\/?style)/gi, '');
  const dir = state.dir === 'rtl' ? 'rtl' : 'ltr';
  const page = new DOMParser().parseFromString(
    `<html dir="${dir}"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width"><style>${LOOK}\n${css}</style></head><body>${S.co!.C.Word.html(state)}`,
    'text/html',
  );
  // A link would take the version's place. In a new window it cannot: the frame may open none.
  for (const link of page.querySelectorAll('a, area')) link.setAttribute('target', '_blank');
  return `<!doctype html>${page.documentElement.outerHTML}`;
}

/** The cells' texts from A1 on, as many as are shown. `more`: there are rows below them. */
export function textsOf({ c: cells }: SheetRecord): { rows: string[][]; more: boolean } {
  const { Sheet, cellText } = S.co!.C;
  let [lastRow, lastColumn] = [0, 0];
  for (const key of Object.keys(cells)) {
    const [row, column] = Sheet.keyRC(key);
    lastRow = Math.max(lastRow, row);
    lastColumn = Math.max(lastColumn, column);
  }
  const width = Math.min(lastColumn + 1, MOST_COLUMNS);
  const rows = Array.from({ length: Math.min(lastRow + 1, MOST_ROWS) }, (_row, r) =>
    Array.from({ length: width }, (_cell, c) => cellText(cells[`${r},${c}`])),
  );
  return { rows, more: lastRow >= MOST_ROWS };
}

/** A sheet of a workbook as a table. */
export function coSheetTable(sheet: SheetRecord): TemplateResult {
  const { rows, more } = textsOf(sheet);
  return html`<table dir="ltr">
      <thead><tr><td></td>${rows[0].map((_text, c) => html`<th>${S.co!.C.colName(c)}</th>`)}</tr></thead>
      <tbody>${rows.map((texts, r) => html`<tr><th>${r + 1}</th>${texts.map((text) => html`<td dir="auto">${text}</td>`)}</tr>`)}</tbody>
    </table>
    ${more ? html`<p class="note" dir="auto">${t('Only the first %n rows are shown.', { n: MOST_ROWS })}</p>` : nothing}`;
}

function workbook(state: SheetState): TemplateResult {
  const { Sheet } = S.co!.C;
  const sheets = Sheet.sids(state).map((sid) => {
    const sheet = Sheet.sheet(state, sid)!;
    return html`<h3 dir="auto">${sheet.m.name || sid}</h3>${coSheetTable(sheet)}`;
  });
  return html`<div class="sb2 book" dir="ltr">${sheets}</div>`;
}

export function coVersionView({ at }: VersionEntry, state: WordState | SheetState): void {
  const title = `${t('Version of %t', { t: ltr(coTime(at)) })} — ${isolated(S.co!.name)}`;
  const content =
    state.k === 'sheet'
      ? workbook(state)
      : html`<iframe class="version-page" sandbox="" title=${title} srcdoc=${pageOf(state)}></iframe>`;
  // Made once: another painting would load the frame anew.
  openSheet(() => html`${sheetHead(title)}${content}`, 'full');
}
