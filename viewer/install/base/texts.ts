// The screen's texts in the user's language.
import { failureTexts } from '../../kit/failure.ts';
import { createTexts } from '../../kit/texts.ts';
import { AR } from './arabic.ts';

/** English until the configuration has arrived. */
export const texts = createTexts(AR);

/** The text in the user's language, its placeholders filled: `t('Today: %n', { n: 3 })`. */
export const { t } = texts;

/** Why an action failed: the answer's own text, else the fallback sentence, which is looked up. */
export const errOf = failureTexts(texts, { fallback: 'It could not be saved.' });
