// Builders of the patterns by which priced lines are read. A line says what it is only in words, and "contains" is not
// enough: STARTER holds STAR. Patterns ignore case; in an argument, "~" stands for a blank or nothing and "^" for a
// blank, a hyphen or nothing.

const expand = (source: string) => source.replaceAll('~', '\\s?').replaceAll('^', '[\\s-]?');

/** For `anyOf`: one of these as a whole word. */
export const word = (...words: string[]) => `\\b(?:${words.join('|')})\\b`;

/** For `anyOf`: a word that begins so. */
export const wordStart = (start: string) => `\\b${start}`;

/** For `anyOf`: a word that ends so. */
export const wordEnd = (end: string) => `${end}\\b`;

/** Matches a text that holds one of the alternatives, which are sources of regular expressions, anywhere. */
export function anyOf(...alternatives: string[]): RegExp {
  return new RegExp(alternatives.map(expand).join('|'), 'i');
}

/** The answer of the first row whose pattern the text matches. */
export function firstMatch<Answer>(
  text: string,
  rows: readonly (readonly [RegExp, Answer])[],
): Answer | undefined {
  return rows.find(([pattern]) => pattern.test(text))?.[1];
}
