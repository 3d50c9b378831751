// Unsaved work when a panel is left. The editor's draft keeps it on the device, so closing the window asks nothing: only
// where drafts cannot be stored, as in a web view without local storage, it would be lost.
import { ed, edCall } from './editor-calls.ts';
import type { ShellState } from './state.ts';

/** Runs the action, after a question when it would drop unsaved work. */
export function confirmLeave({ dirty, host, T }: ShellState, action: () => void): void {
  if (dirty)
    host.confirm(T('You have unsaved changes. Leave this panel?'), action, { title: T('Unsaved changes') });
  else action();
}

/** Tells the app when leaving the page would lose work, so that it asks before it leaves by itself. */
export function tellUnsaved(S: ShellState): void {
  const atRisk = S.dirty && S.canEdit && ed(S)?.keepsDrafts === false;
  if (atRisk === S.atRisk) return;
  S.atRisk = atRisk;
  S.host.setDirty?.(atRisk);
}

/** False when the user is asked first; a Yes closes the window. */
export function mayClose(S: ShellState): boolean {
  if (!S.dirty || !S.canEdit || edCall(S, 'keepDraft') !== false) return true;
  confirmLeave(S, () => {
    S.dirty = false;
    tellUnsaved(S);
    S.win.close();
  });
  return false;
}
