// What every decision does the same way: the busy state, the step on its key, progress, errors, and the end.
import { actionsOf } from '../../bridge/actions.ts';
import type { ProgressCallback } from '../../bridge/contract.ts';
import type { SubmittalActions } from '../actions.ts';
import { clearDraft } from '../marking/changes.ts';
import { setBusy } from '../shell/busy.ts';
import { paintStatus, renderActs } from '../shell/screen.ts';
import { sheet } from '../shell/sheet.ts';
import { S } from '../state.ts';

/** Sends an action to the app. */
export const call = actionsOf<SubmittalActions>();

/** The step that the key of the open sheet shows while it works; '' while it waits for a tap. */
export let step = '';

/** Names the step that runs now. The first one makes the screen busy. */
export function begin(text: string): void {
  if (!S.busy) {
    setBusy(true);
    sheet.error('');
  }
  step = text;
  sheet.paint();
}

/** Nothing runs any more; an error stays in the sheet, and the key can be pressed again. */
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

/** The submittal was approved or declined here: its status says so, and the keys for it go. */
export function decided(status: 'Approved' | 'Declined'): void {
  S.status = status;
  S.decided = true;
  paintStatus();
  renderActs();
}

/** Writes why a decision failed to the app's log. */
export function logFailure(what: string, failure: unknown): void {
  window.VaroBridge.log(`${what} failed: ${failure instanceof Error ? failure.message : failure}`);
}
