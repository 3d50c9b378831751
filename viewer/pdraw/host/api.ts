// The tool's calls of the server, which go through the app.
import { actionsOf } from '../../bridge/actions.ts';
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

/** The bridge waits for ever. A write may carry megabytes, or have Orvel generate the whole panel again. */
const READ_LIMIT_MS = 90_000;
const WRITE_LIMIT_MS = 300_000;

async function send(path: string, method: string, body: ApiOptions['body']) {
  if (method === 'GET' || body == null) return call('api', { path, method });
  const text = typeof body === 'string' ? body : JSON.stringify(body);
  if (text.length <= LONGEST_INLINE_BODY) return call('api', { path, method, body: text });
  return call('api', { path, method, body_slot: 'body' }, { body: new TextEncoder().encode(text) });
}

/** What the promise gives, or undefined when that takes too long. */
function within<Value>(ms: number, promise: Promise<Value>): Promise<Value | undefined> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, ms);
    promise.then(resolve).finally(() => clearTimeout(timer));
  });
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
  const answer = await within(
    method === 'GET' ? READ_LIMIT_MS : WRITE_LIMIT_MS,
    send(path, method, options.body).catch((failure) => ({ ok: false, error: String(failure) })),
  );
  if (!isObj(answer)) return { ok: false, error: 'No answer', error_ar: 'لم يصل ردّ', noAnswer: true };
  const result = answer as ApiResult;
  if (noVerdict(result) || result.code === 'no_app') return { ...result, noAnswer: true };
  return result.code === 'orvel_busy' && (await wantsRetry(result)) ? api(path, options) : result;
}
