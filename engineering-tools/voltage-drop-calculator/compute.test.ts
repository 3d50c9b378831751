/*
 * Checks the voltage drop calculation together with the texts made from it. Each case changes a
 * few fields of one base input and compares the cards and alerts as the user reads them; further
 * tests look at unrounded numbers across temperatures, at the comparison of sizes and at
 * aluminium.
 */
import { describe, expect, test } from 'vitest';
import { compute, type Inputs, passes } from './compute.ts';
import { alerts, metrics } from './results.ts';

/**
 * At 30 °C neither resistance nor capacity is corrected, so the expected 0.669 mΩ/m and 125 A are
 * the plain table values.
 */
const reset: Inputs = {
  sysType: '3ph',
  condType: 'cu',
  Vs: 400,
  Ib: 100,
  pf: 0.85,
  maxVDpct: 3,
  sizeVal: 35,
  L: 150,
  method: 'C',
  Tamb: 30,
};

const values = (inputs: Inputs) =>
  Object.values(metrics(compute(inputs))).map(({ value, unit = '' }) => `${value}${unit}`);

describe('voltage drop', () => {
  // For the base input, √3 × (0.669 × 0.85 + 0.090 × 0.527) is about 1.067, times 100 A and 150 m
  // over 1000 gives 16.01 V, or 4 % of 400 V. The 12 V limit is used up after 112 m.
  test.each<[string, Partial<Inputs>, string[], string[]]>([
    [
      'after Reset',
      {},
      ['16.01V', '384.0V', '0.669', '0.090', '112m', '125A'],
      ['Voltage drop 4.00% EXCEEDS limit of 3%. Maximum allowable cable length at this size is 112m.'],
    ],
    [
      'at open',
      { sizeVal: 1.5, method: 'B2' },
      ['321.62V', '78.4V', '14.480', '0.135', '6m', '14A'],
      [
        'Voltage drop 80.40% EXCEEDS limit of 3%. Maximum allowable cable length at this size is 6m.',
        'Load current 100A exceeds cable capacity Iz=14A after derating. Select larger cable.',
        'Load current 100A is above 90% of derated capacity (14A). Increase cable size for thermal margin.',
      ],
    ],
    [
      'single-phase',
      { sysType: '1ph', Vs: 230 },
      ['18.48V', '211.5V', '0.669', '0.090', '56m', '125A'],
      ['Voltage drop 8.04% EXCEEDS limit of 3%. Maximum allowable cable length at this size is 56m.'],
    ],
    [
      'buried, with three loaded conductors',
      { method: 'D1', L: 50 },
      ['5.34V', '394.7V', '0.669', '0.090', '112m', '104A'],
      ['Load current 100A is above 90% of derated capacity (104A). Increase cable size for thermal margin.'],
    ],
    [
      'direct current knows no power factor',
      { sysType: 'dc', Vs: 48, Ib: 20, sizeVal: 16, L: 30, pf: 0.3, maxVDpct: 4 },
      ['1.66V', '46.3V', '1.380', '0.000', '35m', '76A'],
      ['Voltage drop 3.45% is close to limit (4%). Consider next cable size up for design margin.'],
    ],
  ])('%s', (_, change, cards, texts) => {
    const inputs = { ...reset, ...change };
    expect(values(inputs)).toEqual(cards);
    expect(alerts(compute(inputs)).map(({ text }) => text)).toEqual(texts);
  });

  // The conductor is taken as 30 °C above ambient, but 70 °C up to an ambient of 30 and never
  // above 90. So 35 gives 65 °C and a lower resistance, while 60 and 75 both give 90. Capacity
  // bottoms out at half, 62.5 A.
  test.each([
    [30, 0.669, 125],
    [35, 0.669 * (1 - 5 * 0.00393), 125 * Math.sqrt(35 / 40)],
    [45, 0.669 * (1 + 5 * 0.00393), 125 * Math.sqrt(25 / 40)],
    [60, 0.669 * (1 + 20 * 0.00393), 62.5],
    [75, 0.669 * (1 + 20 * 0.00393), 62.5],
  ])('at %d °C', (Tamb, r, Iz) => {
    const result = compute({ ...reset, Tamb });
    expect(result.r).toBeCloseTo(r, 6);
    expect(result.Iz).toBeCloseTo(Iz, 6);
  });

  test('compares every size', () => {
    const result = compute(reset);
    expect(result.alternatives.filter((cable) => passes(cable, result)).map(({ cd }) => cd.size)).toEqual([
      70, 95, 120, 150, 185, 240, 300,
    ]);
  });
});

test('aluminium carries 78 % of what copper does, in every size', () => {
  // 110 A lies between the 125 A of copper and the 97.5 A of aluminium at 35 mm², and 20 m keeps
  // copper's drop near 0.6 %.
  const copper = compute({ ...reset, Ib: 110, L: 20 });
  // A result contains its inputs, so it can serve as input again.
  const aluminium = compute({ ...copper, condType: 'al' });
  expect([passes(copper, copper), passes(aluminium, aluminium)]).toEqual([true, false]);
  // The comparison is exact, which works because getIz multiplies by the material factor last;
  // another order could round differently.
  expect(aluminium.alternatives.map(({ Iz }) => Iz)).toEqual(copper.alternatives.map(({ Iz }) => Iz * 0.78));
});
