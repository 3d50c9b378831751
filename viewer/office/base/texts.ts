// The screen's texts in the person's language.
import { failureTexts } from '../../kit/failure.ts';
import { createTexts } from '../../kit/texts.ts';
import { AR_WORDS } from './arabic.ts';

export const texts = createTexts(AR_WORDS);

/** The text in the screen's language; `t('Saved %t', { t: time })` also fills it. */
export const t = texts.t;

/** The message of a failed answer, else the fallback in the screen's language. */
export const errOf = failureTexts(texts, { fallback: 'Something went wrong.' });
