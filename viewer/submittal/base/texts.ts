// The screen's texts, error texts and icons.
import { changeFailureTexts, type FailureRules, failureTexts } from '../../kit/failure.ts';
import { type IconName, icon } from '../../kit/icons.ts';
import { createTexts } from '../../kit/texts.ts';
import { AR } from './arabic.ts';

/** The screen's texts, English until the configuration has arrived. */
export const texts = createTexts(AR);

/** The text in the user's language, its placeholders filled: `t('%n marks restored', { n: 3 })`. */
export const { t } = texts;

const FAILURES: FailureRules = {
  noApp: 'No app',
  message: true,
  fallback: 'The action could not be completed.',
};

/** Why a question failed, in the user's language. */
export const errText = failureTexts(texts, FAILURES);

/** The same for an action that changes something: perhaps it was done, and only its answer got lost. */
export const changeErrText = changeFailureTexts(texts, FAILURES);

/** An icon, 22 px square unless told otherwise. */
export const ic = (name: IconName, size = 22) => icon(name, size);
