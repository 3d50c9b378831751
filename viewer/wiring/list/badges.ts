// A wire's number, colour and class as markup: the same in the head and in every list.
import { html, nothing } from '../../kit/markup.ts';
import { colourCode, swatchFill } from '../../wires/colours.ts';
import { u69 } from '../../wires/names.ts';
import type { WireRow } from '../../wires/record.ts';
import { t } from '../base/texts.ts';

export function num(number: string) {
  // Most callers can get a plain string back; only a number that u69 accepts is wrapped in markup.
  if (!u69(number)) return number;
  return html`<span class="u69 upside" title=${t('Underlined: it reads differently upside down')}>${number}</span>`;
}

export function swatch(code: string | undefined) {
  // A code that colourCode turns into nothing shows no swatch at all. The left-to-right `bdi`
  // keeps the code's own direction inside right-to-left text.
  if (!colourCode(code)) return nothing;
  return html`<i class="sw swatch" style="--c:${swatchFill(code)}"></i> <bdi dir="ltr">${colourCode(code)}</bdi>`;
}

export function clBadge({ cl }: WireRow) {
  // Any class other than these two, an empty one included, gets no badge.
  if (cl === 'bridge')
    return html`<span class="wcl chip note" title=${t('A bridge between two terminals')}>${t('Bridge')}</span>`;
  if (cl === 'pe') return html`<span class="wcl pe chip go" title=${t('A protective earth wire')}>PE</span>`;
  return nothing;
}
