// The card that stands in the drawing's place for a mechanical item, or a device that is on no page.

import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import { datasheetButton, leftToRight, NOTE_TIP, tip } from '../base/controls.ts';
import { catName, surfName } from '../base/names.ts';
import { punchText } from '../base/punch.ts';
import { t } from '../base/texts.ts';
import { surfOf } from '../list/rows.ts';
import { noteHtml } from '../notes/cards.ts';
import type { InstallRow } from '../record.ts';
import { F } from '../state.ts';

/**
 * A falsy value shows as a dash, so `pn.length > 0 && …` or the empty name of an unknown category
 * needs no case of its own. Only the term is looked up here; the caller passes the value in the
 * user's language already.
 */
const fact = (term: string, value: unknown) => html`<dt>${t(term)}</dt><dd>${value || '—'}</dd>`;

/**
 * Size and Punch are left out when there is nothing to tell, while the other facts keep their line
 * with a dash. A size of [600.4, 40] reads "600 × 40 mm". Notes come from `F.det`, and a row
 * without details there adds none.
 */
export function mechHtml(row: InstallRow): TemplateResult {
  const { mech, pn = [], desc, cat, size = [] } = row;
  const punch = punchText(row);
  return html`<h2>🔩 ${t(mech ? 'No wiring diagram — mechanical item' : 'This device was not found on the drawings.')}</h2>
    <dl class="facts">
      ${fact('Part number', pn.length > 0 && leftToRight(pn.join(', ')))}
      ${fact('Description', desc && html`<bdi>${desc}</bdi>`)}
      ${fact('Category', catName(cat))}
      ${fact('Surface', surfName(surfOf(row)))}
      ${size.length > 0 ? fact('Size', html`${leftToRight(size.map(Math.round).join(' × '))} ${t('mm')}`) : nothing}
      ${punch ? fact('Punch', punch) : nothing}
    </dl>
    <div class="wrap">
      ${datasheetButton(row, 'key')}
      <button class="key" data-a="note" ${tip(NOTE_TIP)}>✎ <span>${t('Add a note')}</span></button>
    </div>
    ${F.det.get(row.k)?.notes?.map(noteHtml)}`;
}
