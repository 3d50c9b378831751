// Titles are shown in capitals. Units and symbols in them are not: capitals would turn a milliohm into a megohm.
import { html, type Markup } from './markup.ts';

const SYMBOL =
  /(mΩ(?:\/m)?|W\/m²|mm²|μF|k(?:VAR|VA|W|A)\b|\((?:m|ip)\)|\bI(?:k\d|th|max|min|[bfsz])\b|\b(?:Qc|Kh|Rg)\b)/;

/** A title whose units and symbols keep their case. */
export function title(text: string): Markup {
  // Splitting by a group keeps the group: every second part is a symbol.
  const parts = text.split(SYMBOL);
  return html`${parts.map((part, i) => (i % 2 === 1 ? html`<span class="symbol">${part}</span>` : part))}`;
}

/** Does the same to the titles that stand in the page. They are one text each until the Arabic switch has run. */
export function keepSymbols(): void {
  for (const element of document.querySelectorAll('.metric-label, .comp-table th')) {
    element.innerHTML = title(element.textContent ?? '').text;
  }
}
