// What all decisions share: the busy state with its steps, progress and errors, and the pieces of their sheets.
import './decisions.css';
import type { ProgressCallback } from '../../bridge/contract.ts';
import type { IconName } from '../../kit/icons.ts';
import { html, nothing } from '../../kit/markup.ts';
import { setBusy, sheet } from '../base/sheet.ts';
import { ic, t } from '../base/texts.ts';
import { emit } from '../events.ts';
import { backup, clearDraft } from '../marking/changes.ts';
import { countText, markedPages } from '../marking/marks.ts';
import { setMarkup } from '../marking/tools.ts';
import { cfg, S } from '../state.ts';

/** The step that the button of the open sheet shows while it works; '' while it waits for a tap. */
let step = '';

/** Names the step that runs now. The first one makes the screen busy. */
export function begin(text: string): void {
  if (!S.busy) {
    setBusy(true);
    sheet.error('');
  }
  step = text;
  sheet.paint();
}

/** Nothing runs any more; an error stays in the sheet, and the button can be pressed again. */
export function end(error = ''): void {
  step = '';
  setBusy(false);
  sheet.progress('');
  sheet.error(error);
}

/** Shows the app's progress reports in the sheet. */
export const onProgress: ProgressCallback = (text, percent) => sheet.progress(text, percent);

/** A decision arrived with the user's work in it: nothing is left to send. */
export function sent(): void {
  // First, or the sheet would slide away asking for the marks that have just been sent.
  sheet.close(true);
  clearDraft();
  end();
}

/** The submittal was approved or declined here: its status says so, and the buttons for it go. */
export function decided(status: 'Approved' | 'Declined'): void {
  S.status = status;
  S.decided = true;
  emit('statusChanged');
  emit('rightsChanged');
}

/** Writes why a decision failed to the app's log. */
export function logFailure(what: string, failure: unknown): void {
  window.VaroBridge.log(`${what} failed: ${failure instanceof Error ? failure.message : failure}`);
}

// What the decisions' sheets are made of.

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
export function textField(field: 'note' | 'reason', label: string, most: number, placeholder = '') {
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

interface MainButton {
  label: string;
  icon: IconName;
  look: 'go' | 'stop' | 'main';
  run(): void;
  /** Something else has to end first. */
  waits?: boolean;
}

/** Cancel, and the button that does it: while it works it shows the step. */
export function buttons({ label, icon, look, run, waits }: MainButton) {
  return html`<button class="key" data-x ?disabled=${S.busy} @click=${() => sheet.close()}><span class="word">${t('Cancel')}</span></button>
    ${
      step
        ? html`<button class="key grow busy" disabled aria-busy="true"><i class="ring"></i><span class="word">${step}</span></button>`
        : html`<button class="key grow ${look}" ?disabled=${waits} @click=${run}>${ic(icon, 20)}<span class="word">${t(label)}</span></button>`
    }`;
}
