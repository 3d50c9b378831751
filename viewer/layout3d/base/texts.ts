// The page's texts, error texts and icons.
import { failureTexts } from '../../kit/failure.ts';
import { type IconName, icon as kitIcon } from '../../kit/icons.ts';
import type { TemplateResult } from '../../kit/markup.ts';
import { createTexts } from '../../kit/texts.ts';
import { AR } from './arabic.ts';

/** The page's texts, English until the configuration has arrived. */
export const texts = createTexts(AR);

/** The text in the user's language, its placeholders filled: `t('%n parts highlighted', { n: 3 })`. */
export const { t } = texts;

/** Why an action failed, in the user's language; an English error that is one of the page's texts is translated. */
export const errText = failureTexts(texts, { noApp: 'Open this page from the Varo app.', lookUp: true });

/** An icon, as large as its place makes it (20 px), or the big one of a message card. */
export const icon = (name: IconName, size?: 'big'): TemplateResult =>
  kitIcon(name, size === 'big' ? 40 : undefined);
