// The page's elements and what every part shows in them: the toast, the sheet, the big tick and the message panel.
import './page.css';
import { html, nothing, render, type TemplateResult } from '../../kit/markup.ts';
import { createSheet } from '../../kit/sheet.ts';
import { createWorkshopToast, flashTick } from '../../workshop/feedback.ts';
import { t } from './texts.ts';

/** An element of index.html. */
export const $ = (id: string): HTMLElement => document.getElementById(id)!;

export const toast = createWorkshopToast($('toast'));

export const sheet = createSheet($('sheetwrap'), {
  t,
  log: (line) => window.VaroBridge.log(`[wire] ${line}`),
});

/** Closes the open sheet; false when there is none. */
export function closeSheet(): boolean {
  if (!sheet.now) return false;
  sheet.close();
  return true;
}

export const fx = () => flashTick($('fx'));

type Message = TemplateResult | '';

let aboutPage: Message = '';
let aboutList: Message = '';

function paintMessage(): void {
  const message = aboutList || aboutPage;
  $('msg').hidden = !message;
  render(message ? html`<div class="state card" role="status">${message}</div>` : nothing, $('msg'));
}

/** Shows a message about the page picture over the drawing; '' takes it away. */
export function showMsg(message: Message): void {
  aboutPage = message;
  paintMessage();
}

/** Shows a message about the wire list. It covers one about the page, so a late picture cannot take it away. */
export function showNotice(message: Message): void {
  aboutList = message;
  paintMessage();
}

/** A button of a message, for one of the `data-a` commands. `words` are given in English. */
export const messageButton = (command: string, words: string, sign = '', look = '') =>
  html`<button class="key ${look}" data-a=${command}>${sign} <span class="word">${t(words)}</span></button>`;

export const pdfBtn = () => messageButton('pdf', 'Open the full PDF', '📄');
