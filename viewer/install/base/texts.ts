// The screen's texts in the user's language.
import { changeFailureTexts, failureTexts } from '../../kit/failure.ts';
import { createTexts } from '../../kit/texts.ts';
import { AR } from './arabic.ts';

/** English until the configuration has arrived. */
export const texts = createTexts(AR);

/** The text in the user's language, its placeholders filled: `t('Today: %n', { n: 3 })`. */
export const { t } = texts;

const FALLBACK = { fallback: 'It could not be saved.' };

/** Why a question failed: the answer's own text, else the fallback sentence, which is looked up. */
export const errOf = failureTexts(texts, FALLBACK);

/** The same for an action that changes something: perhaps it was done, and only its answer got lost. */
export const changeErrOf = changeFailureTexts(texts, FALLBACK);
