// One kept version of the live document, as it was.
import type { SheetRecord, SheetState, WordState } from '../../codoc/records.ts';
import type { VersionEntry } from '../../codoc/service.ts';
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { openSheet, sheetHead } from '../base/sheet.ts';
import { documentName, t } from '../base/texts.ts';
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
  // Its styles end where they end here, not at a tag inside them. The space keeps what is left from making a new one.
  const css = String(state.css ?? '').replace(/<[</]*style/gi, ' ');
  const dir = state.dir === 'rtl' ? 'rtl' : 'ltr';
  const page = new DOMParser().parseFromString(
    `<html dir="${dir}"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width"><style>${LOOK}\n${css}</style></head><body>${S.co!.C.Word.html(state)}`,
    'text/html',
  );
  // A style sheet in somebody's paragraph could hide all the others.
  for (const part of page.body.querySelectorAll('style, script, iframe')) part.remove();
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

const cell = (tag: 'th' | 'td', text: string | number) =>
  Object.assign(document.createElement(tag), { textContent: String(text) });

/** Plain elements: there may be hundreds of thousands of cells. */
function tableOf(rows: readonly string[][]): HTMLTableElement {
  const table = document.createElement('table');
  const letters = rows[0].map((_text, c) => cell('th', S.co!.C.colName(c)));
  table
    .createTHead()
    .insertRow()
    .append(cell('td', ''), ...letters);
  const body = table.createTBody();
  for (const [r, texts] of rows.entries())
    body.insertRow().append(cell('th', r + 1), ...texts.map((text) => cell('td', text)));
  return table;
}

/** A sheet of a workbook as a table. */
function coSheetTable(sheet: SheetRecord): TemplateResult {
  const { rows, more } = textsOf(sheet);
  const note = t('Only the first %n rows are shown.', { n: MOST_ROWS });
  return html`${tableOf(rows)}${more ? html`<p class="note" dir="auto">${note}</p>` : nothing}`;
}

function workbook(state: SheetState): TemplateResult {
  const { Sheet } = S.co!.C;
  const sheets = Sheet.sids(state).map((sid) => {
    const sheet = Sheet.sheet(state, sid)!;
    return html`<section><h3 dir="auto">${sheet.m.name || sid}</h3>${coSheetTable(sheet)}</section>`;
  });
  return html`<div class="sb2 book" dir="ltr">${sheets}</div>`;
}

export function coVersionView({ at }: VersionEntry, state: WordState | SheetState): void {
  const title = `${t('Version of %t', { t: ltr(coTime(at)) })} — ${documentName(S.co!.name)}`;
  const content =
    state.k === 'sheet'
      ? workbook(state)
      : html`<iframe class="version-page" sandbox="" title=${title} srcdoc=${pageOf(state)}></iframe>`;
  // Made once: another painting would load the frame anew.
  openSheet(() => html`${sheetHead(title)}${content}`, 'full');
}
