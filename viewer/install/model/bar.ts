// The 3D pane's markup: its bar, its stage, and the message that covers the stage.
import './pane.css';
import { html, nothing, render, type TemplateResult } from '../../kit/markup.ts';
import { fullScreenButton, tip } from '../base/controls.ts';
import { el } from '../base/elements.ts';
import { t } from '../base/texts.ts';
import { D3 } from './state.ts';

let message: TemplateResult | null = null;

/** The element that the view's canvas fills. It is there once the bar was drawn. */
export const stage = (): HTMLElement => document.getElementById('d3stage')!;

function button(action: string, label: unknown, hint: string, pressed?: boolean): TemplateResult {
  const why = D3.ready ? '' : 'Please wait — this is still working.';
  return html`<button class="key slim" data-d3=${action} aria-pressed=${pressed ?? nothing} ?disabled=${!!why}
    ${tip(hint, why)}>${label}</button>`;
}

export function d3Bar(): void {
  render(
    html`<div id="d3bar" class="bar">
        ${button('all', t('Show all'), 'Show every part at full strength (press again to fade the others)', !D3.solo)}
        ${button('doors', t('Doors'), 'Show or hide the doors', D3.doors)}
        ${button('edges', t('Edges'), 'Show or hide the edge lines', D3.V?.edgesOn ?? false)}
        ${button('frame', html`🎯 <span>${t('Frame')}</span>`, "Look at this item's surface again")}
        ${fullScreenButton('key slim')}
      </div>
      <div class="desk">
        <div id="d3stage"></div>
        <div id="d3msg" ?hidden=${!message}>${message ? html`<div class="state">${message}</div>` : nothing}</div>
      </div>`,
    el('d3'),
  );
}

/** Shows a message in place of the view; null takes it away. */
export function d3Msg(markup: TemplateResult | null): void {
  message = markup;
  d3Bar();
}

export const d3Retry = (): TemplateResult =>
  html`<button class="key main" data-d3="retry" ${tip('Load the 3D again')}>↻ <span>${t('Try again')}</span></button>`;
