import { expect, test } from 'vitest';
import {
  alerts,
  arrangements,
  designLighting,
  getUF,
  type LightingInputs,
  type LightingResult,
  withinLimit,
} from './compute.ts';

const design = (changes: Partial<LightingInputs> = {}): LightingResult =>
  designLighting({
    L: 12,
    W: 8,
    H: 3,
    Hw: 0.8,
    Em: 500,
    phi: 4000,
    watts: 36,
    spaceType: 'office',
    ceiling: 0.7,
    walls: 0.5,
    MF: 0.75,
    ...changes,
  });

const HIGH_BAY = { phi: 20000, watts: 150 };

test.each<[name: string, changes: Partial<LightingInputs>, values: string, pass: boolean]>([
  ['default room', {}, 'K 2.18, UF 0.655, N 25, 511 lux, 900 W, 9.4 W/m²', true],
  ['K at a point of the table', { L: 8, H: 2.8 }, 'K 2.00, UF 0.640, N 17, 510 lux, 612 W, 9.6 W/m²', true],
  ['small high room', { L: 5, W: 4, H: 4 }, 'K 0.69, UF 0.408, N 9, 551 lux, 324 W, 16.2 W/m²', false],
  ['high bay', { L: 5, W: 4, ...HIGH_BAY }, 'K 1.01, UF 0.492, N 2, 738 lux, 300 W, 15.0 W/m²', false],
  [
    'car park',
    { spaceType: 'car_park', Em: 75, phi: 18000, watts: 250 },
    'K 2.18, UF 0.655, N 1, 92 lux, 250 W, 2.6 W/m²',
    false,
  ],
  // In binary the quotient is 125.00000000000001; the count must not rise for it.
  [
    'whole quotient',
    { L: 8, H: 2.8, Em: 900, phi: 1200, watts: 15, MF: 0.6 },
    'K 2.00, UF 0.640, N 125, 900 lux, 1875 W, 29.3 W/m²',
    false,
  ],
])('%s', (_, changes, values, pass) => {
  const r = design(changes);
  const found = `K ${r.K.toFixed(2)}, UF ${r.UF.toFixed(3)}, N ${r.N}, ${r.Ea.toFixed(0)} lux, ${r.Wtotal} W, ${r.LPD.toFixed(1)} W/m²`;
  expect([found, withinLimit(r)]).toEqual([values, pass]);
});

test('a density equal to the limit passes', () => {
  expect(withinLimit({ ...design(), LPD: 10.8 })).toBe(true);
});

test('reflectances and the ends of the table bound the utilisation factor', () => {
  const factors = [getUF(2, 0.5, 0.5), getUF(2, 0.3, 0.3), getUF(2, 0.7, 0.7), getUF(-1, 0.7, 0.5)];
  expect([...factors, getUF(Number.POSITIVE_INFINITY, 0.7, 0.5)].map((uf) => uf.toFixed(3))).toEqual([
    '0.628',
    '0.608',
    '0.648',
    '0.380',
    '0.780',
  ]);
});

test('arrangements hold all luminaires without many to spare', () => {
  const grid = (r: LightingResult) =>
    arrangements(r).map(({ r, c, sx, sy, Ea }) => `${r}×${c} ${sx}×${sy} ${Ea.toFixed(0)}`);
  expect(grid(design()).slice(0, 5)).toEqual([
    '1×25 0.5×8.0 511',
    '2×13 0.9×4.0 532',
    '3×9 1.3×2.7 552',
    '4×7 1.7×2.0 573',
    '5×5 2.4×1.6 511',
  ]);
  expect(arrangements({ ...design(), N: 3 }).map(({ r, c }) => [r, c])).toEqual([
    [1, 3],
    [2, 2],
    [3, 1],
    [4, 1],
  ]);
});

test('alerts name what is off', () => {
  const texts = (changes: Partial<LightingInputs>) => alerts(design(changes)).map(({ text }) => text);
  expect(texts({})).toEqual([]);
  expect(texts({ L: 5, W: 4, ...HIGH_BAY })).toEqual([
    'Over-lit: 738 lux vs 500 lux target (48% excess). Consider dimming controls or fewer luminaires.',
    'LPD 15.0 W/m² exceeds ASHRAE 90.1 limit (10.8 W/m²). Use higher-efficacy LED luminaires.',
  ]);
  expect(texts({ L: 5, W: 4, H: 4 })).toEqual([
    'LPD 16.2 W/m² exceeds ASHRAE 90.1 limit (10.8 W/m²). Use higher-efficacy LED luminaires.',
    'Low room index K=0.69 — room is small relative to height. Consider recessed or suspended luminaires for better UF.',
  ]);
});
