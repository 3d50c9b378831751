// The screen's texts in the user's language.
import { failureTexts } from '../../kit/failure.ts';
import { createTexts } from '../../kit/texts.ts';
import { AR } from './arabic.ts';

export const texts = createTexts(AR);
export const { t } = texts;

/** Why an action failed: the answer's own words, else the fallback, which is given in English. */
export const errOf = failureTexts(texts);
