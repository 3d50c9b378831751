// The screen's texts in the user's language.
import { changeFailureTexts, failureTexts } from '../../kit/failure.ts';
import { createTexts } from '../../kit/texts.ts';
import { AR } from './arabic.ts';

export const texts = createTexts(AR);
export const { t } = texts;

/** Why a question failed: the answer's own words, else the fallback, which is given in English. */
export const errOf = failureTexts(texts);

/** The same for an action that changes something: perhaps it was done, and only its answer got lost. */
export const changeErrOf = changeFailureTexts(texts);
