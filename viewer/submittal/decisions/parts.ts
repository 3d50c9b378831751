// What the decisions' sheets are made of.
import './decisions.css';
import type { IconName } from '../../kit/icons.ts';
import { html, nothing } from '../../kit/markup.ts';
import { backup } from '../marking/changes.ts';
import { countText, markedPages } from '../marking/marks.ts';
import { setMarkup } from '../marking/tools.ts';
import { sheet } from '../shell/sheet.ts';
import { ic, t } from '../shell/texts.ts';
import { cfg, S } from '../state.ts';
import { step } from './work.ts';

/** "3 marks on 2 pages", when there are marks. */
export const summary = () =>
  S.marks.length
    ? html`<p class="summary">${ic('pen', 18)}<span>${countText(S.marks.length, markedPages().length)}</span></p>`
    : nothing;

/** The way to the marking tools, for sheets that came too early. */
export function toMarkup(label: string) {
  const go = () => {
    sheet.close();
    setMarkup(true);
  };
  return cfg.can.markup && !S.marks.length
    ? html`<button class="key" ?disabled=${S.busy} @click=${go}>${ic('pen', 20)}<span class="word">${t(label)}</span></button>`
    : nothing;
}

/** A text of the user that is kept on the device while it is typed. */
export function words(field: 'note' | 'reason', label: string, most: number, placeholder = '') {
  const typed = (event: Event) => {
    S[field] = (event.target as HTMLTextAreaElement).value;
    backup();
    sheet.error('');
  };
  return html`<label class="field">${t(label)}
    <textarea rows="4" maxlength=${most} dir="auto" placeholder=${placeholder && t(placeholder)} .value=${S[field]}
      @input=${typed}></textarea>
  </label>`;
}

interface Deed {
  label: string;
  icon: IconName;
  look: 'go' | 'stop' | 'main';
  run(): void;
  /** Something else has to end first. */
  waits?: boolean;
}

/** Cancel, and the key that does it: while it works it shows the step. */
export function keys({ label, icon, look, run, waits }: Deed) {
  return html`<button class="key" data-x ?disabled=${S.busy} @click=${() => sheet.close()}><span class="word">${t('Cancel')}</span></button>
    ${
      step
        ? html`<button class="key grow busy" disabled aria-busy="true"><i class="ring"></i><span class="word">${step}</span></button>`
        : html`<button class="key grow ${look}" ?disabled=${waits} @click=${run}>${ic(icon, 20)}<span class="word">${t(label)}</span></button>`
    }`;
}
