// The screen's own errors: only their messages are fit to be shown to the person.
import { t } from './texts.ts';

/**
 * A component did not load; a right is missing; the converter cannot be used; a document cannot be read; a frame went;
 * nobody knows whether a change was made.
 */
export type ErrorCode = '' | 'net' | 'nokey' | 'noconv' | 'read' | 'gone' | 'unsure';

export class OwnError extends Error {
  readonly code: ErrorCode;
  constructor(message: string, code: ErrorCode) {
    super(message);
    this.code = code;
  }
}

/** `message` is in the screen's language already. */
export const err = (message = t('Something went wrong.'), code: ErrorCode = ''): OwnError =>
  new OwnError(message, code);

/** What the person is told of a failure. */
export const messageOf = (failure: unknown, fallback = 'Something went wrong.'): string =>
  failure instanceof OwnError ? failure.message : t(fallback);
