/*
 * Checks the short-circuit calculation together with the texts and table rows made from it. Each
 * case changes a few inputs of one base system, runs compute and compares rounded figures or the
 * wording shown to the user.
 */
import { describe, expect, test } from 'vitest';
import { compute, type Inputs } from './compute.ts';
import { alerts, equipmentRows, impedanceRows, metrics } from './results.ts';

const base: Inputs = {
  standard: 'IEC',
  Un: 400,
  c: 1.1,
  source: { MVA: 250 },
  runs: [{ size: 50, material: 'Cu', length: 50 }],
};
const transformer = { rating: 630, uk: 5 };
/**
 * A run of zero length adds no impedance, which leaves the utility alone.
 */
const noCable = [{ ...base.runs[0], length: 0 }];
const cards = (change: Partial<Inputs>) =>
  metrics(compute({ ...base, ...change })).map(({ value, kind, sub }) => `${value} ${kind} ${sub}`);
const texts = (change: Partial<Inputs>) => alerts(compute({ ...base, ...change })).map(({ text }) => text);
/**
 * Splits at the end of each cell and strips the tags. What follows the last cell remains as a
 * final entry, and entities stay encoded, hence &gt; in the expected texts.
 */
const cells = (markup: unknown) =>
  String(markup)
    .split('</td>')
    .map((cell) => cell.replace(/<[^>]+>/g, ''));

// The source has 1.1 × 400² / 250 MVA = 0.704 mΩ, and with the cable the total is 24.141 mΩ, so
// Ik3 = 440 / (√3 × 24.141) = 10.52 kA. The shares add up to more than 100 % because each compares
// a magnitude with that of the vector sum.
test('the usual system', () => {
  expect(cards({})).toEqual([
    '10.52 warning Peak ip = 15.18 kA',
    '9.11 primary = (√3/2) × Ik3',
    '6.31 info TN system (approx)',
    '15.18 accent κ = 1.020',
    '24.141 primary R=23.37 X=6.05 mΩ',
    '0.3 success Acceptable',
    '11.04 warning Cable/busbar sizing',
  ]);
  expect(texts({})).toEqual([]);
  expect(cells(impedanceRows(compute(base)))).toEqual([
    ...['Utility Source', '0.070', '0.701', '0.704', '2.9%'],
    ...['Cable 1 (50mm² Cu, 50m)', '23.300', '5.350', '23.906', '99.0%'],
    ...['TOTAL', '23.370', '6.051', '24.141', '100%', ''],
  ]);
});

// With the utility alone c cancels out, since it scales both the voltage and the source's
// impedance: 250 MVA / (√3 × 400 V) = 360.84 kA. Motors of 200 kVA add 1.15 kA to Ik3 and thereby
// raise ip, while Ik2 and Ik1 stay as they were.
describe('Ik3, Ik2, Ik1, ip', () => {
  test.each<[string, Partial<Inputs>, string[]]>([
    ['with a transformer', { transformer }, ['8.21', '7.11', '4.93', '12.07']],
    ['motors add to Ik3 only', { transformer, motor: 200 }, ['9.37', '7.11', '4.93', '13.76']],
    ['the utility alone, whatever c', { runs: noCable }, ['360.84', '312.50', '216.51', '891.00']],
    ['the same with the least c', { runs: noCable, c: 0.95 }, ['360.84', '312.50', '216.51', '891.00']],
    [
      'IEEE: the utility alone',
      { runs: noCable, standard: 'IEEE' },
      ['360.84', '312.50', '306.72', '891.00'],
    ],
    ['IEEE has no factor c', { standard: 'IEEE' }, ['9.58', '8.29', '8.14', '13.81']],
    ['aluminium', { runs: [{ size: 50, material: 'Al', length: 50 }] }, ['6.55', '5.68', '3.93', '9.45']],
  ])('%s', (_, change, expected) => {
    const { Ik3, Ik2, Ik1, ip } = compute({ ...base, ...change });
    expect([Ik3, Ik2, Ik1, ip].map((value) => value.toFixed(2))).toEqual(expected);
  });
});

const HIGH_LEVEL =
  'Fault level > 25 kA — verify all switchgear is rated accordingly. Consider splitting the busbar or adding series impedance.';

// Motors of 1000 kVA give 5.77 of 13.99 kA, hence 41 %. Without resistance X/R cannot be divided
// out, and compute reports 50.
test.each<[string, Partial<Inputs>, string[]]>([
  ['few motors', { transformer, motor: 200 }, []],
  [
    'many motors',
    { transformer, motor: 1000 },
    ['Motor contribution is 41% of fault level — include in protection coordination study.'],
  ],
  [
    'a source without resistance',
    { source: { R: 0, X: 5 }, runs: noCable },
    [
      HIGH_LEVEL,
      'High X/R ratio (50.0) — significant DC offset. Equipment must withstand peak current of 143.70 kA.',
    ],
  ],
])('alerts: %s', (_, change, expected) => {
  expect(texts(change)).toEqual(expected);
});

// A fault rating of 65 kA implies 2.2 × 65 = 143 kA, but the peak of 143.70 kA rounds up to 144,
// which wins.
test.each<[string, Partial<Inputs>, string[]]>([
  ['16 kA', {}, ['16 kA rated (IEC 61439)', 'Icu ≥ 16 kA', 'Ipk ≥ 35 kA', '≥ 16 kA class']],
  [
    'never less than the peak',
    { source: { R: 0, X: 5 }, runs: noCable },
    ['65 kA rated (IEC 61439)', 'Icu ≥ 65 kA', 'Ipk ≥ 144 kA', '≥ 65 kA class'],
  ],
  [
    'beyond all ratings',
    { runs: noCable },
    ['&gt;100 kA rated (IEC 61439)', 'Icu ≥ &gt;100 kA', 'Ipk ≥ 892 kA', '≥ &gt;100 kA class'],
  ],
])('equipment: %s', (_, change, expected) => {
  const found = cells(equipmentRows(compute({ ...base, ...change })));
  expect([2, 6, 10, 18].map((i) => found[i])).toEqual(expected);
});

// The base still carries c = 1.1, which must have no effect here: 400² / 250 MVA is 0.64 mΩ, where
// IEC would give 0.704.
test('under IEEE the impedance shown is the one that gives the current', () => {
  const { Ik3, Ztot, comps } = compute({ ...base, standard: 'IEEE', runs: noCable });
  expect(Ik3).toBeCloseTo(400 / (Math.sqrt(3) * Ztot), 9);
  expect(Math.hypot(comps[0].R, comps[0].X)).toBeCloseTo(0.64, 9);
});
