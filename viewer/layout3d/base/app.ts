// The page's calls to the app, and its log.
import { actionsOf } from '../../bridge/actions.ts';
import type { Layout3dActions } from '../actions.ts';

/** Runs one of the page's actions in the app; see `VaroBridge.call`. */
export const call = actionsOf<Layout3dActions>();

/** Writes one line to the app's log. */
export function log(text: string): void {
  window.VaroBridge.log(`[l3d] ${text}`);
}
