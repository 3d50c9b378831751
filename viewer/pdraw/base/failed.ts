// What stands in a window that could not read what it shows.
import { html } from '../../kit/markup.ts';
import { smallIcon } from './icons.ts';
import type { Translate } from './texts.ts';

export const failedHtml = (T: Translate, text: string, again: () => void) =>
  html`<div class="state wrong" role="alert"><b>${text}</b>
    <button class="key main" @click=${again}>${smallIcon('refresh')}${T('Try again')}</button></div>`;
