// The tool's calls of the server, which go through the app.
import { actionsOf } from '../../bridge/actions.ts';
import type { ProgressCallback } from '../../bridge/contract.ts';
import { GIVE_UP_MS, within } from '../../bridge/time-limit.ts';
import { noVerdict } from '../../kit/failure.ts';
import type { DrawingActions } from '../actions.ts';
import type { ApiOptions, ApiResult } from '../base/host.ts';
import { errText } from '../base/texts.ts';
import { isObj, up } from '../base/values.ts';
import { confirm } from './question.ts';
import { t, texts } from './texts.ts';

export const call = actionsOf<DrawingActions>();

/** Characters. A longer body travels as bytes. */
const LONGEST_INLINE_BODY = 200_000;

const BUSY_RETRY_MS = 600;

/** A write may carry megabytes, or have Orvel generate the whole panel again. */
const READ_LIMIT_MS = 90_000;
const WRITE_LIMIT_MS = GIVE_UP_MS;

/**
 * With GET a body is dropped, even when one is given. A string goes out as it is, and anything
 * else as JSON. Because the function is async, a failure of `JSON.stringify` becomes a rejection,
 * which `api` catches.
 */
async function send(path: string, method: string, body: ApiOptions['body'], onProgress: ProgressCallback) {
  if (method === 'GET' || body == null) return call('api', { path, method }, null, onProgress);
  const text = typeof body === 'string' ? body : JSON.stringify(body);
  if (text.length <= LONGEST_INLINE_BODY) return call('api', { path, method, body: text }, null, onProgress);
  const bytes = { body: new TextEncoder().encode(text) };
  // `body_slot` names the key in `bytes` that holds the body.
  return call('api', { path, method, body_slot: 'body' }, bytes, onProgress);
}

/** Orvel works on one panel of a user at a time. */
function wantsRetry(busy: object): Promise<boolean> {
  const fallback = 'Orvel is busy with another panel in your session — try again in a moment.';
  return new Promise((resolve) => {
    const cancel = () => resolve(false);
    confirm(
      errText({ lang: texts.language }, busy, fallback),
      () => setTimeout(resolve, BUSY_RETRY_MS, true),
      {
        title: t('Orvel is busy'),
        no: t('Cancel'),
        yes: t('Try again'),
        onNo: cancel,
        onReplaced: cancel,
      },
    );
  });
}

export async function api(path: string, options: ApiOptions = {}): Promise<ApiResult> {
  const method = up(options.method) || 'GET';
  const ms = method === 'GET' ? READ_LIMIT_MS : WRITE_LIMIT_MS;
  // The catch sits inside the time limit, so a failed call ends at once as a result with `ok:
  // false`.
  const answer = await within({ ms }, (onProgress) =>
    send(path, method, options.body, onProgress).catch((failure) => ({ ok: false, error: String(failure) })),
  );
  // Reached when the time is up, and also when the answer is no object, such as a plain string.
  if (!isObj(answer))
    return { ok: false, code: 'timeout', error: 'No answer', error_ar: 'لم يصل ردّ', noAnswer: true };
  const result = answer as ApiResult;
  // `noAnswer` marks results that do not tell whether the server did the work. A refusal such as
  // `forbidden` passes unchanged.
  if (noVerdict(result) || result.code === 'no_app') return { ...result, noAnswer: true };
  // The repeat goes through `api` again, so an answer that is still busy asks the user again. The
  // first caller waits through all rounds and gets the last answer; after Cancel that is the busy
  // one.
  return result.code === 'orvel_busy' && (await wantsRetry(result)) ? api(path, options) : result;
}
