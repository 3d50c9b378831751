/*
 * Checks with worked numbers how a tap finds its wires: which boxes can be tapped, how far each
 * wire is from the finger, and whether one wire or a choice comes out. Helpers build the entries
 * and turn results into short strings such as "a 10", so that an expectation shows keys, distances
 * and order at once.
 */
import { expect, test } from 'vitest';
import type { LabelStack, WireHit, WirePathEntry } from './record.ts';
import { wsfHitAt, wsfHitPick, wsfLabStacks } from './tap.ts';

const stacksOf = (entries: WirePathEntry[], ends = true) =>
  wsfLabStacks([{ k: 'a' }, { k: 'b' }], { paths: entries }, ends).map(({ ks, b }) => `${ks} ${b}`);

const box = (x: number) => [x, 0, 10, 10];

test('a wire can be tapped at its label, and at its ends while its route is not traced', () => {
  const wire = { k: 'a', lab: box(1), f: box(2), t: box(3) };
  expect(stacksOf([{ ...wire, ok: 1 }])).toEqual(['a 1,0,10,10']);
  expect(stacksOf([wire])).toEqual(['a 1,0,10,10', 'a 2,0,10,10', 'a 3,0,10,10']);
  expect(stacksOf([wire], false)).toEqual(['a 1,0,10,10']);
  // Three numbers make no box and the FROM end is missing, so only the TO end is left.
  expect(stacksOf([{ ...wire, lab: [1, 2, 3], f: undefined }])).toEqual(['a 3,0,10,10']);
  // Twice: the last counts. Not a row of the page, or only an end of a wire drawn elsewhere: none.
  expect(
    stacksOf([wire, { ...wire, ok: 1, lab: box(9) }, { ...wire, k: 'z' }, { ...wire, k: 'b', e: 't' }]),
  ).toEqual(['a 9,0,10,10']);
});

/** A line across at a height, on a page where a unit is 0.1 px across and 0.2 px down. */
const line = (k: string, y: number): WirePathEntry => ({ k, ok: 1, pl: [[1000, y, 3000, y]] });
const label = (ks: string[], b: number[]): LabelStack => ({ ks, b, own: 1 });

/**
 * Only a, b and c may be hit.
 */
const tap = (x: number, y: number, paths: WirePathEntry[], stacks: LabelStack[] = [], tolerance = 16) =>
  wsfHitAt(stacks, { paths }, new Set(['a', 'b', 'c']), x, y, 0.1, 0.2, tolerance).map(
    ({ k, d }) => `${k} ${Math.round(d * 10) / 10}`,
  );

// 50 units below the line are 50 × 0.2 = 10 px; 100 units past its end are 100 × 0.1 = 10 px as
// well.
test('distances are those on the screen', () => {
  expect(tap(2000, 2050, [line('a', 2000)])).toEqual(['a 10']);
  expect(tap(3100, 2000, [line('a', 2000)])).toEqual(['a 10']);
  expect(tap(2000, 2050, [line('a', 2000)], [], 8)).toEqual([]);
  expect(tap(2000, 2000, [], [label(['a'], [2050, 1900, 100, 200])])).toEqual(['a 5']);
  expect(tap(2100, 2000, [], [label(['a'], [2050, 1900, 100, 200])])).toEqual(['a 0']);
});

test('each wire is offered once, the nearest first, and only wires that may be hit', () => {
  const paths = [
    line('a', 2060),
    line('b', 2020),
    line('hidden', 2000),
    { ...line('c', 2000), e: 'f' as const },
  ];
  // The line of a is 12 px away but its label only 2 px, so the label counts and a comes before b
  // at 4 px.
  expect(tap(2000, 2000, paths, [label(['a'], [1990, 2010, 50, 10])])).toEqual(['a 2', 'b 4']);
  expect(tap(2000, 2000, [], [label(['c', 'a', 'hidden'], [2010, 2000, 9, 9])])).toEqual(['c 1', 'a 1']);
});

const hits = (...distances: number[]): WireHit[] => distances.map((d, i) => ({ k: `w${i}`, d, how: '' }));

// The limit is the nearest distance plus 3 px: 7 is still as near as 4, 7.5 is not. In the last
// case all ten wires are within 4 px and the list is cut to eight.
test.each([
  [[], null],
  [[15], { k: 'w0', how: '' }],
  [[4, 7], { ks: ['w0', 'w1'] }],
  [[4, 7.5], { k: 'w0', how: '' }],
  [[1, 1, 1, 2, 2, 2, 3, 3, 3, 4], { ks: ['w0', 'w1', 'w2', 'w3', 'w4', 'w5', 'w6', 'w7'] }],
])('wires at %j px', (distances, pick) => {
  expect(wsfHitPick(hits(...distances))).toEqual(pick);
});
