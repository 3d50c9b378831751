// Small pieces of markup that several regions use.
import { Directive, directive, type ElementPart } from 'lit-html/directive.js';
import { html, nothing, type TemplateResult } from '../../kit/markup.ts';
import type { InstallRow } from '../record.ts';
import { F } from '../state.ts';
import { t } from './texts.ts';

class Tip extends Directive {
  render(_what: string, _why?: string) {
    return nothing;
  }

  override update({ element }: ElementPart, [what, why]: [string, string?]) {
    const title = why ? `${t(what)} — ${t(why)}` : t(what);
    if (element.getAttribute('title') !== title) {
      element.setAttribute('title', title);
      element.setAttribute('aria-label', t(what));
    }
    return nothing;
  }
}

/**
 * A control's hint, from English texts: `<button ${tip(what, why)} ?disabled=${!!why}>`. The title has the reason too,
 * the accessible label only what the control does.
 */
export const tip = directive(Tip);

export const NOT_A_TECHNICIAN = 'Only a technician with “Install one by one” can mark this.';
export const NOTE_TIP = 'Write a note or report a problem about this item (N)';

/** A spinner followed by a text that is looked up already. */
export const spin = (text = ''): TemplateResult =>
  html`<span class="spin" role="status"><i class="ring"></i>${text}</span>`;

/** A tag, number or date that reads left to right in Arabic too. */
export const leftToRight = (value: string | number): TemplateResult => html`<bdi dir="ltr">${value}</bdi>`;

/** Full screen, for a pane's tools; `look` is its class. The layout keeps it pressed while Full screen is on. */
export const fullScreenButton = (look = ''): TemplateResult =>
  html`<button class=${look} data-a="focus" aria-pressed=${F.focus}
    ${tip('Show only the work area and the buttons (press again to bring the rest back)')}>⛶</button>`;

export function datasheetButton(row: InstallRow, look = 'key slim'): TemplateResult {
  let why = '';
  if (!row.pn?.length) why = 'This item has no part number.';
  else if (!F.exportId) why = 'The datasheet is not available here.';
  return html`<button class=${look} data-a="cat" ?disabled=${!!why} ${tip('Open the datasheet of this part', why)}>
    📄 <span>${t('Datasheet')}</span></button>`;
}
