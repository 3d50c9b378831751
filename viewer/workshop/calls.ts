// The workshop's calls to the app. The bridge waits for ever, and one answer that never comes would stop the queue of
// taps, the polls or a page for the rest of the shift. So questions to the server end here as the app's own time-outs do.
import { type ActionCall, type ActionList, actionsOf } from '../bridge/actions.ts';

/** Well beyond the time after which the app gives up by itself. */
export const GIVE_UP_MS = 90_000;

/** These answer when the user comes back from another screen, or after a download of any length. */
const OPEN_ENDED = ['pdf', 'show3d', 'route3d', 'wsn_open', 'wsn_file', 'catalogue', 'glb'];

export function workshopCalls<List extends ActionList<List>>(): ActionCall<List> {
  const call = actionsOf<List>();
  return (action, ...rest) => {
    const answer = call(action, ...rest);
    if (OPEN_ENDED.includes(action)) return answer;
    return new Promise((settle) => {
      const timer = setTimeout(() => settle({ ok: false, code: 'timeout' }), GIVE_UP_MS);
      void answer.then(settle).finally(() => clearTimeout(timer));
    });
  };
}
