/*
 * Draws the list that `paintLayers` puts in the sheet's place while `S.sheet` is 'hidden'; its
 * buttons only carry an action and a part id, and no click is handled here.
 */
import { html, nothing, repeat, type TemplateResult } from '../../kit/markup.ts';
import type { ModelPart } from '../../scene/record.ts';
import { hidList, partById } from '../parts/current.ts';
import { kindEnglish, kindWord } from '../parts/kinds.ts';
import { icon, t } from '../shell/texts.ts';

function row({ id, tag, desc, kind }: ModelPart) {
  const word = kindWord(kind);
  // A description that merely repeats the kind, translated or in English, gives way to the kind's
  // word, and that only beside a tag: without one, the word is already the bold name.
  const about = desc && desc !== word && desc !== kindEnglish(kind) ? desc : tag && word;
  return html`<li><div class="what">${tag ? html`<b class="tag">${tag}</b>` : html`<b>${word}</b>`}
      ${about ? html`<small dir="auto">${about}</small>` : nothing}</div>
    <button class="key slim" data-act="unhide" data-node=${id}>${icon('eye')}${t('Show')}</button></li>`;
}

/** The parts the user hid on this panel, the last one first, each with the way back. */
export function hiddenList(): TemplateResult {
  // Ids that lead to no part are dropped first, so the number in the head matches the rows.
  const parts = hidList()
    .map(partById)
    .filter((part) => part !== null)
    .reverse();
  return html`
    <header><h2>${t('Hidden parts')} <span class="n ltr">${parts.length}</span></h2>
      <button class="key bare icon-only" data-act="layers" aria-label=${t('Close')}>${icon('x')}</button></header>
    <div class="in">${
      parts.length
        ? html`<ul class="rows">${repeat(parts, ({ id }) => id, row)}</ul>
          <button class="key" data-act="unhide-all">${icon('eye')}${t('Show all')}</button>`
        : t('Nothing is hidden.')
    }</div>`;
}
