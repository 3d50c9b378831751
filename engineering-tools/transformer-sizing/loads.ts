// The load schedule on the page: rows that come and go, each showing its kVA.
import { byId } from '../frame/dom.ts';
import { nonZeroOr, readNumber } from '../frame/fields.ts';
import { type Limits, objection } from '../frame/limits.ts';
import { html, type Markup } from '../frame/markup.ts';
import { fixed } from '../frame/numbers.ts';
import { LOAD_DEFAULTS, loadDemand } from './compute.ts';

/** Number of the last row added. It only grows: a removed row leaves a gap. */
let counter = 0;

const LIMITS: Record<string, Limits> = {
  KW: {},
  PF: { most: 1 },
  Qty: { least: 1, most: 10000 },
  DF: { most: 1 },
};

const readRow = (n: number | string) =>
  loadDemand(
    readNumber(`load${n}KW`),
    nonZeroOr(`load${n}PF`, LOAD_DEFAULTS.pf),
    nonZeroOr(`load${n}Qty`, LOAD_DEFAULTS.qty),
    nonZeroOr(`load${n}DF`, LOAD_DEFAULTS.df),
  );

/** Writes a row's kVA as its fields stand now. */
export function calcRow(n: number): void {
  const refused = Object.entries(LIMITS).some(([id, limits]) =>
    objection(readNumber(`load${n}${id}`), limits),
  );
  byId(`load${n}KVA`).textContent = refused ? '—' : fixed(readRow(n).kVA, 1);
}

/** Adds a load at the end of the schedule. */
export function addLoad(description = '', kW = 10, pf = 0.85, qty = 1, df = 1): void {
  counter += 1;
  const n = counter;
  const cell = (id: string, name: string, value: number, spinner: Markup) =>
    html`<td class="number"><input type="number" id="load${n}${id}" aria-label="${name}, load ${n}" value="${value}" ${spinner} data-limits="${JSON.stringify(LIMITS[id])}" oninput="calcRow(${n})"></td>`;
  const row = html`<tr data-load="${n}"><td>${n}</td><td class="description"><input type="text" dir="auto" aria-label="Description, load ${n}" placeholder="Load description" value="${description}"></td>${[
    cell('KW', 'kW', kW, html`min="0" step="0.1"`),
    cell('PF', 'PF', pf, html`min="0.5" max="1" step="0.01"`),
    cell('Qty', 'Qty', qty, html`min="1" step="1"`),
    cell('DF', 'DF', df, html`min="0" max="1" step="0.05"`),
  ]}<td class="kva" id="load${n}KVA">—</td><td class="remove"><button type="button" aria-label="Remove load ${n}" onclick="removeLoad(${n})">✕</button></td></tr>`;
  byId('loads').insertAdjacentHTML('beforeend', row.text);
  calcRow(n);
}

/** Takes a row off the schedule, if it is there. */
export function removeLoad(n: number): void {
  byId('loads').querySelector(`[data-load="${n}"]`)?.remove();
}

/** Totals of the rows on screen, and how many there are. */
export function getLoadData(): { kW: number; kVA: number; count: number } {
  const rows = [...byId('loads').querySelectorAll<HTMLElement>('[data-load]')];
  const total = { kW: 0, kVA: 0, count: rows.length };
  for (const { dataset } of rows) {
    const { kW, kVA } = readRow(dataset.load!);
    total.kW += kW;
    total.kVA += kVA;
  }
  return total;
}
