// What a failed answer says: whether the server has decided at all, and the sentence that tells the user why.
import { numberOf } from './json-values.ts';
import type { Texts } from './texts.ts';

/** The fields of a failed answer that the screens read. They come from outside: any may be missing or odd. */
export interface Failure {
  ok?: boolean;
  error?: unknown;
  error_ar?: unknown;
  message?: unknown;
  code?: unknown;
  /** The server's answer status. */
  status?: unknown;
}

/** What to say after a change without a verdict, unless the screen has a sentence for just this case. */
export const CHECK_FIRST = 'No answer came from the server. Check what was done before you try again.';

/** The app or the bridge cannot know what became of the request. */
const DOUBTFUL = ['network', 'unknown', 'timeout', 'unavailable', 'no_answer', 'bridge'];

/** Nothing was sent. */
const NOT_SENT = ['offline', 'cancelled', 'no_app'];

const SHARED_FIELDS = ['ok', 'error', 'error_ar', 'message', 'code', 'status'];

const isWebPage = (text: unknown) => typeof text === 'string' && /<(!doctype|html|head|body)\b/i.test(text);

/**
 * True when nobody knows whether the server acted: a change may have been made, so it is neither told as a failure nor
 * repeated unasked. Codes such as "offline", "cancelled" and "no_app" are no doubt: nothing was sent.
 */
export function noVerdict(answer: Failure | null | undefined): boolean {
  if (!answer) return true;
  const { ok, error, message, code, status } = answer;
  const server = numberOf(status);
  if (ok || (server >= 400 && server < 500)) return false;
  if (told(code)) return DOUBTFUL.includes(code);
  if (isWebPage(error) || isWebPage(message)) return true;
  // Only the server can have told anything else.
  if (Object.entries(answer).some(([field, value]) => value != null && !SHARED_FIELDS.includes(field)))
    return false;
  return server >= 500 || String(status) === '0' || !(told(error) || told(message));
}

/** True for a question that nobody answered, also because it was never sent. It then tells nothing. */
export const unanswered = (answer: Failure | null | undefined): boolean =>
  noVerdict(answer) || (!answer?.ok && NOT_SENT.includes(String(answer?.code)));

export interface FailureRules {
  /** The screen's own text for an action tried outside the app; without it the answer's `error` shows. */
  noApp?: string;
  /** The answer's `error` may be one of the screen's own texts and is looked up in its dictionary. */
  lookUp?: boolean;
  /** An answer without `error` may tell it in `message`. */
  message?: boolean;
  /** What shows when neither the answer nor the caller has a text. */
  fallback?: string;
}

const told = (value: unknown): value is string => typeof value === 'string' && value !== '';

/** A reason to show: what holds markup was meant for a browser, not for a person. */
export const readable = (value: unknown): value is string =>
  told(value) && !isWebPage(value) && !/<[!?/]?[a-z][^<]*>/i.test(value);

/** Makes a screen's `errText`: the text that tells the user why an action failed, in the user's language. */
export function failureTexts(texts: Texts, rules: FailureRules = {}) {
  return (answer: Failure | null | undefined, fallback = rules.fallback ?? ''): string => {
    if (rules.noApp && answer?.code === 'no_app') return texts.t(rules.noApp);
    if (texts.language === 'ar' && readable(answer?.error_ar)) return answer.error_ar;
    if (readable(answer?.error)) return rules.lookUp ? texts.t(answer.error) : answer.error;
    if (rules.message && readable(answer?.message)) return answer.message;
    return texts.t(fallback);
  };
}

/**
 * The same for an action that changes something: without a verdict the text asks to check first, whatever reason the
 * answer gives. The screen's dictionary has the Arabic of `CHECK_FIRST`.
 */
export function changeFailureTexts(texts: Texts, rules?: FailureRules): ReturnType<typeof failureTexts> {
  const reason = failureTexts(texts, rules);
  return (answer, fallback) => (noVerdict(answer) ? texts.t(CHECK_FIRST) : reason(answer, fallback));
}
