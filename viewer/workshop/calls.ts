// The workshop's calls to the app. One answer that never comes would stop the queue of taps, the polls or a page for the
// rest of the shift.
import type { ActionCall, ActionList } from '../bridge/actions.ts';
import { timedActionsOf } from '../bridge/time-limit.ts';

/** A technician waits no longer: well beyond the time after which the app gives up on a tap or a list by itself. */
const GIVE_UP_MS = 90_000;

/** These answer when the user comes back from another screen, or after a download of any length. */
const OPEN_ENDED = ['pdf', 'show3d', 'route3d', 'wsn_open', 'wsn_file', 'catalogue', 'glb'];

export const workshopCalls = <List extends ActionList<List>>(): ActionCall<List> =>
  timedActionsOf<List>({ openEnded: OPEN_ENDED as (keyof List & string)[], ms: GIVE_UP_MS });
