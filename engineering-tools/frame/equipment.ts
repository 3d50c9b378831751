import { componentTable } from './blocks.ts';
import { html, type Markup } from './markup.ts';

/** One recommended component: its rating stands out, the note is small. */
export interface Equipment {
  icon: string;
  item: string;
  rating: string;
  note: string;
  standard: string;
}

/** The table of components, still empty. On phones a component takes three lines in place of four columns. */
export const equipmentTable = (headings: readonly string[], id: string): Markup =>
  html`<div class="equipment">${componentTable(headings, null, id)}</div>`;

const row = ({ icon, item, rating, note }: Equipment, standard: Markup) =>
  html`<tr><td class="name">${icon} ${item}</td><td class="rating">${rating}</td><td class="note">${note}</td><td class="standard">${standard}</td></tr>`;

/** The rows of such a table, the standard as a tag. */
export const equipmentRows = (items: readonly Equipment[]): Markup =>
  html`${items.map((item) => row(item, html`<span class="tag">${item.standard}</span>`))}`;

/** The rows of such a table, the standard as small as the note. */
export const componentRows = (items: readonly Equipment[]): Markup =>
  html`${items.map((item) => row(item, html`<span class="muted">${item.standard}</span>`))}`;
