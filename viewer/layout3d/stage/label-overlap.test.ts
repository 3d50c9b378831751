/*
 * Checks which owners `readable` keeps when label boxes crowd.
 */
import { expect, it } from 'vitest';
import { readable } from './label-overlap.ts';

/**
 * At 40 by 16 with a rim of 2, two boxes collide below 38 px across and 14 px down, so 39 or 15 is
 * just free.
 */
const at = (owner: string, x: number, y = 0) => ({ owner, x, y, width: 40, height: 16 });

it.each([
  ['side by side', [at('a', 0), at('b', 39), at('c', 0, 15)], 'abc'],
  ['one over the other', [at('a', 0), at('b', 30, 5)], 'a'],
  ['a hidden one covers nothing', [at('a', 0), at('b', 30), at('c', 60)], 'ac'],
  ['a tag and its own rating', [at('a', 0), at('a', 0, 13)], 'a'],
  ['a covered rating takes its tag along', [at('a', 0, 20), at('b', 0), at('b', 0, 13)], 'a'],
])('shows only labels that can be read whole: %s', (_, boxes, shown) => {
  expect([...readable(boxes)].join('')).toBe(shown);
});
