/*
 * Checks the geometry helpers with whole numbers whose results can be worked out by hand, so exact
 * comparison is enough.
 */
import { describe, expect, it } from 'vitest';
import { boxAround, boxOf, distanceToBox, distanceToSegment, quarter, rotXY } from './geometry.ts';

describe('boxes', () => {
  it('orders corners given in any order', () => {
    expect(boxOf(9, 2, 1, 8)).toEqual([1, 2, 9, 8]);
  });

  it('surrounds several boxes, and nothing without any', () => {
    expect(boxAround([boxOf(0, 0, 1, 1), boxOf(-2, 5, 0, 9)])).toEqual([-2, 0, 1, 9]);
    expect(boxAround([])).toBeNull();
  });
});

// Whole turns are added or removed until the angle lies from 0 to below 360: −450 + 720 = 270.
it.each([
  [0, 0],
  [-90, 270],
  [360, 0],
  [450, 90],
  [-450, 270],
])('brings %i degrees to %i', (degrees, expected) => expect(quarter(degrees)).toBe(expected));

// With y pointing down, (3, 1) turned by 90 becomes (−1, 3).
it.each([
  [0, 3, 1],
  [90, -1, 3],
  [180, -3, -1],
  [270, 1, -3],
  [-90, 1, -3],
])('turns a point by %i degrees, clockwise to the eye', (degrees, x, y) => {
  expect(rotXY({ x: 3, y: 1 }, degrees)).toEqual({ x, y });
});

// Off the corner, 3 across and 4 up give 5.
it.each([
  ['inside', 5, 5, 0],
  ['beside an edge', 14, 5, 4],
  ['off a corner', 13, -4, 5],
])('measures the way to a box from %s', (_, x, y, expected) => {
  expect(distanceToBox({ x, y }, boxOf(0, 0, 10, 10))).toBe(expected);
});

// Beyond the end, the nearest point is (10, 0), again 3 and 4 away.
it.each([
  ['beside it', 5, 3, 10, 0, 3],
  ['beyond its end', 13, 4, 10, 0, 5],
  ['when it has no length', 3, 4, 0, 0, 5],
])('measures the way to a segment from (0, 0) %s', (_, x, y, bx, by, expected) => {
  expect(distanceToSegment({ x, y }, { x: 0, y: 0 }, { x: bx, y: by })).toBe(expected);
});
