/*
 * Runs placeLabels on small hand-made rows and compares where each label ends up, written as one
 * line of text per case.
 */
import { expect, it } from 'vitest';
import { type Labelled, placeLabels } from './label-places.ts';
import type { Label } from './primitives.ts';

/** A label of 30 × 18 px in the middle of its line, which runs so far to both sides; it makes room upwards. */
const on = (s: string, x: number, y = 100, reach = 5): Labelled => ({
  label: { t: 'label', x, y, s, fs: 11, tw: 20, c: '', bc: '' },
  line: [
    [x - reach, y],
    [x + reach, y],
  ],
  outwards: [0, -1],
});

/**
 * Its box spans x 185 to 215, so of all the cases only the last one, with labels at 190 and 240,
 * comes near it.
 */
const measure: Label = on('M1', 200).label;

// A shift of 20 is the box height of 18 plus the GAP of 2, reached in steps of 2.
it.each<[name: string, rows: Labelled[][], places: string]>([
  ['a row with room for all', [[on('a', 0), on('b', 30), on('c', 60)]], 'a 0,0 b 30,0 c 60,0'],
  [
    'a row without room, by turns',
    [[on('a', 0), on('b', 20), on('c', 40), on('d', 60)]],
    'a 0,0 b 20,20 c 40,0 d 60,20',
  ],
  ['only the one that has no room', [[on('a', 0), on('b', 20), on('c', 50)]], 'a 0,0 b 20,20 c 50,0'],
  ['more than two rows would hold', [[on('a', 0), on('b', 8), on('c', 16), on('d', 24)]], 'a 0,0 b 8,20'],
  ['the overall size first', [[on('all', 10)], [on('a', 0), on('b', 40)]], 'all 10,0 a 0,20 b 40,0'],
  ['beside another line', [[on('all', 10, 70, 50)], [on('a', 0), on('b', 20)]], 'all 10,30 a 0,0'],
  ['not under a measure', [[on('a', 190), on('b', 240)]], 'a 190,20 b 240,0'],
])('labels of dimensions: %s', (_, rows, places) => {
  // With `100 - y` a shift outwards reads as a positive number; a dropped label is simply absent.
  const found = [...placeLabels(rows, 1, [measure]).values()];
  expect(found.map(({ s, x, y }) => `${s} ${x},${100 - y}`).join(' ')).toBe(places);
});
