/*
 * Checks two halves of renumbering with plain data and no real page. Change records go in and the
 * English sentence, the translated label or the reason for refusal comes out. Text runs are cut or
 * joined into words, and from placed words a tap picks one and a point finds its nearest device
 * tag. The tests share only small builders, so their order does not matter.
 */
import { expect, test } from 'vitest';
import { type PageWord, rnIsTag, rnNearTag, rnPickItem, wordsOfPage, wordsOfRun } from './printed-words.ts';
import type { RenumberChange } from './record.ts';
import { rnLabel, rnText, rnWhy } from './renumber.ts';

const same = (text: string) => text;
const word = (s: string, x0: number, y0: number, x1: number, y1: number): PageWord => ({ s, x0, y0, x1, y1 });

// Wire 101 keeps its number and cross-section: the sentence drops both, while the label still
// leads with the bare number. A missing old colour shows as "?".
test.each<[RenumberChange, text: string, label: string]>([
  [
    { what: 'terminal', from: 'L1', to: 'L2', tag: '-K1' },
    'Renumber terminal L1 → L2 (-K1)',
    'Terminal no. L1 → L2 (-K1)',
  ],
  [{ what: 'contact', from: '13', to: '14', tag: '' }, 'Renumber contact 13 → 14', 'Contact no. 13 → 14'],
  [
    { what: 'wire', from: '101', to: '101', tag: '', c_from: 'BK', c_to: 'BU', s_from: '1.5', s_to: '1.5' },
    'Change wire 101: colour BK → BU',
    'Wire 101 · BK → BU',
  ],
  [
    { what: 'wire', from: '12', to: '31', tag: '', c_to: 'RD', s_from: '1.5', s_to: '2.5' },
    'Change wire 12: number 12 → 31, colour ? → RD, cross-section 1.5 → 2.5 mm²',
    'Wire 12 → 31 · ? → RD · 1.5 → 2.5 mm²',
  ],
])('the words of a change (%#)', (change, text, label) => {
  expect(rnText(change)).toBe(text);
  expect(rnLabel(change, same)).toBe(label);
});

test('within Arabic words a change still reads from left to right', () => {
  const change = { what: 'contact', from: '13', to: '14', tag: '-K1' } as const;
  expect(rnLabel(change, () => 'رقم الملامس')).toBe('رقم الملامس \u206613 → 14 (-K1)\u2069');
});

// Blanks around a number are ignored, so " 13" equals "13", but case counts.
test('what still keeps a renumbering from being added', () => {
  expect(rnWhy(' ', '14')).toBe('Type the current number.');
  expect(rnWhy('13', ' ')).toBe('Type the new number first.');
  expect(rnWhy('13', ' 13')).toBe('The new number must differ from the current one.');
  expect(rnWhy('a1', 'A1')).toBe('');
});

test('device tags', () => {
  const words = ['-2P6', '-2F6.1', '=A+B-K1', '-k1', '-X', 'K1', '24', '-K1:5', '--K1', '+B1'];
  expect(words.filter(rnIsTag)).toEqual(['-2P6', '-2F6.1', '=A+B-K1', '-k1']);
});

// From x = 0 the near edge of -K2 is 30 away and that of =A+B-K1 is 40. L1 covers the point but is
// no tag.
test('the nearest tag within the limit counts, by its last part', () => {
  const words = [word('=A+B-K1', 40, 0, 60, 10), word('-K2', -50, 0, -30, 10), word('L1', -5, 0, 5, 10)];
  expect(rnNearTag(words, 0, 5, 90)).toBe('-K2');
  expect(rnNearTag(words.slice(0, 1), 0, 5, 90)).toBe('-K1');
  expect(rnNearTag(words, 0, 5, 30)).toBe('');
});

// L2 ends at x = 120: a tap at 125 is 5 away and within the limit of 6, one at 127 is not.
test('a tap picks the smallest word under it, else the nearest beside it', () => {
  const words = [
    word('an upright run', 0, 0, 100, 400),
    word('L1', 10, 10, 20, 18),
    word('L2', 110, 10, 120, 18),
  ];
  expect(rnPickItem(words, { x: 15, y: 12 }, 6)?.s).toBe('L1');
  expect(rnPickItem(words, { x: 125, y: 12 }, 6)?.s).toBe('L2');
  expect(rnPickItem(words, { x: 127, y: 12 }, 6)).toBeNull();
});

// Eight characters over a width of 40 give 5 each, so L2, characters 3 to 5, lies 15 to 25 along
// the run from its origin at (100, 50).
test.each([
  ['from left to right', [8, 0, 0, 8, 100, 50], [115, 48.24, 125, 57.2]],
  ['upwards', [0, 8, -8, 0, 100, 50], [92, 65, 102, 75]],
  ['downwards', [0, -8, 8, 0, 100, 50], [98, 25, 108, 35]],
  ['upside down', [-8, 0, 0, -8, 100, 50], [75, 42.8, 85, 51.76]],
])('a run %s is cut into words by their share of its length', (_way, transform, box) => {
  const words = wordsOfRun({ str: 'L1 L2 L3', transform, width: 40, height: 8 });
  expect(words.map(({ s }) => s)).toEqual(['L1', 'L2', 'L3']);
  const { x0, y0, x1, y1 } = words[1];
  expect([x0, y0, x1, y1].map((value) => Math.round(value * 100) / 100)).toEqual(box);
});

/** A piece 10 high on one line across the page. */
const piece = (str: string, x: number, width: number) => ({
  str,
  width,
  height: 10,
  transform: [10, 0, 0, 10, x, 50],
});

// The second 1 comes last but stands left of the 3, so position decides the order, and an overlap
// of 0.2 still joins.
test('pieces that touch are one word', () => {
  const printed = [
    piece('-', 0, 3),
    piece('K', 3, 7),
    piece('1', 10, 5.5),
    piece('3', 25, 5),
    piece('1', 20.2, 5),
  ];
  expect(wordsOfPage(printed).map(({ s, x0, x1 }) => [s, x0, x1])).toEqual([
    ['-K1', 0, 15.5],
    ['13', 20.2, 30],
  ]);
  // A gap of 3 parts 13 from 14; 21 touches 14 but has half its height. The empty piece has no
  // transform and must be skipped.
  const apart = [piece('13', 0, 11), piece('14', 14, 11), { ...piece('21', 25, 11), height: 5 }, { str: '' }];
  expect(wordsOfPage(apart).map(({ s }) => s)).toEqual(['13', '14', '21']);
  // To look bold, some programs print a word twice.
  expect(wordsOfPage([piece('13', 0, 11), piece('13', 0.3, 11)]).map(({ s }) => s)).toEqual(['13', '13']);
});
