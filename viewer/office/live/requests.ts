// The live screens' requests that the person waits for: they reject with what the person is to be told.
import type { CodocPosts, CodocQueries } from '../../codoc/service.ts';
import { CHECK_FIRST, noVerdict } from '../../kit/failure.ts';
import { err } from '../base/errors.ts';
import { cdErr, cdGet, cdPost } from '../base/live-server.ts';
import { t } from '../base/texts.ts';
import { allSent } from '../saving/live.ts';
import { S } from '../state.ts';

/** What to say of a change that the server refused, or of which nobody knows whether it was made. */
export const refusal = (answer: Parameters<typeof cdErr>[0]): Error =>
  err(noVerdict(answer) ? t(CHECK_FIRST) : cdErr(answer));

export async function cdRead<Name extends keyof CodocQueries>(name: Name, ask: CodocQueries[Name]['ask']) {
  const answer = await cdGet(name, ask);
  if (!answer.ok) throw err(cdErr(answer));
  return answer;
}

/**
 * Changes something on the server, after all that was typed here: that belongs to a version, and leaving would lose it.
 * The open document learns of the change at once, also when the answer was lost.
 */
export async function cdChange<Name extends keyof CodocPosts>(name: Name, body: CodocPosts[Name]['ask']) {
  const { co } = S;
  if (co && !co.S.stopped && co.S.pending()) await allSent(co);
  const answer = await cdPost(name, body);
  co?.S.schedule(0);
  if (!answer.ok) throw refusal(answer);
  return answer;
}
