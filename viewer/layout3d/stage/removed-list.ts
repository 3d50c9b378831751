import { html, nothing, repeat, type TemplateResult } from '../../kit/markup.ts';
import type { RemovedEntry } from '../actions.ts';
import { remOf } from '../parts/current.ts';
import { kindWord } from '../parts/kinds.ts';
import { icon, t } from '../shell/texts.ts';

/** When, as the server wrote it, to the minute. */
const written = (at?: string | null) => (at ?? '').slice(0, 16).replace('T', ' ');

/** What is known of a removal beside the part's name. */
function removalNotes({ tag, desc, by, at, note, here }: RemovedEntry): string[] {
  const facts = [tag && desc, by, written(at), note && `“${note}”`, here === '' && t('Not in this 3D run')];
  return facts.filter((fact): fact is string => Boolean(fact));
}

function row(entry: RemovedEntry, can: boolean) {
  const { rid, tag, desc, kind } = entry;
  const notes = removalNotes(entry);
  return html`<li><div class="what">${tag ? html`<b class="tag">${tag}</b>` : html`<b dir="auto">${desc || kindWord(kind)}</b>`}
      ${notes.length ? html`<small>${notes.map((fact, i) => html`${i ? ' · ' : ''}<bdi>${fact}</bdi>`)}</small>` : nothing}</div>
    ${
      can
        ? html`<button class="key slim" data-act="restore" data-rid=${rid}
          title=${t('Bring this part back into the 3D for everyone')}>${icon('eye')}${t('Restore')}</button>`
        : nothing
    }</li>`;
}

/** The parts taken out of this export for everyone, each with the way back for those who may. */
export function removedList(): TemplateResult {
  const { items, can } = remOf() ?? { items: [], can: false };
  return html`
    <header><h2>${t('Removed parts')} <span class="n ltr">${items.length}</span></h2>
      <button class="key bare icon-only" data-act="layers" aria-label=${t('Close')}>${icon('x')}</button></header>
    <div class="in">${
      items.length
        ? html`<ul class="rows">${repeat(
            items,
            ({ rid }) => rid,
            (entry) => row(entry, can),
          )}</ul>`
        : t('Nothing is removed.')
    }</div>`;
}
