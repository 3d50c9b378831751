/*
 * Turns a finished lighting result into the texts and table rows the page shows. It only formats:
 * main.ts passes in the result and arrangements, then places what comes back by element id.
 */
import type { Metric } from '../frame/blocks.ts';
import { html, type Markup } from '../frame/markup.ts';
import { fixed, shortest } from '../frame/numbers.ts';
import { type Arrangement, excess, type LightingResult, withinLimit } from './compute.ts';
import { spaceData } from './tables.ts';

type Numbers = Pick<Metric, 'value' | 'unit'> & { sub: string };

/** The numbers of the six cards that stand in the page. */
export function metrics(r: LightingResult): Record<string, Numbers> {
  // Comes as text that already carries a minus when the target is missed, so only the plus has to
  // be added: 511 lux for a target of 500 reads +2%.
  const percent = excess(r);
  return {
    roomIndex: { value: fixed(r.K, 2), sub: `K=${fixed(r.K, 2)}, Hm=${fixed(r.Hm, 2)}m` },
    utilisation: { value: fixed(r.UF, 3), sub: 'From K & reflectance table' },
    luminaires: { value: String(r.N), sub: 'N = ⌈Em×A / (Φ×UF×MF)⌉' },
    achieved: {
      value: fixed(r.Ea, 0),
      unit: 'lux',
      sub: `Target: ${r.Em} lux | ${percent.startsWith('-') ? '' : '+'}${percent}%`,
    },
    connected: { value: shortest(r.Wtotal), unit: 'W', sub: `${r.N} × ${r.watts}W` },
    density: { value: fixed(r.LPD, 1), sub: `W/m² over ${fixed(r.A, 0)} m²` },
  };
}

/** How the lighting power density compares with the guide and the limit of the space. */
export function benchmark(r: LightingResult): Markup {
  const { name, en12464, ashrae } = spaceData[r.spaceType];
  // The same test decides the status tag in main.ts, so tag and table agree.
  const status = withinLimit(r) ? html`<b class="good">✓ Pass</b>` : html`<b class="review">! Review</b>`;
  return html`<tr><td class="name">${name}</td><td class="rating">${fixed(r.LPD, 1)} W/m²</td><td>${en12464} W/m²</td><td>${ashrae} W/m²</td><td>${status}</td></tr>`;
}

/** The first five arrangements. */
export function arrangementRows(list: readonly Arrangement[]): Markup {
  if (list.length === 0) return html`<tr><td class="none" colspan="6">No arrangement found</td></tr>`;
  // Cut but not sorted here, so the order of the list decides which arrangements appear. Its first
  // entry is also the one main.ts draws.
  const rows = list
    .slice(0, 5)
    .map(
      ({ r, c, total, sx, sy, Ea }) =>
        html`<tr><td class="long">${r} rows × ${c} cols</td><td>${r}</td><td>${c}</td><td class="total">${total}</td><td>${sx}m × ${sy}m</td><td>${fixed(Ea, 0)} lux</td></tr>`,
    );
  return html`${rows}`;
}
