/*
 * Pins down the numbers of the cable sizing and the sentences made from them. Each case lays a few
 * changed inputs over one common set and passes the whole to `compute`. Its result is either
 * compared directly or handed on to the functions that write the cards, alerts, formula and
 * summary. The expected values are written out and not calculated, so a change to a table, a
 * rounding or a wording shows up here.
 */
import { describe, expect, test } from 'vitest';
import { compute, currentOfPower, type Inputs } from './compute.ts';
import { alerts, components, formula, metrics } from './results.ts';

/**
 * Cases spread their changes over this and never alter it. Left as it is, its derating factors
 * multiply to 1.000 and it gets 35 mm² with 121 A. Length 0 means no voltage drop, so cases about
 * the drop set a length.
 */
const base: Inputs = {
  std: 'IEC',
  phase: 3,
  mode: 'A',
  cond: 'Cu',
  cores: 'multi',
  arm: true,
  ins: 'XLPE',
  par: 1,
  Ib: 100,
  method: 'B2',
  ambTemp: 30,
  nCirc: 1,
  arrang: 'touching',
  length: 0,
  soilRes: 2.5,
  pf: 0.85,
  nomV: 380,
  circT: 'power',
  VD_LIM: 5,
};
const nec: Partial<Inputs> = { std: 'NEC', nomV: 208 };
const tray: Partial<Inputs> = { method: 'C', ambTemp: 40, nCirc: 3 };
/**
 * The sentences carry markup for the page. This removes the bold tags and restores "<", so the
 * expected texts can be written as they are read.
 */
const text = (value: unknown) =>
  String(value)
    .replace(/<\/?b>/g, '')
    .replace(/&lt;/g, '<');

// Capacity and fuse are for one cable, the breaker for the whole load: 600 A over three cables
// gives 220 A, 200 A and 630 A. The cable must also carry its share of the breaker. At 101 A the
// breaker is 125 A, so 35 mm² with 121 A is passed over for 50 mm² with 145 A; 63 A against 63 A
// is enough.
describe('the size, its derated capacity, fuse and breaker', () => {
  test.each<[string, Partial<Inputs>, string, number, number | undefined, number]>([
    ['100 A', {}, '35 mm²', 121, 100, 100],
    ['the cable carries its breaker', { Ib: 101 }, '50 mm²', 145, 125, 125],
    ['warm and grouped', { ...tray, Ib: 45 }, '16 mm²', 59.9, 50, 50],
    ['the same in PVC and aluminium', { ...tray, Ib: 45, ins: 'PVC', cond: 'Al' }, '35 mm²', 61.9, 50, 50],
    ['a capacity equal to the breaker', { Ib: 60, method: 'C', nCirc: 25 }, '50 mm²', 63, 63, 63],
    ['three cables in parallel', { Ib: 600, par: 3 }, '95 mm²', 220, 200, 630],
    ['the same, counted as circuits', { Ib: 600, par: 3, nCirc: 3 }, '185 mm²', 230.3, 200, 630],
    ['buried, three-phase', { method: 'D1' }, '35 mm²', 115, 100, 100],
    ['buried, single-phase', { method: 'D1', phase: 1 }, '25 mm²', 116, 100, 100],
    ['the smallest in a wall', { method: 'A1', Ib: 5 }, '1.5 mm²', 14.5, 13, 6],
    ['beyond the table', { Ib: 2000 }, '630 mm²', 700, 630, 1000],
    ['less than the smallest fuse', { ...nec, Ib: 1, override: 0.1 }, '14 AWG', 2, undefined, 6],
    ['NEC', { ...nec, Ib: 40 }, '8 AWG', 50, 50, 40],
    ['NEC counts conductors', { ...nec, nCirc: 3 }, '3/0 AWG', 140, 125, 100],
    ['NEC, two conductors a circuit', { ...nec, phase: 1, nCirc: 3 }, '2/0 AWG', 140, 125, 100],
    ['NEC has no 3 AWG in aluminium', { ...nec, cond: 'Al', Ib: 60 }, '2 AWG', 90, 80, 63],
  ])('%s', (_, change, label, derated, fuse, breaker) => {
    // Under NEC the cable is sized for 125 % of the load while the breaker follows the load
    // itself: 40 A needs 50 A, which 8 AWG just reaches, with a breaker of 40 A.
    const { cableLabel, Iz_derat, fuseR, mccbR } = compute({ ...base, ...change });
    expect([cableLabel, Iz_derat, fuseR, mccbR]).toEqual([label, derated, fuse, breaker]);
  });
});

// Several rows lie between or beyond round values: 32.5 °C still has the factor 1 of 30 °C, and
// -2.5 °C the 1.22 of 0 °C. An override replaces `Cg` even above 1, while `Cg_auto` keeps the
// calculated 0.8. Soil resistivity changes the factor for D1 but not for B2.
test.each<[Partial<Inputs>, Partial<ReturnType<typeof compute>>]>([
  [{ ambTemp: 0 }, { Ca: 1.22 }],
  [{ ambTemp: 32.5 }, { Ca: 1 }],
  [{ ambTemp: -2.5 }, { Ca: 1.22 }],
  [{ ambTemp: -7.5 }, { Ca: 1.26 }],
  [
    { ambTemp: 70, ins: 'PVC' },
    { Ca: 0.5, Cpvc: 0.88 },
  ],
  [{ nCirc: 11 }, { Cg: 0.48 }],
  [{ nCirc: 51 }, { Cg: 0.3 }],
  [{ nCirc: 3, arrang: 'spaced' }, { Cg: 0.82 }],
  [
    { override: 1.5, nCirc: 2 },
    { Cg: 1.5, Cg_auto: 0.8 },
  ],
  [{ method: 'D1', soilRes: 1.25 }, { Cs: 1.18 }],
  [{ method: 'B2', soilRes: 1.25 }, { Cs: 1 }],
  [
    { ...nec, ambTemp: 90, ins: 'PVC' },
    { Ca: 0.33, Cpvc: 1 },
  ],
  [{ ...nec, nCirc: 14 }, { Cg: 0.35 }],
])('factors of %o', (change, factors) => {
  // Compares just the factors that a row names; the others may have any value.
  expect(compute({ ...base, ...change })).toMatchObject(factors);
});

// The columns are volts, percent of the nominal voltage, and the longest run within the limit. For
// IEC, 8.15 V of 380 V is about 2.15 % at 80 m, so 5 % is reached at 80 × 5 / 2.15, or 186 m.
// Length 0 must give 0 for all three.
test.each<[string, Partial<Inputs>, number, number, number]>([
  ['IEC', { length: 80 }, 8.15, 2.15, 186],
  ['from power', { Ib: currentOfPower(22, 400, 0.85, base), nomV: 400, length: 80 }, 16.27, 4.07, 98],
  ['NEC in feet', { ...nec, Ib: 40, length: 100 }, 4.58, 2.2, 227],
  ['no length', {}, 0, 0, 0],
])('voltage drop, %s', (_, change, volts, percent, longest) => {
  // The comparison is exact, so `compute` itself has to round.
  const { vd_V, vd_pct, maxLen } = compute({ ...base, ...change });
  expect([vd_V, vd_pct, maxLen]).toEqual([volts, percent, longest]);
});

describe('what the results say', () => {
  test('cards of the 100 A example', () => {
    // A card without a unit leaves two spaces before the slash, as in the expected cable size.
    const cards = metrics(compute({ ...base, length: 80 }));
    expect(cards.map(({ value, unit = '', sub }) => `${value} ${unit} / ${sub}`)).toEqual([
      '100.00 A / 100.00 A per cable',
      '100.00 A / After all derating factors',
      '35 mm²  / Base Iz = 121 A',
      '121 A / Factor: 1.000',
      '2.15 % / 8.15 V | Limit: 5%',
      '186 m / For 5% VD limit',
    ]);
  });

  // Each row lists all alerts in their order, so an extra one fails as well. At 690 A the largest
  // cable carries the load with 700 A but not the 800 A breaker, so the alert names the breaker's
  // rating. The hint to count parallel cables as circuits comes with 3 cables and 2 circuits, but
  // not when the grouping factor is given by hand.
  test.each<[string, Partial<Inputs>, string[]]>([
    ['nothing to say', { length: 80 }, []],
    [
      'too long',
      { length: 200 },
      ['Voltage drop 5.36% exceeds limit of 5%. Max allowed length: 186 m. Consider next cable size up.'],
    ],
    [
      'a load beyond all sizes',
      { Ib: 2000 },
      [
        'Derated cable capacity 700 A < design current 2000.0 A. Select larger cable or increase parallel runs.',
        'No listed size is large enough for: Cable (2000.0 A needed, largest 700 A), MCB / MCCB (2000.0 A needed, largest 1000 A). The sizes shown are too small.',
      ],
    ],
    [
      'a load that fits, but not its breaker',
      { Ib: 690 },
      [
        'Derated cable capacity 700 A < protective device rating 800.0 A. Select larger cable or increase parallel runs.',
        'No listed size is large enough for: Cable (800.0 A needed, largest 700 A). The sizes shown are too small.',
      ],
    ],
    [
      'NEC: 125 % of a continuous load',
      { ...nec, Ib: 400 },
      [
        'Derated cable capacity 475 A < 125% of the design current 500.0 A. Select larger cable or increase parallel runs.',
        'No listed size is large enough for: Cable (500.0 A needed, largest 475 A). The sizes shown are too small.',
      ],
    ],
    [
      'parallel cables that nobody counted, beyond all sizes',
      { Ib: 2400, par: 3, nCirc: 2, arrang: 'spaced' },
      [
        'Derated cable capacity 616 A < design current 800.0 A. Select larger cable or increase parallel runs.',
        'Parallel runs: each cable carries 800.0 A. All cables must be identical type, length, and routed the same way. Equal impedance between phases required.',
        'Parallel cables laid together count as circuits. Set Number of Circuits to 3 or more, unless they run apart.',
        'No listed size is large enough for: Cable (800.0 A needed, largest 616 A), MCB / MCCB (2400.0 A needed, largest 1000 A). The sizes shown are too small.',
      ],
    ],
    [
      'a grouping factor given by hand is taken as it is',
      { Ib: 60, par: 2, override: 1 },
      [
        'Parallel runs: each cable carries 30.0 A. All cables must be identical type, length, and routed the same way. Equal impedance between phases required.',
      ],
    ],
    [
      'small aluminium cables in a crowd',
      { Ib: 10, cond: 'Al', nCirc: 9, par: 2 },
      [
        'Combined derating 0.390 is very low. Review installation — consider cable tray or reducing circuit grouping.',
        'Parallel runs: each cable carries 5.0 A. All cables must be identical type, length, and routed the same way. Equal impedance between phases required.',
        'Aluminium conductors are not recommended below 25 mm². Verify with local wiring regulations.',
      ],
    ],
  ])('alerts: %s', (_, change, texts) => {
    expect(alerts(compute({ ...base, ...change })).map((alert) => text(alert.text))).toEqual(texts);
  });

  test('the formula adds up under NEC too', () => {
    // With all factors at 1 only the 125 % remains: 1.25 × 400 = 500 A.
    const result = compute({ ...base, ...nec, Ib: 400 });
    expect(text(formula(result))).toBe(
      'Iz_required = 1.25 × Ib/par ÷ (Ca×Cg×Cs×Cpvc×Cal) = 1.25 × 400.00 ÷ (1.000×1.000×1.000×1.00×1.00) = 500.00 A',
    );
  });

  test('the summary tells an override and a total of parallel cables', () => {
    // The total is the derated capacity of one cable times three, and the override of 0.9 is shown
    // beside the 0.800 it replaced.
    const rows = String(components(compute({ ...base, Ib: 600, par: 3, nCirc: 2, override: 0.9 })));
    expect(rows).toContain('2 circuits, touching (user override: auto was 0.800)');
    expect(rows).toContain('×3 = 683 A total');
  });
});

// The limit named is for all cables together: 202 A over two is 101 A each, and 2 × 121 A makes
// 242 A. At 100 A the smaller size is not passed over, so nothing is said.
test.each<[string, Partial<Inputs>, string[]]>([
  [
    'the breaker chose',
    { Ib: 101 },
    ['35 mm² carries the load too, but only a breaker set to 121 A or less protects it.'],
  ],
  [
    'the same in parallel',
    { Ib: 202, par: 2 },
    ['35 mm² carries the load too, but only a breaker set to 242 A or less protects it.'],
  ],
  ['the load chose', { Ib: 100 }, []],
  ['NEC sizes for 125 % instead', { ...nec, Ib: 101 }, []],
])('a size that was passed over is explained: %s', (_, change, expected) => {
  // Other alerts are filtered out, since the parallel case brings its own notices too.
  const all = alerts(compute({ ...base, ...change })).map((alert) => text(alert.text));
  expect(all.filter((words) => words.includes('carries the load'))).toEqual(expected);
});
