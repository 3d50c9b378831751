// The head of most results: tags that say what was calculated, the metric cards, the alerts.
import { type Alert, type Metric, metricCard, printButton } from './blocks.ts';
import { write, writeAlerts } from './dom.ts';
import { html, type Markup } from './markup.ts';

export interface Report {
  tags: readonly string[];
  metrics: readonly Metric[];
  alerts: readonly Alert[];
}

/** The head as it stands in the page before anything was calculated. */
export const reportHead = (): Markup =>
  html`<section class="card"><div class="results-header"><span class="tags" id="tags"></span>${printButton('🖨 Print')}</div><div class="metrics-grid" id="metrics"></div></section>
<div class="alerts" id="alerts"></div>`;

/** Writes a calculation's tags, cards and alerts in place of the last ones. */
export function writeReport({ tags, metrics, alerts }: Report): void {
  write('tags', html`${tags.map((text) => html`<span class="tag">${text}</span>`)}`);
  write('metrics', html`${metrics.map((metric) => metricCard(metric))}`);
  writeAlerts('alerts', alerts);
}
