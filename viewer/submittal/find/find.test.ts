/*
 * Checks the matching rules without a browser or a PDF. Short strings stand for the text pieces of
 * a page, and a match is cut back out of them, so the expected values show the page's own spelling
 * and not the folded one. The last table turns matches into rectangles on a page with known
 * measures.
 */
import { expect, test } from 'vitest';
import { findIndex, findMatches, findRegex, matchRects, type Piece, tokensOf, wholeHit } from './matching.ts';

/** A page's text by its pieces; "|" ends a piece, "/" ends a line as well. */
const pagesText = (text: string): Piece[] =>
  [...text.matchAll(/([^|/]*)([|/]|$)/g)].map(([, str, end]) => ({ str, hasEOL: end === '/' }));

/** What a query finds, cut out of the page as it is printed; pieces are joined by "|". */
function found(text: string, query: string, whole = false): string[] {
  // "mo|tor 11" becomes "mo", "tor 11" and a last empty piece, since the pattern matches once more
  // at the end of the text.
  const pieces = pagesText(text);
  const ix = findIndex(pieces);
  const tokens = tokensOf(query);
  // `bd` and `ed` are the first and last piece, `bo` and `eo` the offsets in them, with `eo`
  // exclusive. For "motor" in "mo|tor 11" they are 0, 1, 0 and 3, which gives "mo|tor".
  return findMatches(ix, findRegex(tokens), tokens)
    .filter((match) => !whole || wholeHit(ix, match))
    .map(({ bd, bo, ed, eo }) =>
      pieces
        .slice(bd, ed + 1)
        .map(({ str }, i) => str.slice(i ? 0 : bo, bd + i === ed ? eo : undefined))
        .join('|'),
    );
}

// Each row holds a name, the page, the query and the expected cuts. A border between pieces may
// join a word or part two, but a line end only parts them. Half a ligature returns the whole
// character, as it cannot be cut.
test.each([
  ['case and accents', 'Relé für K1', 'RELE FUR', ['Relé für']],
  ['accents in the query only', 'rele', 'Relé', ['rele']],
  ['a word that the PDF splits', 'mo|tor 11', 'motor', ['mo|tor']],
  ['words of two lines', 'main/board', 'main board', ['main|board']],
  ['no word across a line end', 'main/board', 'mainboard', []],
  ['words that two pieces bring together', 'X1|5', 'x1 5', ['X1|5']],
  ['two words are not one word', 'X15', 'x1 5', []],
  ['a dropped candidate hides none behind it', 'X1X1 5', 'x1 5', ['X1 5']],
  ['signs are no pattern', '-X1:5 (a) a.b', '(a) a.b', ['(a) a.b']],
  ['hamza and vowel marks', 'الأبواب مَحَطَّة', 'الابواب محطه', ['الأبواب مَحَطَّة']],
  ['hamza in the query only', 'الابواب', 'الأبواب', ['الابواب']],
  ['alef maksura and stretched letters', 'مبنـــى', 'مبني', ['مبنـــى']],
  ['digits of either script', 'قاطع ١٦٠ 250', '160 ۲۵۰', ['١٦٠ 250']],
  ['presentation forms and ligatures', 'ﻣﺤﻄﺔ ﬁre', 'محطة fire', ['ﻣﺤﻄﺔ ﬁre']],
  ['half a ligature', 'ﬁt', 'it', ['ﬁt']],
  ['a vowel mark as a sign of its own', 'نُفﱢذ', 'نفذ', ['نُفﱢذ']],
  ['joined letters the wrong way round', 'ثالث ثلاث', 'ثلاث', ['ثالث', 'ثلاث']],
  ['unseen signs inside a word', 'termi\u00adnal\u200f 5', 'terminal 5', ['termi\u00adnal\u200f 5']],
  ['characters of two units', '😀 -K1 😀', '-k1', ['-K1']],
])('%s', (_name, text, query, expected) => {
  expect(found(text, query)).toEqual(expected);
});

// No tokens means no search: `runFind` then just clears the old hits.
test('a query of marks alone has no words', () => {
  expect(tokensOf(' \u064b\u200f ')).toEqual([]);
});

// A neighbouring Latin letter or digit makes 6 part of a longer word; signs, piece borders and an
// Arabic letter do not.
test.each([
  ['16 X6 6a', []],
  ['-6 6. (6)', ['6', '6', '6']],
  ['1|6|1', ['6']],
  ['سلك6', ['6']],
])('the whole word 6 in "%s"', (text, expected) => {
  expect(found(text, '6', true)).toEqual(expected);
});

/** A page 842 high, y down. */
const view = {
  width: 595,
  height: 842,
  // PDF heights count from the bottom, so a baseline at 742 lies at 842 - 742 = 100 here. The same
  // flip leads back.
  convertToViewportPoint: (x: number, y: number) => [x, 842 - y],
  convertToPdfPoint: (x: number, y: number) => [x, 842 - y],
};
/**
 * Ten characters over a width of 50 are 5 each, so offsets 2 to 4 run from x 110 to 120.
 */
const run = { len: 10, w: 50, tr: [10, 0, 0, 10, 100, 742], rtl: false };

// Arabic is measured from the right edge: its first four characters fill 130 to 150. The empty
// piece of a line end has no transform and gives no rectangle.
test.each([
  ['a part of a line', [run], { bd: 0, bo: 2, ed: 0, eo: 4 }, [[110, 90.8, 10, 11.4]]],
  [
    'a part of an Arabic line',
    [{ ...run, rtl: true }],
    { bd: 0, bo: 0, ed: 0, eo: 4 },
    [[130, 90.8, 20, 11.4]],
  ],
  [
    'upright text',
    [{ ...run, tr: [0, 10, -10, 0, 100, 742] }],
    { bd: 0, bo: 0, ed: 0, eo: 2 },
    [[90.8, 90, 11.4, 10]],
  ],
  [
    'from one piece over a line end to the next',
    [run, { ...run, len: 0, tr: null }, { ...run, tr: [10, 0, 0, 10, 100, 722] }],
    { bd: 0, bo: 8, ed: 2, eo: 1 },
    [
      [140, 90.8, 10, 11.4],
      [100, 110.8, 5, 11.4],
    ],
  ],
])('%s is framed where it stands', (_name, runs, match, expected) => {
  expect(matchRects(runs, view, match)).toEqual(expected);
});
