import { type Alert, type Metric, metricCard } from './blocks.ts';
import { write, writeAlerts } from './dom.ts';
import { html } from './markup.ts';

export interface Report {
  tags: readonly string[];
  metrics: readonly Metric[];
  alerts: readonly Alert[];
}

/** Writes a calculation's tags, cards and alerts into the report head, in place of the last ones. */
export function writeReport({ tags, metrics, alerts }: Report): void {
  write('tags', html`${tags.map((text) => html`<span class="tag">${text}</span>`)}`);
  write('metrics', html`${metrics.map((metric) => metricCard(metric))}`);
  writeAlerts('alerts', alerts);
}
