// The inputs as paper states them: a copy of the form taken at the calculation. The form itself is not printed, for
// it may have changed since.
import { componentTable } from './blocks.ts';
import { write } from './dom.ts';
import { isInUse, usedText } from './fields.ts';
import { html, type Piece } from './markup.ts';

/** By a field's id, what paper says in place of the form; null leaves the field out. */
export type Corrections = Readonly<Record<string, string | null | undefined>>;

type Control = HTMLInputElement | HTMLSelectElement;

const textOf = (element: Element | null): string => element?.textContent?.trim() ?? '';

function controlText(control: Control): string {
  if (control instanceof HTMLSelectElement) return textOf(control.selectedOptions[0]);
  return control.type === 'number' ? usedText(control) : control.value;
}

function fieldText(row: Element): string {
  const chosen = row.querySelector('.active, output');
  if (chosen) return textOf(chosen);
  const control = row.querySelector<Control>('input, select');
  if (!control) return row.querySelector('.toggle.on') ? '✓' : '—';
  const value = controlText(control);
  const unit = textOf(row.querySelector('.unit'));
  if (value === '') return '—';
  // The entries of most lists carry their unit already.
  return /\d$/.test(value) && !/^\d/.test(unit) ? `${value} ${unit}` : value;
}

function fieldLine(row: Element, corrections: Corrections): Piece {
  const id = row.id.replace(/Row$/, '');
  const corrected = corrections[id];
  if (corrected === null || (corrected === undefined && !isInUse(row))) return null;
  const name = textOf(row.querySelector('.label-text, .label'));
  return html`<div class="sheet-line"><span><bdi>${name}</bdi></span><b dir="auto">${corrected ?? fieldText(row)}</b></div>`;
}

/** The columns of a table of loads that are typed into. */
function loadTable(table: HTMLTableElement): Piece {
  const rows = [...table.tBodies[0].rows].map((row) => [...row.querySelectorAll<Control>('input, select')]);
  const headings = (rows[0] ?? []).map((control) =>
    textOf(table.rows[0].cells[control.closest('td')!.cellIndex]),
  );
  const cells = (controls: Control[]) =>
    controls.map((control) => html`<td class="long">${controlText(control) || '—'}</td>`);
  return componentTable(
    headings,
    rows.map((controls) => html`<tr>${cells(controls)}</tr>`),
  );
}

function section(part: Element, corrections: Corrections): Piece {
  const title = html`<h3>${textOf(part.querySelector('h3, .card-title :last-child'))}</h3>`;
  const table = part.querySelector('table');
  if (table) return html`<section class="sheet-table">${title}${loadTable(table)}</section>`;
  const lines = [...part.querySelectorAll('.field, h4')].map((row) =>
    row.matches('h4') ? html`<h4>${textOf(row)}</h4>` : fieldLine(row, corrections),
  );
  return html`<section>${title}${lines}</section>`;
}

function writeSheet(corrections: Corrections): void {
  const parts = [...document.querySelectorAll('.input-section, .stack > .card:not(.input-sheet)')];
  const sections = parts.filter(isInUse).map((part) => section(part, corrections));
  write('inputSheet', html`${sections}`);
}

/** Copies the form for paper. Call it after the inputs of a result have been read. */
export const recordInputs = (corrections: Corrections = {}): void => writeSheet(corrections);

/** For a page whose results follow every input: its form is copied only when it is printed. */
export function recordInputsAtPrint(corrections: () => Corrections): void {
  const record = () => writeSheet(corrections());
  addEventListener('beforeprint', record);
  matchMedia('print').addEventListener('change', record); // Not every web view sends the event.
}
