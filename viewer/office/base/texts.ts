// The screen's texts in the person's language.
import { changeFailureTexts, failureTexts } from '../../kit/failure.ts';
import { createTexts, isolated } from '../../kit/texts.ts';
import { AR_WORDS } from './arabic.ts';

export const texts = createTexts(AR_WORDS);

/** The text in the screen's language; `t('Saved %t', { t: time })` also fills it. */
export const t = texts.t;

/** A document's name in a sentence. A letter's is its number, a dash and its subject, which may be in the other script. */
export const documentName = (name: string): string => name.split(' — ').map(isolated).join(' — ');

/** The message of a failed answer, else the fallback in the screen's language. */
export const errOf = failureTexts(texts, { fallback: 'Something went wrong.' });

/** The same for an action that changes something. */
export const errOfChange = changeFailureTexts(texts);
