// The screen's calls to the app.
import { actionsOf } from '../../bridge/actions.ts';
import type { SubmittalActions } from '../actions.ts';

export const call = actionsOf<SubmittalActions>();
