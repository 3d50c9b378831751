/*
 * Checks the two halves of changing a wire: whether a draft can be added and with which
 * cross-section, and which wire a tap on a printed word stands for. The second half goes through
 * `mkWordAt` and `mkWireAt` with rows set in the shared F.
 */
import { expect, it } from 'vitest';
import type { PageWord } from '../../workshop/record.ts';
import { F } from '../state.ts';
import { labelOf, newLabel, wireWhy } from './wire-change.ts';
import { mkWireAt, mkWordAt } from './words.ts';

// 1,5 typed on a 1.5 wire is no change, while 3,5 becomes 3.5. A wrong cross-section blocks the
// draft even when the colour has changed.
it.each([
  [{}, 'Change the number, the colour or the cross-section first.', '1.5'],
  [{ n: ' ' }, 'Change the number, the colour or the cross-section first.', '1.5'],
  [{ other: '1,5' }, 'Change the number, the colour or the cross-section first.', '1.5'],
  [{ other: '3,5' }, '', '3.5'],
  [{ other: '0' }, 'Type the cross-section as a number (for example 2.5).', ''],
  [{ other: '2 mm', c: 'RD' }, 'Type the cross-section as a number (for example 2.5).', ''],
  [{ c: 'RD' }, '', '1.5'],
])('a wire of 1,5 mm² with %j', (typed, why, size) => {
  const now = labelOf({ k: 'w', n: '12', c: 'bu', s: '1,5 mm²' });
  const draft = { ...now, other: null, ...typed };
  expect([wireWhy(now, draft), newLabel(now, draft).s]).toEqual([why, size]);
});

const words: PageWord[] = [
  ['007', 100, 100, 30, 10],
  ['BU', 100, 112, 20, 10],
  ['1,5', 100, 124, 20, 10],
  ['-K1', 100, 140, 20, 10],
  // A turned label, and a terminal number beside it.
  ['221', 500, 100, 10, 30],
  ['RD', 512, 110, 10, 20],
  ['13', 524, 110, 10, 20],
];

it.each([
  ['007', 'current', '007'],
  ['BU', 'current', '007'],
  ['1,5', 'current', '007'],
  ['-K1', undefined, undefined],
  ['RD', 'turned', '221'],
  ['13', undefined, undefined],
])('a tap on %s means the wire %s', (text, k, number) => {
  F.rows = [
    { k: 'elsewhere', n: '7', pp: 2 },
    { k: 'first', n: '7', pp: 1 },
    { k: 'current', n: '7', pp: 1 },
    { k: 'turned', n: '221', c: 'RD', s: '1.5', pp: 1 },
  ];
  // Makes the third row the current one, which wins over `first` with the same number on the same
  // page; `elsewhere` falls out by its page.
  F.i = 2;
  const picture = { url: '', w: 10000, h: 10000, words };
  const [, x, y] = words.find(([printed]) => printed === text)!;
  const wire = mkWireAt({ pp: 1, picture }, mkWordAt(picture, { x: x + 2, y: y + 2 }, 1)!);
  expect([wire?.row.k, wire?.word.s]).toEqual([k, number]);
});
