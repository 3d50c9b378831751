// The table that the loads are typed into. Rows stay where they are while their numbers change, so that the field
// being edited keeps its focus and its caret.
import { byId, setText } from '../frame/dom.ts';
import { readNumber } from '../frame/fields.ts';
import { type Limits, objection } from '../frame/limits.ts';
import { html, type Markup } from '../frame/markup.ts';
import { fixed, shortest } from '../frame/numbers.ts';
import { optionList } from '../frame/widgets.ts';
import type { Load, LoadResult } from './compute.ts';
import { loadTypes, phases } from './tables.ts';

/**
 * Each name must match a data-field written by rowMarkup, because updateRow queries for it and
 * takes for granted that an element is found.
 */
const FIELDS = ['desc', 'phase', 'type', 'kw', 'pf', 'qty', 'df'] as const;

type NumberField = 'kw' | 'pf' | 'qty' | 'df';
/**
 * These bounds go into the min, max and step attributes, which steer the browser's own control.
 * Whether a value is refused is settled by LIMITS instead.
 */
const NUMBERS: Record<NumberField, { name: string; min: number; step: number; max?: number }> = {
  kw: { name: 'Rating (kW)', min: 0.1, step: 0.5 },
  pf: { name: 'PF', min: 0.1, step: 0.01, max: 1 },
  qty: { name: 'Qty', min: 1, step: 1 },
  df: { name: 'DF', min: 0.1, step: 0.05, max: 1 },
};

/**
 * Used twice: written as JSON into data-limits on the input, and applied by updateRow to blank the
 * computed cells. Keeping one table makes both work from the same bounds.
 */
const LIMITS: Record<NumberField, Limits> = {
  kw: { needed: true },
  pf: { most: 1, needed: true, nonZero: true },
  qty: { least: 1, most: 10000, needed: true },
  df: { most: 1, needed: true },
};

/**
 * The input's id is the row's id plus the field, such as load3kw. updateRow puts the same id
 * together again to read what was typed, so the two must change together.
 */
function numberCell({ id, ...load }: Load, field: NumberField): Markup {
  const { name, min, step, max } = NUMBERS[field];
  return html`<td><input type="number" id="load${id}${field}" data-limits="${JSON.stringify(LIMITS[field])}" data-field="${field}" aria-label="${name}, load ${id}" value="${load[field]}" min="${min}"${max && html` max="${max}"`} step="${step}" oninput="updateLoad(${id}, '${field}', Number(this.value))"></td>`;
}

function listCell(
  { id, ...load }: Load,
  field: 'phase' | 'type',
  name: string,
  values: readonly string[],
): Markup {
  const options = optionList(
    values.map((value) => [value, value]),
    load[field],
  );
  return html`<td><select data-field="${field}" aria-label="${name}, load ${id}" onchange="updateLoad(${id}, '${field}', this.value)">${options}</select></td>`;
}

function rowMarkup(load: Load): Markup {
  const { id, desc } = load;
  return html`<tr id="load${id}"><td><input type="text" dir="auto" data-field="desc" aria-label="Load Description, load ${id}" value="${desc}" placeholder="Load ${id}" oninput="updateLoad(${id}, 'desc', this.value)"></td>${listCell(load, 'phase', 'Phase', phases)}${listCell(load, 'type', 'Type', loadTypes)}${numberCell(load, 'kw')}${numberCell(load, 'pf')}${numberCell(load, 'qty')}${numberCell(load, 'df')}<td data-result></td><td data-result></td><td data-result></td><td data-result></td><td data-result></td><td data-result></td><td><button type="button" class="delete" aria-label="Remove load ${id}" onclick="removeLoad(${id})">✕</button></td></tr>`;
}

/** The computed cells of a row, in order. */
function computedTexts({ kvaEach, kwDemand, kvaDemand, current, breaker, cable }: LoadResult): string[] {
  const whole = (value: number, unit: string) => (Number.isNaN(value) ? '—' : `${shortest(value)}${unit}`);
  return [
    fixed(kvaEach, 2),
    fixed(kwDemand, 2),
    fixed(kvaDemand, 2),
    fixed(current, 1),
    whole(breaker, 'A'),
    whole(cable, 'mm²'),
  ];
}

/**
 * Brings one row up to date without replacing its elements, which is what keeps the focus and the
 * caret in place.
 */
function updateRow(row: HTMLElement, result: LoadResult): void {
  for (const field of FIELDS) {
    const input = row.querySelector<HTMLInputElement | HTMLSelectElement>(`[data-field=${field}]`)!;
    // What was typed stays as typed: "0." on the way to 0.5, or nothing.
    const value = result.load[field];
    // Numbers are compared as numbers, so "0.50" is left alone when the load holds 0.5. An emptied
    // field also stays empty, since Number('') is 0 and 0 is what its handler stored.
    const shown = typeof value === 'number' ? Number(input.value) : input.value;
    if (input !== document.activeElement && shown !== value) input.value = String(value);
  }
  // Reads the fields as typed, not the load, in which an empty field is already 0. One objection
  // is enough to put a dash in all the computed cells of the row.
  const refused = Object.entries(LIMITS).some(([field, limits]) =>
    objection(readNumber(row.id + field), limits),
  );
  const texts = computedTexts(result);
  // Cells and texts are paired by position, so the data-result cells in rowMarkup must keep the
  // order and number of computedTexts.
  row.querySelectorAll('[data-result]').forEach((cell, i) => {
    setText(cell, refused ? '—' : texts[i]);
  });
}

/** What each row showed last. A key changes one load; the other rows are left alone. */
const shownIn = new WeakMap<HTMLElement, string>();

/** Shows the loads, in order, with what follows from them. */
export function renderLoads(results: readonly LoadResult[]): void {
  const table = byId('loadTable');
  const kept = new Set(results.map(({ load }) => `load${load.id}`));
  // The children are copied into an array first, because the live collection would shift under the
  // loop as rows are removed.
  for (const row of [...table.children]) if (!kept.has(row.id)) row.remove();
  for (const result of results) {
    const id = `load${result.load.id}`;
    // New rows go to the end. That matches the order of the loads as long as loads are only
    // appended or removed, never moved.
    if (!byId(id)) table.insertAdjacentHTML('beforeend', rowMarkup(result.load).text);
    const row = byId(id);
    // A string is kept rather than the object, because updateLoad changes loads in place and a
    // kept reference would change along with them.
    const state = JSON.stringify(result);
    // The row with the focus is updated even when its state is equal: going from "0" to an empty
    // field leaves the load at 0 but can change whether the field is refused.
    if (shownIn.get(row) !== state || row.contains(document.activeElement)) updateRow(row, result);
    shownIn.set(row, state);
  }
}
