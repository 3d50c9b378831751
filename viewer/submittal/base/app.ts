// The screen's calls to the app.
import { timedActionsOf } from '../../bridge/time-limit.ts';
import type { SubmittalActions } from '../actions.ts';

export const call = timedActionsOf<SubmittalActions>({
  openEnded: ['share', 'whatsapp', 'open', 'open_wiring', 'openUrl', 'info', 'minimize'],
  pickers: ['ccr_attach'],
});
