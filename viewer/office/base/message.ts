// The message layer over the stage: what is being opened, or why it could not be.
import { html, nothing, render, type TemplateResult } from '../../kit/markup.ts';
import { S } from '../state.ts';
import { log } from './app.ts';
import { sign } from './buttons.ts';
import { isLive } from './document.ts';
import { OwnError } from './errors.ts';
import { $ } from './page.ts';
import { convOk } from './reasons.ts';
import { t } from './texts.ts';

function show(content: TemplateResult, role: 'status' | 'alert'): void {
  const state = Object.assign(document.createElement('div'), { className: 'state' });
  state.setAttribute('role', role);
  render(content, state);
  $('msg').replaceChildren(state);
  $('msg').hidden = false;
}

/** A spinner and an English text. */
export const say = (text: string): void => show(html`<i class="ring"></i><span>${t(text)}</span>`, 'status');

export function hideMsg(): void {
  $('msg').hidden = true;
}

const wayOut = (command: string, look: string, character: string, label: string, tip: string) =>
  html`<button class="key ${look}" data-a=${command} title=${t(tip)}>${character ? sign(character) : nothing}${t(label)}</button>`;

function waysOut(): TemplateResult {
  const close = (look: string) => wayOut('close', look, '', 'Close', 'Close this screen');
  if (S.src.kind === 'letter' || isLive()) return close('main');
  return html`${wayOut('openwith', 'main', '↗', 'Open with another app', 'Open this file in another app on the phone')}
    ${convOk() ? wayOut('pdf', '', '📄', 'Preview as PDF', 'See the file as a PDF (made by the server)') : nothing}
    ${close('bare')}`;
}

/** The failure view, with a text in the screen's language. */
export function fail(text: string, error?: unknown): void {
  const detail = error instanceof Error && !(error instanceof OwnError) ? error.message.slice(0, 220) : '';
  show(
    html`<span class="big">⚠</span><b>${text}</b>${detail ? html`<small dir="ltr">${detail}</small>` : nothing}${waysOut()}`,
    'alert',
  );
  log(`fail: ${text}${detail && ` / ${detail}`}`);
}
