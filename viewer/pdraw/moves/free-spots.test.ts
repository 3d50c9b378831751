// Finding room for a new part.
import { describe, expect, test } from 'vitest';
import { Dice } from '../../../devapp/sample/offer/random-panel.ts';
import { box, layoutOf } from '../../../devapp/testing/hand-made-layout.ts';
import type { Rect } from '../base/primitive.ts';
import { areaFor, boxHit, freeSpot, obstaclesOf } from './free-spots.ts';

/**
 * The tests follow the three steps of placing a part: which placements block it, where the nearest
 * free spot lies, and which area it may go in. The search is checked against hand-worked spots and
 * then against a plain trial of every grid offset. This area and box serve the search tests, where
 * a centred box starts at 45, 45.
 */
const area = { x: 0, y: 0, w: 100, h: 100 };
const size = { w: 10, h: 10 };

test('devices, bars and added symbols are obstacles; areas, followers and what is ignored are not', () => {
  const at = [0, 0, 40, 20] as [number, number, number, number];
  const { inside } = layoutOf([
    box('locked', at, { lock: 1 }),
    box('bar', at, { layer: 'infra' }),
    box('part', at, { layer: 'annot', pk: 'feeder:1:1' }),
    box('added', at, { layer: 'annot', added: true, rot: 30 }),
    box('note', at, { layer: 'annot' }),
    box('label', at, { follow: 'in:part' }),
    box('ghost', at, { layer: 'ghost', pk: 'feeder:1:1' }),
    box('plate', at, { layer: 'infra', role: 'plate' }),
    box('byKey', at),
    box('byPid', at),
  ]).views;
  // One name is a stable key and the other a pid, as either exempts a placement; only the presence
  // of the key counts, not its value.
  const obstacles = obstaclesOf(inside, { byKey: 1, 'in:byPid': 1 });
  expect(obstacles.map(({ pid }) => pid)).toEqual(['in:locked', 'in:bar', 'in:part', 'in:added']);
  // The bounds of the turned box count: 40 · cos 30° + 20 · sin 30° = 34.64 + 10.
  expect(obstacles[3].w).toBeCloseTo(44.64);
});

describe('the search', () => {
  const beside = (x: number) => ({ obstacles: [{ x, y: 0, w: 5, h: 100 }] });

  // With the obstacle at 58 the box ends at 55, exactly 3 mm away, which is allowed; at 57.9 it
  // has to step left to 40. The far point keeps its own grid: 899997 − 179982 · 5 = 87, while 92
  // would end at 102, outside the area.
  test.each([
    ['the wanted place', { x: 20.004, y: 30 }, {}, { x: 15, y: 25 }],
    ["the area's centre for a missing x", { y: 30 }, {}, { x: 45, y: 25 }],
    ['3 mm from an obstacle', null, beside(58), { x: 45, y: 45 }],
    ['2.9 mm from it', null, beside(57.9), { x: 40, y: 45 }],
    ['touching it, without a gap', null, { ...beside(55), gap: 0 }, { x: 45, y: 45 }],
    ['above before below', null, { step: 20, obstacles: [{ x: 0, y: 50, w: 100, h: 1 }] }, { x: 45, y: 25 }],
    ['a point far outside', { x: 900_002, y: 30 }, {}, { x: 87, y: 25 }],
    ['no room, from far outside', { x: 1e300, y: -1e300 }, { obstacles: [area] }, null],
  ])('%s', (_, prefer, options, spot) => {
    expect(freeSpot(null, size, prefer, area, options)).toEqual(spot);
  });

  test('without an area the view is searched, around its own obstacles', () => {
    const { inside } = layoutOf([box('Q1', [0, 0, 800, 140])]).views;
    // The centred box starts at y 133.5, but `Q1` ends at 140 and needs 3 mm more, so 138.5 fails
    // too and 143.5 is the first free row.
    expect(freeSpot(inside, size)).toEqual({ x: 395, y: 143.5 });
    expect(freeSpot(inside, size, null, null, { ignore: { Q1: true } })).toEqual({ x: 395, y: 133.5 });
    // Wider than the view, without width, and with neither a view nor an area.
    const unfit = [
      freeSpot(inside, { w: 801, h: 1 }),
      freeSpot(inside, { w: 0, h: 1 }),
      freeSpot(null, size),
    ];
    expect(unfit).toEqual([null, null, null]);
  });

  /** Every offset of the grid, sorted by ring, distance, row and column. */
  const steps = Array.from({ length: 81 }, (_, i) => i - 40);
  const ring = ([i, j]: number[]) => Math.max(Math.abs(i), Math.abs(j));
  // The sort is stable, so equal distances keep the order of generation: upper rows first, then
  // left. 40 steps of 5 mm reach 200 mm, more than the 145 mm that the farthest wanted point can
  // need.
  const offsets = steps
    .flatMap((j) => steps.map((i) => [i, j]))
    .sort((a, b) => ring(a) - ring(b) || a[0] ** 2 + a[1] ** 2 - (b[0] ** 2 + b[1] ** 2));

  test('it finds what trying every spot in order finds', () => {
    const dice = new Dice(1);
    for (let round = 0; round < 200; round++) {
      const obstacles = dice.several(0, 25, (): Rect => {
        const [x, y, w, h] = [110, 110, 50, 50].map((most) => dice.between(0, most));
        return { x: x - 20, y: y - 20, w, h };
      });
      const prefer = { x: dice.between(-50, 150), y: dice.between(-50, 150) };
      // The 5 and 3 repeat the default step and gap of `freeSpot` and must change with them.
      const first = offsets
        .map(([i, j]) => ({ x: prefer.x - 5 + 5 * i, y: prefer.y - 5 + 5 * j }))
        .filter(({ x, y }) => x >= 0 && x <= 90 && y >= 0 && y <= 90)
        .find((spot) => !obstacles.some((obstacle) => boxHit({ ...spot, ...size }, obstacle, 3)));
      expect(freeSpot(null, size, prefer, area, { obstacles })).toEqual(first ?? null);
    }
  });
});

describe('areas', () => {
  const enclosure = box('encl', [0, 0, 600, 250], { role: 'enclosure' });
  const plate = box('plate', [20, 20, 560, 200], { role: 'plate' });
  const front = [0, 300].map((x) => box(`door${x}`, [x, 0, 300, 250], { role: 'door' }));
  // The section without width is dropped. The last one has no height and takes the layout's, 277.
  const sections = [
    { x: 0, w: 0 },
    { x: 0, w: 200, h: 250 },
    { x: 200, y: 5, w: 400 },
  ];
  const lineUp = layoutOf([enclosure, plate], { front, sections });
  // Only one section with a width is left here, too few to choose between, so the plate is the
  // area.
  const oneBox = layoutOf([enclosure, plate], { front: [enclosure], sections: sections.slice(0, 2) });

  test.each([
    ['the section under the point', lineUp, 'inside', { x: 300, y: -999 }, [200, 5, 400, 277]],
    ['else the first section', lineUp, 'inside', { x: 700, y: 10 }, [0, 0, 200, 250]],
    ['the leaf under a point without y', lineUp, 'front', { x: 400 }, [300, 0, 300, 250]],
    ['else the first leaf', lineUp, 'front', { x: 400, y: 300 }, [0, 0, 300, 250]],
    ['the plate of one section', oneBox, 'inside', null, [20, 20, 560, 200]],
    ['the enclosure without leaves', oneBox, 'front', null, [0, 0, 600, 250]],
    ["the layout's size", layoutOf([]), 'inside', null, [0, 0, 800, 277]],
  ])('%s', (_, layout, view, point, [x, y, w, h]) => {
    expect(areaFor(layout, view, point)).toEqual({ x, y, w, h });
  });
});
