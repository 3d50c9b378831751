// The sentence that tells the user why an action failed.
import type { Texts } from './texts.ts';

/** The fields of a failed answer that can tell the user why. They come from outside: any may be missing or odd. */
export interface Failure {
  ok?: boolean;
  error?: unknown;
  error_ar?: unknown;
  message?: unknown;
  code?: unknown;
}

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

/** Makes a screen's `errText`: the text that tells the user why an action failed, in the user's language. */
export function failureTexts(texts: Texts, rules: FailureRules = {}) {
  return (answer: Failure | null | undefined, fallback = rules.fallback ?? ''): string => {
    if (rules.noApp && answer?.code === 'no_app') return texts.t(rules.noApp);
    if (texts.language === 'ar' && told(answer?.error_ar)) return answer.error_ar;
    if (told(answer?.error)) return rules.lookUp ? texts.t(answer.error) : answer.error;
    if (rules.message && told(answer?.message)) return answer.message;
    return texts.t(fallback);
  };
}
