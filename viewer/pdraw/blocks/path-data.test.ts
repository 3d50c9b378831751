/*
 * Checks `subpathsOf` on a table of short paths, each outline reduced to three points and its
 * closure so that one string can state the result, and then checks how many points it gives.
 */
import { expect, test } from 'vitest';
import { r2 } from '../base/values.ts';
import { subpathsOf } from './path-data.ts';

/** Each subpath as its first, middle and last point, and "z" when it is closed. */
const sketch = (data: string) =>
  subpathsOf(data)
    .map(
      ({ pts, closed }) =>
        [pts[0], pts[pts.length >> 1], pts.at(-1)!].map((p) => p.map(r2)).join(' ') + (closed ? ' z' : ''),
    )
    .join(' | ');

// The last two rows hold faults: a move with one number gives no outline, a lone move gives its
// point three times, and what precedes a fault is kept.
test.each([
  ['m10 10 30 0', '10,10 25,10 40,10'],
  ['M0 0h6v6m1 1l-3-0', '0,0 6,0 6,6 | 7,7 5.5,7 4,7'],
  ['M5 5h3v3h-3z m1 1V9', '5,5 8,8 5,5 z | 6,6 6,7.5 6,9'],
  ['M.5.5L35e-1.5', '0.5,0.5 2,0.5 3.5,0.5'],
  ['M0 0a.9.9 0 011.8 0', '0,0 0.9,-0.9 1.8,0'],
  ['M0 0A.1 .1 0 0 0 1.8 0', '0,0 0.9,0.9 1.8,0'],
  ['M.5 0A.5 .5 0 1 0 0 .5', '0.5,0 -0.35,-0.35 0,0.5'],
  ['M0 0C0 1 1 1 1 0', '0,0 0.5,0.75 1,0'],
  ['M0 0q0 .5 .5 .5t.5-.5', '0,0 0.5,0.5 1,0'],
  ['M0 0c0 .2 .2 .5 .5 .5s.5-.3 .5-.5', '0,0 0.5,0.5 1,0'],
  ['L9 9 M1 M2 2', '2,2 2,2 2,2'],
  ['M0 0H3 L7 x', '0,0 1.5,0 3,0'],
])('%s', (data, expected) => expect(sketch(data)).toBe(expected));

test('a point every 1.5 units, at least 3 and at most 401', () => {
  // A length of 30 makes 20 steps and so 21 points; 0.1 is raised to 2 steps, and a million is
  // held at 400.
  const counts = ['M0 0H30', 'M0 0H.1', 'M0 0H1e6'].map((data) => subpathsOf(data)[0].pts.length);
  expect(counts).toEqual([21, 3, 401]);
});
