import { componentTable } from './blocks.ts';
import { html, type Markup } from './markup.ts';

/** One recommended component: its rating stands out, the note is small, the standard is a tag. */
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

/** The rows of such a table. */
export const equipmentRows = (items: readonly Equipment[]): Markup =>
  html`${items.map(
    ({ icon, item, rating, note, standard }) =>
      html`<tr><td class="name">${icon} ${item}</td><td class="rating">${rating}</td><td class="note">${note}</td><td class="standard"><span class="tag">${standard}</span></td></tr>`,
  )}`;
