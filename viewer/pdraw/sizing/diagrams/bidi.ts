// Keeps sizes and sums readable in Arabic sentences, where "600×800" would turn into "800×600". English stays as it is.
import { isolated, ltr } from '../../../kit/texts.ts';

const ARABIC_LETTER = /[\u0621-\u064a]/;
const NUMBERS_WITH_SIGNS = /\d+(?:\.\d+)?(?: ?[×+=<] ?-?\d+(?:\.\d+)?)+/g;

export const hasArabic = (text: string) => ARABIC_LETTER.test(text);

export const withSizesIsolated = (text: string) =>
  hasArabic(text) ? text.replace(NUMBERS_WITH_SIGNS, ltr) : text;

/** For a label that follows a figure in a list: the figures stay in one column at the left. */
export const afterFigure = (label: string) => (hasArabic(label) ? isolated(label) : label);
