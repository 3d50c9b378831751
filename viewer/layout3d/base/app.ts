// The page's calls to the app, and its log.
import { timedActionsOf } from '../../bridge/time-limit.ts';
import type { Layout3dActions } from '../actions.ts';

/** Runs one of the page's actions in the app; see `VaroBridge.call`. */
export const call = timedActionsOf<Layout3dActions>({
  openEnded: [
    'l3d_remove',
    'l3d_restore',
    'l3d_gshare',
    'l3d_datasheet',
    'screenshot',
    'busbar_bend',
    'wiring_pdf',
  ],
});

/** Writes one line to the app's log. */
export function log(text: string): void {
  window.VaroBridge.log(`[l3d] ${text}`);
}
