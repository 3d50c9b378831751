// The guides' own texts in the user's language.
import { createTexts } from '../kit/texts.ts';
import { arabic } from './arabic.ts';

export const texts = createTexts(arabic);

/** The text in the runner's language; {0} and {1} become the first and second value. */
export function t(english: string, ...values: number[]): string {
  return texts.t(english).replace(/\{(\d)\}/g, (placeholder, n) => String(values[n] ?? placeholder));
}
