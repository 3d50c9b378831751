// The wires of one duct, over the whole stage.
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import type { Texts } from '../../kit/texts.ts';
import type { DuctSummary, RouteWire } from '../../scene/route-record.ts';
import { swatchFill } from '../../wires/colours.ts';
import { sizeText } from './card.ts';
import { nameShort } from './wire.ts';

/** A wire of the duct with its place in the document. */
export interface DuctWire {
  index: number;
  wire: RouteWire;
}

/** The open list. */
export interface DuctList {
  duct: DuctSummary;
  wires: readonly DuctWire[];
  /** What was typed into the search field. */
  query: string;
}

/** The wires whose ends, size and colour hold every word of the search, in any order. */
export function found({ wires, query }: DuctList): readonly DuctWire[] {
  const words = query.trim().toUpperCase().split(/\s+/).filter(Boolean);
  return wires.filter(({ wire: { fs, ts, sizeMm2, colour } }) => {
    const text = [fs, ts, sizeMm2, colour].join(' ').toUpperCase();
    return words.every((word) => text.includes(word));
  });
}

export function listView(t: Texts['t'], list: DuctList, search: (query: string) => void): TemplateResult {
  const { fillPercent, name } = list.duct;
  const known = fillPercent !== null && fillPercent !== undefined;
  const wires = found(list);
  return html`<header>
      <h2>${t('Wires in %n', { n: nameShort(name) })}</h2>
      <button class="key bare icon-only" data-wr="lx" title=${t('Close')} aria-label=${t('Close')}>✕</button>
    </header>
    <p class="wr3-note">${known ? t('Fill: %n %', { n: Math.round(fillPercent) }) : t('The fill is not known yet for this duct.')}</p>
    <input class="search" type="search" dir="ltr" placeholder=${t('Search From, To, size, colour…')}
      aria-label=${t('Search From, To, size, colour…')} .value=${list.query}
      @input=${({ target }: InputEvent) => search((target as HTMLInputElement).value)} />
    <ul class="rows">${wires.map((one) => item(t, one))}</ul>
    ${wires.length === 0 ? html`<p class="wr3-note">${t('No wire is listed in this duct.')}</p>` : nothing}`;
}

const item = (t: Texts['t'], { index, wire }: DuctWire) => html`<li>
  <span class="what"><b><span class="ltr">${wire.fs || '—'} → ${wire.ts || '—'}</span></b>
    <small class="sub"><span class="ltr">${sizeText(wire)}</span> <i class="swatch" style="--c:${swatchFill(wire.colour)}"></i> ${wire.colour}</small></span>
  <button class="key slim" data-wr-show=${index}>${t('Show')}</button>
</li>`;
