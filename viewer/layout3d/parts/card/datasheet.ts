import { html, nothing } from '../../../kit/markup.ts';
import { icon, t } from '../../shell/texts.ts';
import { open } from './open.ts';
import { reading } from './reading.ts';

/**
 * The button that opens a datasheet, or how looking for it went. Place '' is the card's own, else the entry of a
 * customer's answer.
 */
export function datasheetPlace(place: string, exists = true) {
  if (!exists) return html`<p class="sub">${t('No datasheet for this part.')}</p>`;
  const now = open.card.sheets[place];
  if (now === 'looking') return reading(t('Looking for the datasheet…'));
  const [act, index] = place ? ['dsp', place] : ['ds', nothing];
  if (!now)
    return html`<button class="key" data-act=${act} data-i=${index}
      title=${place ? t('Open this part’s datasheet') : nothing}>${icon('doc')}${t('Datasheet')}</button>`;
  return html`<p class="sub" role="status">${now.text}</p>${
    now.again
      ? html`<button class="key" data-act=${act} data-i=${index}>${icon('refresh')}${t('Try again')}</button>`
      : nothing
  }`;
}
