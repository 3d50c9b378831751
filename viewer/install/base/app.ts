// The screen's way to the app: its actions, its log, and the flag for unsent work.
import { workshopCalls } from '../../workshop/calls.ts';
import { createDirtyFlag } from '../../workshop/feedback.ts';
import type { InstallActions } from '../actions.ts';

/** Runs one of the screen's actions in the app; see `VaroBridge.call`. */
export const call = workshopCalls<InstallActions>();

/** Writes one line to the app's log. */
export function log(text: string): void {
  window.VaroBridge.log(`[inst] ${text}`);
}

/** Says whether work of one kind is unsent: `setUnsent('marks', true)`. The app then warns before it is left. */
export const setUnsent = createDirtyFlag();
