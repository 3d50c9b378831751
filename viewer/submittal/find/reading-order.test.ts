/*
 * Places pieces of text by hand, puts them through inReadingOrder and folds the outcome with
 * findIndex. The expected texts are therefore folded too: small Latin letters, a bare alef, heh
 * for teh marbuta.
 */
import { expect, test } from 'vitest';
import { findIndex } from './matching.ts';
import { inReadingOrder } from './reading-order.ts';

/** Pieces of a line 10 high, each as "text place width", as the renderer gives them. */
const line = (pieces: string) =>
  pieces.split('|').map((piece) => {
    // The last two fields are the numbers and the rest is text, blanks included: "  12.6 3.9" is
    // one blank at 12.6, 3.9 wide.
    const [, str, x, width] = /^(.*) (\S+) (\S+)$/.exec(piece)!;
    // The first character decides, so blanks, digits and a lone hyphen count as left to right.
    const dir = /^[\u0600-\u06ff\ufe70-\ufeff]/.test(str) ? 'rtl' : 'ltr';
    return { str, dir, width: Number(width), height: 10, transform: [10, 0, 0, 10, Number(x), 700] };
  });

/** "لوحة -K1 بـ 24×36" and the like, from several programs. */
test.each([
  [
    'letter by letter from the left, with blanks between the words',
    'ﻢ 0 7|ﻣ 7 5.6|  12.6 3.9|400×800 15.5 45|  60.5 3.9|K1 63.4 13|- 76.4 3.5|  79.9 3.9|ز 82.8 5|ﺎ 87.8 3.2',
    ['از -k1 800×400 مم', 'از 400×800 k1- مم'],
  ],
  [
    'letter by letter from the right, the Latin words first',
    '400×800 15.5 45|K1 63.4 13|ﺎ 87.8 3.2|ز 82.8 5|- 76.4 3.5|ﻣ 7 5.6|ﻢ 0 7',
    ['از -k1 800×400 مم'],
  ],
  [
    'in phrases, a vowel mark as a Latin letter without width',
    'از - 76.4 14.6|K1 63.4 13|K 90 0|800 40.5 20|× 35.5 5|400 15.5 20|مم 0 12.6',
    ['از -k1 800×400 مم'],
  ],
  ['an English line', 'Main 0 20|  20 3|ﺔ 23 5|ﺣ 28 6|ﻮ 34 5|ﻟ 39 3|  42 3|board 45 25', ['main لوحه board']],
  ['an alef without width, joined to its lam', 'ﺔ 0 5|ﺣ 5 6|ﻮ 11 5|ل 16 6|أ 16 0|ل 22 3|ا 25 3', ['اللاوحه']],
  ['letters that are joined the wrong way round', 'األحمال لإلنارة 0 60', ['الاحمال للاناره']],
])('%s', (_name, pieces, texts) => {
  // A line of both directions comes back in several readings with a sign between them, so each
  // text need only stand somewhere within one.
  const { s } = findIndex(inReadingOrder(line(pieces)));
  for (const text of texts) expect(s).toContain(text);
});

test('lines without Arabic, and upright ones, stay as they are', () => {
  const plain = [...line('-X1 0 20|5 20 5'), { str: '', hasEOL: true }, ...line('K1 0 10')];
  expect(inReadingOrder(plain)).toEqual(plain);
  // This matrix turns the letters a quarter, so the line runs up the page; the alef stands 5
  // further along and is read first.
  const upright = line('ب 0 5|ا 5 5').map((piece, i) => ({
    ...piece,
    transform: [0, 10, -10, 0, 50, 5 * i],
  }));
  expect(findIndex(inReadingOrder(upright)).s).toContain('اب');
});
