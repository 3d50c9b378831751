// Blocks of the results as markup: cards, metric cards, alerts, tables, diagram areas.
import { html, type Markup, type Piece } from './markup.ts';
import { title } from './symbols.ts';

/** A titled card. `icon` stands apart from the title, so that the title can be translated. */
export function card(icon: string, name: string, body: Piece): Markup {
  return html`<section class="card"><h2 class="card-title"><span class="icon">${icon}</span><span>${name}</span></h2>${body}</section>`;
}

export interface Metric {
  label: string;
  kind: 'primary' | 'success' | 'warning' | 'danger' | 'accent' | 'info' | 'teal';
  value?: string;
  unit?: string;
  sub?: string | Markup;
}

/** A result as a card. With an id it stands in the page from the start and `fillMetric` writes its numbers. */
export function metricCard({ label, kind, value, unit, sub }: Metric, id?: string): Markup {
  const own = (part: string) => id && html` id="${id}${part}"`;
  return html`<div class="metric-card ${kind}"${own('')}><div class="metric-label">${id ? label : title(label)}</div><div class="metric-value"><span${own('Value')}>${value}</span> <span class="metric-unit"${own('Unit')}>${unit}</span></div><div class="metric-sub"${own('Sub')}>${sub}</div></div>`;
}

export interface Alert {
  kind: 'warning' | 'danger' | 'success' | 'info';
  icon: string;
  text: string | Markup;
}

export function alertBox({ kind, icon, text }: Alert): Markup {
  return html`<div class="alert alert-${kind}"><span class="alert-icon">${icon}</span><span>${text}</span></div>`;
}

/** A full-width table. Rows come as `<tr>` markup; classes for cells: `name`, `rating`, `note`. */
export function componentTable(headings: readonly string[], rows: Piece, id?: string): Markup {
  return html`<div class="table-scroll"><table class="comp-table"><thead><tr>${headings.map((text) => html`<th>${text}</th>`)}</tr></thead><tbody${id && html` id="${id}"`}>${rows}</tbody></table></div>`;
}

/** An area for one drawing: a canvas `{id}`, or an empty box `{id}` that a vector drawing is written into. */
export function diagramArea(id: string, kind: 'canvas' | 'vector'): Markup {
  return kind === 'canvas'
    ? html`<div class="diagram-container"><canvas id="${id}"></canvas></div>`
    : html`<div class="diagram-container" id="${id}"></div>`;
}

/** The Print button of a results header. */
export function printButton(text: string): Markup {
  return html`<button type="button" class="print-btn" onclick="print()">${text}</button>`;
}
