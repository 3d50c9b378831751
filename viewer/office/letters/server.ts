// The letters' line to the server, and the sentences that come back on it.
import type { BridgeResult } from '../../bridge/contract.ts';
import { noVerdict } from '../../kit/failure.ts';
import type { LetterPosts, LetterQueries } from '../actions.ts';
import { call, pathWith } from '../base/app.ts';
import { err } from '../base/errors.ts';
import { errOf, t, texts } from '../base/texts.ts';

export function lGet<Name extends keyof LetterQueries>(name: Name, ask: LetterQueries[Name]['ask']) {
  const answer = call('letters', { m: 'GET', path: pathWith(`letters/${name}`, ask) });
  return answer as Promise<BridgeResult<LetterQueries[Name]['answer']>>;
}

export function lPost<Name extends keyof LetterPosts>(name: Name, body: LetterPosts[Name]['ask']) {
  const answer = call('letters', { m: 'POST', path: `letters/${name}`, body });
  return answer as Promise<BridgeResult<LetterPosts[Name]['answer']>>;
}

/** A sentence that the server sent in one language or in both, in the screen's. */
export const inOwnLanguage = (english = '', arabic = ''): string =>
  (texts.language === 'ar' && arabic) || t(english ?? '');

/** The error of an action that changes something on the server; both texts are English. */
export const notDone = (answer: BridgeResult<object>, perhapsDone: string, failed: string): Error =>
  err(noVerdict(answer) ? t(perhapsDone) : errOf(answer, failed));
