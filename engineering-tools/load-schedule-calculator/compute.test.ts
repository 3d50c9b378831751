/*
 * Checks the load schedule from currents through breakers and cables to the cards and alerts. Most
 * cases vary the first load of the example and use a system diversity of 0.8. They concentrate on
 * boundaries: limits met exactly, circuits larger than the tables, missing power factors and
 * schedules without demand.
 */
import { expect, test } from 'vitest';
import { computeSchedule, type Load } from './compute.ts';
import { alerts, metrics, summaryRows } from './results.ts';
import { EXAMPLE } from './tables.ts';

const example = EXAMPLE.map(([desc, phase, type, kw, pf, qty, df], i): Load => {
  return { id: i + 1, desc, phase, type, kw, pf, qty, df };
});
const one = (change: Partial<Load>): Load => ({ ...example[0], ...change });
const texts = (loads: Load[], volts = 400) =>
  alerts(computeSchedule(loads, volts, 0.8)).map(({ text }) => text);

// At 230 V the system counts as single-phase, so the first load's current loses the divisor √3 and
// rises from 76.4 to 230.2 A. Loads on one phase barely change, since on 400 V they already had
// 400 / √3 = 231 V.
test.each<[number, string[]]>([
  [
    400,
    [
      '76.4 A, 100 A, 25 mm²',
      '34.6 A, 50 A, 10 mm²',
      '52.0 A, 80 A, 25 mm²',
      '28.9 A, 40 A, 6 mm²',
      '39.7 A, 50 A, 10 mm²',
      '62.8 A, 80 A, 25 mm²',
      '263.4 A, 400 A, 240 mm²',
    ],
  ],
  [
    230,
    [
      '230.2 A, 315 A, 185 mm²',
      '34.8 A, 50 A, 10 mm²',
      '52.2 A, 80 A, 25 mm²',
      '29.0 A, 40 A, 6 mm²',
      '119.6 A, 160 A, 70 mm²',
      '189.3 A, 250 A, 120 mm²',
      '793.6 A, 1000 A, 400 mm²',
    ],
  ],
])('the example on %d V: current, breaker, cable', (volts, expected) => {
  const result = computeSchedule(example, volts, 0.8);
  // The incomer is appended as a last circuit. Its printed current is the balanced one, while its
  // breaker follows the most loaded phase and the largest load.
  const circuits = [...result.rows, result].map(
    ({ current, breaker, cable }) => `${current.toFixed(1)} A, ${breaker} A, ${cable} mm²`,
  );
  expect(circuits).toEqual(expected);
});

// The demand is 1 / 0.5 × 10 × 0.3 × 0.8 = 4.8 kVA, or 40 A at 120 V, and 40 / 0.8 = 50. A lookup
// without tolerance could skip to the next size.
test('a breaker may be used at exactly 80 %', () => {
  // In binary the incomer's current is 40.00000000000001 A.
  expect(computeSchedule([one({ kw: 1, pf: 0.5, qty: 10, df: 0.3 })], 120, 0.8).breaker).toBe(50);
});

test('the totals of the example', () => {
  const result = computeSchedule(example, 400, 0.8);
  const cards = Object.values(metrics(result)).map(
    ({ value, unit = '', sub }) => `${value} ${unit} / ${sub}`,
  );
  expect(cards).toEqual([
    '344.0 kVA / 6 loads',
    '196.2 kW / DF avg 0.66',
    '182.5 kVA / System DF = 0.8',
    '263.4 A / 400V 3-Ph',
    '0.860  / kW / kVA weighted',
    '70.6 kVA / 31% of total',
    '74.2 kVA / 33% of total',
    '83.4 kVA / 37% of total',
  ]);
  expect(String(summaryRows(result))).toContain('228.15 kVA');
  // The phases carry 70.6 to 83.4 kVA, and (83.4 − 70.6) / 83.4 is about 15.4%.
  expect(texts(example)).toEqual([
    'Phase imbalance 15.4% exceeds 10% limit. Redistribute single-phase loads across phases.',
  ]);
});

// In the last case one unit draws 1200 / 0.85 kVA, or 2037.7 A, and needs a 2547.1 A breaker.
// Demand factor and diversity bring the incomer's own current down to 163.0 A, yet it still takes
// over the load's 2000 A breaker.
test.each<[string, Load[], number, string[]]>([
  [
    'poor power factor',
    [one({ pf: 0.7 })],
    400,
    ['Overall power factor 0.70 is below 0.80. Consider power factor correction capacitors.'],
  ],
  [
    'imbalance of exactly 10 %',
    [one({ phase: 'L1', kw: 10 }), one({ phase: 'L2', kw: 9 }), one({ phase: 'L3', kw: 9 })],
    400,
    [],
  ],
  [
    'a breaker beyond every cable',
    example,
    230,
    [
      'Phase imbalance 15.4% exceeds 10% limit. Redistribute single-phase loads across phases.',
      'No listed size is large enough for: TOTALS Cable (1000.0 A needed, largest 546 A). The sizes shown are too small.',
    ],
  ],
  [
    'a load beyond every breaker',
    [one({ desc: '', kw: 1200, qty: 1, df: 0.1 })],
    400,
    [
      'No listed size is large enough for: Load 1 CB (2547.1 A needed, largest 2000 A), Load 1 Cable (2037.7 A needed, largest 546 A), TOTALS Cable (2000.0 A needed, largest 546 A). The sizes shown are too small.',
      'Main incomer breaker and cable are chosen for the most loaded phase (163.0 A) and the largest load, not for the balanced 163.0 A.',
    ],
  ],
])('alerts: %s', (_, loads, volts, expected) => {
  expect(texts(loads, volts)).toEqual(expected);
});

// A power factor of 0 makes that load's kVA NaN, which spreads through the sums to the incomer.
// The description also shows that markup typed by a user is escaped.
test('without a power factor nothing is said about a load and the totals', () => {
  const result = computeSchedule([...example, one({ id: 7, desc: '<b>7</b>', pf: 0 })], 400, 0.8);
  expect(metrics(result).incomer.value).toBe('—');
  expect(alerts(result)).toEqual([]);
  expect(String(summaryRows(result))).toContain('&lt;b&gt;7&lt;/b&gt;');
});

// With 0 kW the ratios would be 0 / 0, so the power factor falls back to 0.85 and the imbalance to
// 0.
test('an empty schedule has no phases to compare', () => {
  const { phase, ...idle } = one({ kw: 0 });
  const result = computeSchedule([{ ...idle, phase }], 400, 0.8);
  expect(metrics(result).phaseA.sub).toBe('0% of total');
  expect(result).toMatchObject({ pf: 0.85, imbalance: 0 });
});

// In the first case the phase's 27.7 A would need only 34.6 A of breaker, but the load alone draws
// 34.6 A and needs 43.3, hence 50. In the second each unit is small, and the phase's 69.3 A needs
// 86.6, hence 100.
test.each<[string, Partial<Load>, number, number, string]>([
  [
    'the largest load',
    { kw: 8, qty: 1 },
    50,
    10,
    '(27.7 A) and the largest load, not for the balanced 9.2 A.',
  ],
  [
    'the most loaded phase',
    { kw: 1, qty: 20 },
    100,
    25,
    '(69.3 A) and the largest load, not for the balanced 23.1 A.',
  ],
])('the incomer is no smaller than %s needs', (_, change, breaker, cable, reason) => {
  const result = computeSchedule([one({ phase: 'L1', pf: 1, df: 1, ...change })], 400, 0.8);
  expect(result).toMatchObject({ breaker, cable });
  expect(alerts(result).at(-1)?.text).toBe(
    `Main incomer breaker and cable are chosen for the most loaded phase ${reason}`,
  );
});
