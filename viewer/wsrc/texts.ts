// The source strip's texts in the user's language.
import { changeFailureTexts, failureTexts } from '../kit/failure.ts';
import { type Drawn, drawn } from '../kit/markup.ts';
import { createTexts } from '../kit/texts.ts';
import { arabic } from './arabic.ts';

export const texts = createTexts(arabic);
export const { t } = texts;

/** Why a question failed, in the user's language; the second argument is for answers that do not say. */
export const failureText = failureTexts(texts);

/** The same for an action that changes something: perhaps it was done, and only its answer got lost. */
export const changeFailureText = changeFailureTexts(texts);

/** The text with markup in its placeholders, such as a name that keeps its own direction. */
export function filled(english: string, values: Readonly<Record<string, Drawn | string | number>>): Drawn {
  const parts = t(english).split(/%([a-z])/);
  return drawn`${parts.map((part, i) => (i % 2 ? (values[part] ?? `%${part}`) : part))}`;
}

/** A name, a date or both, read left to right inside any sentence. */
export const value = (text: string): Drawn => drawn`<bdi dir="ltr">${text}</bdi>`;
