import { html, type Markup } from './markup.ts';

/** One recommended component: its rating stands out, the note is small, the standard is a tag. */
export interface Equipment {
  icon: string;
  item: string;
  rating: string;
  note: string;
  standard: string;
}

/** Rows for a table of components. */
export const equipmentRows = (items: readonly Equipment[]): Markup =>
  html`${items.map(
    ({ icon, item, rating, note, standard }) =>
      html`<tr><td class="name">${icon} ${item}</td><td class="rating">${rating}</td><td class="note">${note}</td><td><span class="tag">${standard}</span></td></tr>`,
  )}`;
