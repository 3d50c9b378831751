/*
 * Checks the arithmetic of a throw without a clock or a page: `throwOf` on written-out finger
 * positions, `glide` on single frames.
 */
import { expect, test } from 'vitest';
import { glide, throwOf } from './fling-motion.ts';

// The refusals lie just past their limits: 191 − 100 = 91 ms of rest against 90, 0.24 px per ms
// against 0.25, 7 ms of way against 8.
test.each([
  [
    '1 px per ms',
    [
      [0, 0, 0],
      [50, 0, 50],
      [100, 0, 100],
    ],
    120,
    { x: 0, y: 1 },
  ],
  [
    'only the last 100 ms count',
    [
      [0, 0, 0],
      [900, 0, 0],
      [1000, 0, 50],
    ],
    1000,
    { x: 0, y: 0.5 },
  ],
  [
    'the finger rested before it lifted',
    [
      [0, 0, 0],
      [100, 0, 100],
    ],
    191,
    null,
  ],
  [
    'too slow',
    [
      [0, 0, 0],
      [100, 0, 24],
    ],
    100,
    null,
  ],
  [
    'too short',
    [
      [0, 0, 0],
      [7, 0, 100],
    ],
    7,
    null,
  ],
  ['a single position', [[0, 0, 0]], 0, null],
] as const)('a throw: %s', (_name, samples, liftedAt, speed) => {
  expect(throwOf(samples, liftedAt)).toEqual(speed);
});

test('a glide slows down, stops at the edge on that axis, and ends', () => {
  // x would come to 5 − 10 = −5, so it is held at 0 and loses its speed.
  const first = glide({ x: 5, y: 500 }, { x: 1, y: 1 }, 10, { x: 300, y: 1000 });
  expect(first.at).toEqual({ x: 0, y: 490 });
  expect(first.speed!.x).toBe(0);
  expect(first.speed!.y).toBeCloseTo(0.9655, 4);
  // A frame counts as 34 ms at most: 500 − 34 = 466.
  expect(glide({ x: 0, y: 500 }, { x: 0, y: 1 }, 500, { x: 0, y: 1000 }).at.y).toBe(466);
  expect(glide({ x: 0, y: 500 }, { x: 0, y: 0.03 }, 16, { x: 0, y: 1000 }).speed).toBeNull();
});
