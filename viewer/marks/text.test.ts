/*
 * Checks line breaking, box height, reading direction and name shortening, with widths that follow
 * from the character count alone.
 */
import { expect, test } from 'vitest';
import { paintedLines, shortName, textLines, textNeedH, wrapText } from './text.ts';

// Without a drawing surface a character counts 8.8 px at 16 px: 10 characters need a ratio of 5.5.
const TEN = 5.5;

// The limit is 5.5 × 16 = 88 px. Each 👷 has length 2 and so counts 17.6 px, which lets five fit.
test.each([
  ['words fill the line', 'one two three', ['one two', 'three']],
  ['a blank that does not fit ends the line', 'abcdefghij kl', ['abcdefghij', 'kl']],
  ['a long word is cut, its rest takes more words', 'abcdefghijkl mn', ['abcdefghij', 'kl mn']],
  ['a line before a long word stays', 'ab abcdefghijkl', ['ab', 'abcdefghij', 'kl']],
  ['paragraphs stay apart', 'a\n\nb', ['a', '', 'b']],
  ['an empty text has a line', '', ['']],
  ['signs of two parts are not cut in half', '👷'.repeat(6), ['👷'.repeat(5), '👷']],
])('%s', (_what, text, lines) => {
  expect(wrapText(text, TEN)).toEqual(lines);
});

// Ratio 0 is raised to 0.5, a limit of 8 px, below one character's 8.8. Cutting must still take
// one character, or it would never end.
test('a character wider than the box stays alone on its line', () => {
  expect(wrapText('ab c', 0)).toEqual(['a', 'b', 'c']);
});

// Less the margins, the width gives the ratio 5.5 again. Two lines need 2 × 16.25 + 4 = 36.5; a
// blank text counts as one line.
test('the height of a text box follows its lines', () => {
  const width = TEN * 13 + 6;
  expect(textLines({ text: 'one two three', wrap: 1 }, width, 1)).toHaveLength(2);
  expect(textNeedH({ text: 'one two three', wrap: 1 }, width, 1)).toBe(36.5);
  expect(textNeedH({ text: '  ', wrap: 1 }, width, 1)).toBe(20.25);
  expect(textLines({ text: 'one two three\nfour' }, width, 1)).toEqual(['one two three', 'four']);
});

test('short names', () => {
  expect([shortName('  Layla  Maria Haddad '), shortName(' Omar Nasser')]).toEqual([
    'Layla Maria',
    'Omar Nasser',
  ]);
});

// Digits are no letters: "160 A" is decided by the A, and "13 14" falls back to left to right.
test('each paragraph of a text box has the direction of its first letter', () => {
  const text = 'Replace القاطع\n160 A قاطع\n13 القاطع\n13 14';
  expect(paintedLines({ text }, 100, 1).map(({ rtl }) => rtl)).toEqual([false, false, true, false]);
});
