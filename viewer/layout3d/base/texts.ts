// The page's texts, error texts and icons.
import { changeFailureTexts, type FailureRules, failureTexts } from '../../kit/failure.ts';
import { type IconName, icon as kitIcon } from '../../kit/icons.ts';
import type { TemplateResult } from '../../kit/markup.ts';
import { createTexts } from '../../kit/texts.ts';
import { AR } from './arabic.ts';

/** The page's texts, English until the configuration has arrived. */
export const texts = createTexts(AR);

/** The text in the user's language, its placeholders filled: `t('%n parts highlighted', { n: 3 })`. */
export const { t } = texts;

/** An English error that is one of the page's texts is translated. */
const FAILURES: FailureRules = { noApp: 'Open this page from the Varo app.', lookUp: true };

/** Why a question failed, in the user's language. */
export const errText = failureTexts(texts, FAILURES);

/** The same for an action that changes something: perhaps it was done, and only its answer got lost. */
export const changeErrText = changeFailureTexts(texts, FAILURES);

/** An icon, as large as its place makes it (20 px), or the big one of a message card. */
export const icon = (name: IconName, size?: 'big'): TemplateResult =>
  kitIcon(name, size === 'big' ? 40 : undefined);
