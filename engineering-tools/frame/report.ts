// The head of most results: tags that say what was calculated, the metric cards, the alerts.
import { printButton } from './blocks.ts';
import { html, type Markup } from './markup.ts';

/** The head as it stands in the page before anything was calculated; `writeReport` fills it. */
export const reportHead = (): Markup =>
  html`<section class="card"><div class="results-header"><span class="tags" id="tags"></span>${printButton('🖨 Print')}</div><div class="metrics-grid" id="metrics"></div></section>
<div class="alerts" id="alerts"></div>`;
