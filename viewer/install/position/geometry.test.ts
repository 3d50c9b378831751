// The dimension lines of an item, the places of their pills, a hole's neighbours, and the view.
import { expect, test } from 'vitest';
import type { InstallRow } from '../record.ts';
import { type Dimension, geo, pillAt, punchNb } from './geometry.ts';
import { followSurface, P, pointAt, posFocus, posZoomAt, vbox } from './view.ts';

/**
 * Its left edge is at 100, not 0, so a distance taken from zero instead of from the edge shows up
 * as a wrong number.
 */
const surface = { u0: 100, u1: 700, v0: 0, v1: 1000 };
/**
 * Lies flat and 35 high, so its centre line is 17.5 from either edge: 142 becomes 159.5 at the top
 * and 823 becomes 840.5 at the bottom.
 */
const rail: InstallRow = {
  k: 'rail',
  cat: 'rail',
  box: { u0: 120, u1: 620, v0: 823, v1: 858 },
  dist: { l: 20, r: 80, t: 142, b: 823 },
};
const device: InstallRow = {
  k: 'device',
  box: { u0: 130, u1: 300, v0: 800, v1: 900 },
  dist: { l: 30, r: 400, t: 100, b: 800 },
  along: 10,
};
/**
 * Keeps the device's box, distances and `along`, yet the distances in `punch.c` win and a punched
 * item gets no offset line. They already run to the centre, so no half width is added.
 */
const hole = (k: string, cx: number, cy = 500, sf = 'door'): InstallRow => ({
  ...device,
  k,
  sf,
  punch: { shape: 'circle', w: 22, h: 22, cx, cy, c: { l: cx - 100, r: 700 - cx, t: 1000 - cy, b: cy } },
});
const upright = {
  ...rail,
  box: { u0: 120, u1: 155, v0: 100, v1: 900 },
  dist: { l: 20, r: 545, t: 100, b: 100 },
};
/**
 * Width equals height, which counts as lying flat: half of 40 goes onto top and bottom, not left
 * and right.
 */
const square = { ...rail, box: { u0: 100, u1: 140, v0: 0, v1: 40 }, dist: { l: 0, r: 560, t: 960, b: 0 } };

const told = (dims: Dimension[]) => dims.map(({ k, v, c }) => `${k}${v}${c ? 'c' : ''}`).join(' ');

test.each([
  ['a device on its rail', device, false, 'l30 r400 t100 b800 a10'],
  ['the same from the inside', device, true, 'l400 r30 t100 b800 a10'],
  ['a rail', rail, false, 'l20 r80 t159.5c b840.5c'],
  ['an upright rail from the inside', upright, true, 'l562.5c r37.5c t100 b100'],
  ['a square rail', square, false, 'l0 r560 t980c b20c'],
  ['a hole', hole('h', 250), false, 'l150c r450c t500c b500c'],
  ['a hole from the inside', hole('h', 250, 300), true, 'l450c r150c t700c b300c'],
  ['a side that is not known', { ...device, dist: { l: 30, t: null } }, false, 'l30 a10'],
  ['no box', { ...device, box: undefined }, false, ''],
])('%s: each line is as long as its number', (_name, row, mir, expected) => {
  // The rail is the carrier in every case, but only an unpunched row with a box and its own
  // `along` gets the "a" line.
  const { dims } = geo(row, surface, mir, rail);
  expect(told(dims)).toBe(expected);
  // Holds only while the distances of the fixtures agree with their boxes, since the numbers come
  // from the one and the line ends from the other.
  for (const { x1, y1, x2, y2, v } of dims) expect(Math.hypot(x2 - x1, y2 - y1)).toBe(v);
});

test('the server’s distances win over the boxes', () => {
  // The box alone would give 30 and 800. Without a carrier there is no offset either, although the
  // device has `along`.
  expect(told(geo({ ...device, dist: { l: 33, b: 7 } }, surface, false).dims)).toBe('l33 b7');
});

test('a pill leaves its line’s middle only to keep off the item, also on a line of no length', () => {
  const corner = {
    k: 'c',
    box: { u0: 100, u1: 200, v0: 900, v1: 1000 },
    dist: { l: 0, r: 500, t: 0, b: 900 },
  };
  const { dims, I } = geo(corner, surface, false);
  // The left line has no length, so its pill moves beside the item: 100 less a gap of 6 and a
  // width of 40 is 54.
  expect(dims.map((dim) => pillAt(dim, I, 40, 20)).map(({ x, y }) => [x, y])).toEqual([
    [54, -960],
    [430, -960],
    [130, -1026],
    [130, -460],
  ]);
});

test('the nearest holes on the same row and surface are the neighbours, as seen', () => {
  const me = hole('me', 400);
  // At the limits: 505 is still on the row and 505.1 is not, 0.9 away is too near to count, and of
  // two at 120 the first stays.
  const rows = [
    me,
    hole('far', 600),
    hole('right', 520, 505),
    hole('tie', 520),
    hole('other row', 410, 505.1),
    hole('other door', 410, 500, 'door2'),
    hole('same place', 399.1),
    hole('left', 319.75),
  ];
  const seen = (mir: boolean) => {
    const { l, r } = punchNb(rows, me, mir);
    return [l?.row.k, l?.v, r?.row.k, r?.v];
  };
  expect(seen(false)).toEqual(['left', 80.3, 'right', 120]);
  expect(seen(true)).toEqual(['right', 120, 'left', 80.3]);
});

test('the view zooms about a point within its limits, and stays until the surface changes', () => {
  const { S, I } = geo(device, surface, false);
  followSurface('plate', S);
  expect(vbox()).toMatchObject({ y: -1120, h: 1240 });
  const at = { x: 100, y: 50 };
  const before = pointAt(at);
  posZoomAt(at, 1000);
  // The same key again must leave the zoom alone; the new key further down resets it, though the
  // rectangle is the same.
  followSurface('plate', S);
  expect([P.s, pointAt(at)]).toEqual([60, { x: expect.closeTo(before.x), y: expect.closeTo(before.y) }]);
  posZoomAt(at, 0.001);
  expect(P.s).toBe(0.6);
  posFocus({ ...I, w: 0, h: 0 });
  expect([P.s, P.cx, P.cy]).toEqual([40, 130, -900]);
  followSurface('door', S);
  expect([P.s, P.cx, P.cy]).toEqual([1, 400, -500]);
});
