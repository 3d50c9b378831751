// The live screens' line to the server, which keeps the live documents.
import type { BridgeResult } from '../../bridge/contract.ts';
import type { CodocPosts, CodocQueries } from '../../codoc/service.ts';
import { call, pathWith } from './app.ts';
import { errOf } from './texts.ts';

export function cdGet<Name extends keyof CodocQueries>(name: Name, ask: CodocQueries[Name]['ask']) {
  const answer = call('codoc', { m: 'GET', path: pathWith(`codoc/${name}`, ask) });
  return answer as Promise<BridgeResult<CodocQueries[Name]['answer']>>;
}

/** `background`: nobody waits for it. */
export function cdPost<Name extends keyof CodocPosts>(
  name: Name,
  body: CodocPosts[Name]['ask'],
  background = false,
) {
  const answer = call('codoc', { m: 'POST', path: `codoc/${name}`, body, bg: background ? 1 : 0 });
  return answer as Promise<BridgeResult<CodocPosts[Name]['answer']>>;
}

/** The server's sentence for a refusal, else the English fallback in the screen's language. */
export const cdErr = (
  answer: BridgeResult<object>,
  fallback = 'The live document is busy — try again in a moment.',
): string => errOf(answer, fallback);
