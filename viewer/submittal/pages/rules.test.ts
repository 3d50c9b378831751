/*
 * Checks two pure rules by tables of cases: which evidence boxes survive untidy input, and which
 * link a tap means.
 */
import { expect, test } from 'vitest';
import { evidence } from './evidence.ts';
import { linkUnder } from './link-rule.ts';

test.each([
  [
    'values are brought into the page',
    [{ page: 1, boxes: [[-5, 10, 2000, '20']] }],
    [[1, [[0, 10, 1000, 20]]]],
  ],
  [
    'boxes without an inside go',
    [
      {
        page: 2,
        boxes: [
          [500, 500, 500, 900],
          [1, 2, 3],
          [1, 1, 2, 2],
        ],
      },
    ],
    [[2, [[1, 1, 2, 2]]]],
  ],
  [
    'pages that do not exist go',
    [
      { page: 0, boxes: [[1, 1, 2, 2]] },
      { page: 4, boxes: [[1, 1, 2, 2]] },
    ],
    [],
  ],
  [
    'the last entry with boxes counts',
    [
      { page: 1, boxes: [[1, 1, 2, 2]] },
      { page: 1, boxes: [[3, 3, 4, 4]] },
      { page: 1, boxes: [] },
    ],
    [[1, [[3, 3, 4, 4]]]],
  ],
  ['no list', null, []],
])('evidence boxes: %s', (_name, entries, found) => {
  // The 3 is the number of pages, so entries for pages 0 and 4 go. The cast lets malformed input
  // past the types.
  expect([...evidence(entries as never, 3)]).toEqual(found);
});

test.each([
  ['inside', { x: 15, y: 15 }, 'outer'],
  ['inside both: the smaller', { x: 55, y: 55 }, 'inner'],
  ['beside, within reach', { x: 105, y: 50 }, 'outer'],
  ['between two: the nearer', { x: 112, y: 50 }, 'right'],
  ['too far', { x: 50, y: 120 }, undefined],
])('the link under a tap: %s', (_name, point, name) => {
  const links = [
    { name: 'outer', r: [0, 0, 100, 100] as const },
    { name: 'inner', r: [50, 50, 60, 60] as const },
    { name: 'right', r: [115, 0, 200, 100] as const },
  ];
  // The reach is 14: at x = 112 `outer` is 12 away and `right` 3, so both qualify and the nearer
  // wins; at y = 120 `outer` is 20 away and nothing is found.
  expect(linkUnder(links, point, 14)?.name).toBe(name);
});
