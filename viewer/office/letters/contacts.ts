// The sheet in which the recipient is searched among the company's contacts.
import { latest } from '../../kit/latest.ts';
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import type { Contact } from '../actions.ts';
import { sign } from '../base/buttons.ts';
import { $ } from '../base/page.ts';
import { listNote, recordsOf } from '../base/projects.ts';
import { closeSheet, openSheet, sheetHead } from '../base/sheet.ts';
import { errOf, t } from '../base/texts.ts';
import { contactName } from './letter.ts';
import { lGet } from './server.ts';

/**
 * Opens a sheet whose search box asks the server for contacts, and settles a promise with the
 * tapped contact or with null. Each input begins a new query, and `current` tells a delayed or
 * awaited search whether it is still the newest. Hints, errors and rows all go through `show` into
 * `list`, which the sheet's template reads when it is painted.
 */
const FOCUS_MS = 80;
const SEARCH_MS = 300;
const SHORTEST_QUERY = 2;

function contactRow(contact: Contact, onTap: () => void): TemplateResult {
  const { cid, name, name_ar, city, country } = contact;
  const place = [city, country].filter(Boolean).join(', ');
  return html`<button class="entry" title=${t('Make this contact the recipient')} @click=${onTap}>
    ${sign('👤')}<span class="what"><b><bdi>${contactName(contact)}</bdi></b>
      <small>${name && name_ar ? html`<bdi>${name_ar}</bdi> · ` : nothing}<bdi dir="ltr">#${cid}</bdi>${place ? html` · <bdi>${place}</bdi>` : nothing}</small>
    </span>
  </button>`;
}

/** Answers the chosen contact, or null when the sheet is left. */
export function ltrContactPick(): Promise<Contact | null> {
  return new Promise((resolve) => {
    const hint = listNote(t('Type at least 2 letters of the name, or the number.'));
    const queries = latest();
    let list: unknown = hint;

    function show(content: unknown) {
      list = content;
      sheet.paint();
    }

    function choose(contact: Contact) {
      // A promise keeps its first answer, so closing with `true` must not run the sheet's
      // callback: its null would win over the contact.
      closeSheet(true);
      resolve(contact);
    }

    async function search(q: string, current: () => boolean) {
      // During the delay the text may have changed or the sheet may have been left.
      if (!current() || !sheet.isOpen) return;
      show(listNote(t('Searching…'), 'loading'));
      const answer = await lGet('contacts', { q });
      // A slow answer to an older query must not replace what a newer one shows.
      if (!current()) return;
      if (!answer.ok) return show(listNote(errOf(answer, 'The contacts could not be loaded.'), 'error'));
      const rows = recordsOf(answer.rows);
      show(
        rows.length > 0
          ? rows.map((row) => contactRow(row, () => choose(row)))
          : listNote(t('No contact matches.')),
      );
    }

    function onInput(event: Event) {
      // Begun before the length is checked, so that shortening the text to one letter also retires
      // a waiting search and the hint stays.
      const current = queries.begin();
      const query = (event.target as HTMLInputElement).value.trim();
      if (query.length < SHORTEST_QUERY) show(hint);
      else setTimeout(search, SEARCH_MS, query, current);
    }

    const label = t('Find a contact by name or number…');
    const sheet = openSheet(
      () => html`${sheetHead(t('Recipient'))}
        <div class="form"><input class="search" dir="auto" placeholder=${label} aria-label=${label} enterkeyhint="search" autocomplete="off" @input=${onInput}></div>
        <div class="sb2 lined">${list}</div>`,
      'full',
      () => resolve(null),
    );
    setTimeout(() => sheet.isOpen && $('sheet').querySelector('input')?.focus(), FOCUS_MS);
  });
}
