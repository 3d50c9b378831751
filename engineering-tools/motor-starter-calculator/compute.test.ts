/*
 * Checks the motor starter calculation from the inputs to the texts on the page, using one 15 kW
 * reference motor that each case changes in a few fields. Most expected values are the formatted
 * strings a user reads, so a change in rounding or wording fails as well as a change in the
 * arithmetic. The later groups cover cable sizing, the NEC rules, loads beyond the tables and the
 * curve of the starting current.
 */
import { describe, expect, test } from 'vitest';
import { compute, getContactorSize, type Inputs, type Starter } from './compute.ts';
import { startingProfile } from './profile.ts';
import { alerts, components, formula, metrics } from './results.ts';

/**
 * The full-load current of this motor, 27.69 A, is behind most numbers below: 15000 / (√3 × 400 ×
 * 0.85 × 0.92).
 */
const motor: Inputs = {
  standard: 'IEC',
  phase: 3,
  kw_input: 15,
  voltage: 400,
  pf: 0.85,
  eff: 0.92,
  serviceFactor: 1,
  duty: 'S1',
  ambTemp: 40,
  starter: { type: 'DOL', factor: 7 },
  cableMethod: 'free_air',
  insulation: 'XLPE',
};
/**
 * Under NEC the power is in HP: 20 × 0.7457 = 14.91 kW, which at 480 V gives 22.94 A.
 */
const nec: Partial<Inputs> = { standard: 'NEC', kw_input: 20, voltage: 480 };
/**
 * Strips the bold tags, so that the formula can be compared as plain text.
 */
const plain = (value: unknown) => String(value).replace(/<\/?b>/g, '');
const text = (change: Partial<Inputs>) => String(components(compute({ ...motor, ...change })));

test('a 15 kW motor started direct', () => {
  const result = compute(motor);
  expect(metrics(result).map(({ value, unit = '', sub }) => `${value} ${unit} / ${sub}`)).toEqual([
    '27.69 A / 3-Phase | 400V | PF=0.85',
    '193.80 A / 7.0× FLC',
    '7.00 × / Peak inrush factor',
    '19.18 kVA / P = 15.00 kW | Q = 11.96 kVAR',
    '32 A / IEC AC3 duty',
    '100 % / Relative to DOL torque',
  ]);
  // Twice 27.69 A is 55.4 A, so the fuse is 63 A, and 2.5 times is 69.2 A, so the breaker is 80 A.
  // The trip class is 20 because the motor starts direct and is above 11 kW.
  expect(result).toMatchObject({ fuseRating: 63, mccbRating: 80, cableResult: '2.5 mm²', tripClass: 20 });
  expect(plain(formula(result))).toBe(
    'FLC = (P × 1000) / (√3 × V × PF × η) = (15000 W) / (692.8 × 0.85 × 0.92) = 27.69 A',
  );
  expect(text({})).toContain('23.53–31.84 A');
  expect(text({})).toContain('2.5 mm² (Iz = 34 A at 40°C, derated: 34.0 A)');
});

const LOW_TORQUE = (torque: number) =>
  `Starting torque is ${torque}% of DOL. Ensure load can start under reduced torque (high-inertia or constant-torque loads may not start).`;

// Each row gives the starter, its starting current in A, the label, the torque in % of a direct
// start and the full list of warnings. For the 65% tap, 0.65² × 7 = 2.96 times the full-load
// current, and the torque is 0.65² = 42%. The soft starter's torque is (3 / 7)² = 18%. The
// low-torque warning appears at 42% but not at 51%.
test.each<[Starter, string, string, number, string[]]>([
  [
    { type: 'DOL', factor: 7 },
    '193.80',
    '7.0× FLC',
    100,
    ['High starting current ratio (7.0× FLC). Verify supply impedance and voltage drop during start.'],
  ],
  [
    { type: 'YD', dolFactor: 7 },
    '64.60',
    '2.33× FLC (= DOL/3)',
    33,
    [
      LOW_TORQUE(33),
      'Overload relay: 27.69 A applies in the supply line. In the motor leads, as drawn, choose and set it for 15.98 A.',
    ],
  ],
  [{ type: 'SS', limit: 3, ramp: 10 }, '83.06', '3.0× FLC (user-set limit)', 18, [LOW_TORQUE(18)]],
  [{ type: 'SS', limit: 5, ramp: 10 }, '138.43', '5.0× FLC (user-set limit)', 51, []],
  [
    { type: 'VFD', factor: 1.1, accel: 10 },
    '30.45',
    '1.10× FLC (smooth ramp)',
    100,
    [
      'VFD provides full torque from 0 Hz. Size input cable/fuse for VFD rated input current, not motor FLC directly.',
    ],
  ],
  [{ type: 'AT', tap: 65, dolFactor: 7 }, '81.88', '2.96× FLC (line side)', 42, [LOW_TORQUE(42)]],
  [{ type: 'AT', tap: 80, dolFactor: 7 }, '124.03', '4.48× FLC (line side)', 64, []],
])('starting with %o', (starter, current, label, torque, warnings) => {
  const result = compute({ ...motor, starter });
  expect(result.I_start.toFixed(2)).toBe(current);
  expect(result).toMatchObject({ I_start_label: label, startingTorquePct: torque });
  // Compares the whole list, so an extra warning or a different order fails too.
  expect(alerts(result).map((alert) => alert.text)).toEqual(warnings);
});

test('each starter lists its own parts', () => {
  const starDelta = text({ starter: { type: 'YD', dolFactor: 7 } });
  // Star and delta contactors carry the line current divided by √3, 15.98 A, and so come out at 16
  // A. The s flag lets the dots match across line breaks in the markup.
  expect(starDelta).toMatch(
    /Main Contactor K1<.*>32 A<.*Star Contactor K3<.*>16 A<.*Delta Contactor K2<.*>16 A</s,
  );
  expect(text({ starter: { type: 'SS', limit: 3, ramp: 10 } })).toContain(
    'Current limit: 3× FLC | Ramp: 10s',
  );
  expect(text({ starter: { type: 'VFD', factor: 1.1, accel: 10 } })).toContain('Input: 30 A | Accel: 10s');
  // Behind the transformer the motor takes 0.65 × 7 × 27.69 = 125.97 A, while the line sees that
  // times the tap once more, 81.88 A.
  expect(text({ starter: { type: 'AT', tap: 65, dolFactor: 7 } })).toContain(
    'Tap: 65% | Line I_start = 81.88 A | Motor I_start = 125.97 A',
  );
});

describe('cable', () => {
  // With PVC, 2.5 mm² would carry only 34 × 0.75 = 25.5 A, below the 27.69 A needed, so 4 mm² is
  // chosen. At 37°C the rating is not reduced, since the nearest listed temperature is used and
  // nothing below 40°C changes the factor; the note still prints the temperature as entered.
  test.each<[Partial<Inputs>, string]>([
    [{ insulation: 'PVC' }, '4 mm² (Iz = 44 A at 40°C, derated: 33.0 A)'],
    [{ insulation: 'PVC', cableMethod: 'buried' }, '4 mm² (Iz = 44 A at 40°C, derated: 33.0 A)'],
    [{ cableMethod: 'buried' }, '2.5 mm² (Iz = 34 A at 40°C, derated: 32.0 A)'],
    [{ ambTemp: 37 }, '2.5 mm² (Iz = 34 A at 37°C, derated: 34.0 A)'],
    [{ ambTemp: 43 }, '2.5 mm² (Iz = 34 A at 43°C, derated: 30.9 A)'],
    [{ ambTemp: 63 }, '6 mm² (Iz = 56 A at 63°C, derated: 32.5 A)'],
    [nec, '10 AWG (Iz = 30 A, after 125% = 28.7 A needed)'],
  ])('%o', (change, note) => {
    expect(compute({ ...motor, ...change }).cableLabel).toBe(note);
  });
});

test('NEC sizes the fuse at 175 % and the overload with the service factor', () => {
  const result = compute({ ...motor, ...nec, serviceFactor: 1.15 });
  // The service factor moves only the overload relay: 22.94 × 1.15 = 26.38 A, with limits 15% to
  // either side. The fuse needs 22.94 × 1.75 = 40.1 A and becomes 50 A.
  expect(result).toMatchObject({
    fuseRating: 50,
    mccbRating: 63,
    mainContactor: 'NEMA 1 (27A)',
    tripClass: 20,
    olMin: '22.42',
    olSet: '26.38',
    olMax: '30.34',
    cableResult: '10 AWG',
  });
  // A NEMA size is a string, not a rating in A, so the card shows a dash and names the size
  // beneath it.
  expect(metrics(result)[4]).toMatchObject({ value: '—', sub: 'NEMA 1 (27A)' });
  // Above the largest entry the lookup gives that largest entry instead of failing, which is why
  // compute also records what was needed.
  expect(getContactorSize(900, 'NEC')).toBe('NEMA 7 (810A)');
});

test('says what no listed size is large enough for', () => {
  // 500 kW takes 922.9 A, more than any table reaches. Each result is then the largest listed
  // size, and the last alert has to say that these are too small.
  const result = compute({ ...motor, kw_input: 500 });
  expect(result).toMatchObject({
    mainContactor: 630,
    fuseRating: 1000,
    mccbRating: 1000,
    cableResult: '300 mm²',
  });
  expect(alerts(result).at(-1)).toMatchObject({
    kind: 'danger',
    text: 'No listed size is large enough for: Supply Cable (922.9 A needed, largest 576 A), Branch Circuit Fuse (gM/gG) (1845.7 A needed, largest 1000 A), MCCB / Circuit Breaker (2307.2 A needed, largest 1000 A), Main Contactor (922.9 A needed, largest 630 A). The sizes shown are too small.',
  });
});

describe('starting current over time', () => {
  // Finds the sampled point at a time, with a small tolerance because sample times may not be
  // exact in binary. If no sample lies there, the result is undefined and the comparison fails.
  const at = (starter: Starter, t: number) => {
    const { points } = startingProfile(compute({ ...motor, starter }));
    return points.find(([time]) => Math.abs(time - t) < 1e-6)?.[1];
  };
  // Currents are multiples of the full-load current. Star-delta with a direct factor of 6 starts
  // at 6 / 3 = 2, and a 50% tap with a factor of 8 at 0.5² × 8 = 2 before going to the full 8. A
  // ramp that is not a number gives the same current at 5 s as a ramp of 10 s.
  test.each<[Starter, [t: number, current: number][]]>([
    [
      { type: 'DOL', factor: 7 },
      [
        [0, 0],
        [0.05, 7],
        [12, 1],
      ],
    ],
    [
      { type: 'YD', dolFactor: 6 },
      [
        [0.05, 2],
        [4, 1 + Math.exp(-3.2)],
        [4.05, 1.6],
      ],
    ],
    [
      { type: 'SS', limit: 3, ramp: 10 },
      [
        [5, 2],
        [10, 1],
        [14, 1],
      ],
    ],
    [
      { type: 'SS', limit: 3, ramp: Number.NaN },
      [
        [5, 2],
        [14, 1],
      ],
    ],
    [
      { type: 'VFD', factor: 1.1, accel: 20 },
      [
        [0, 1.1],
        [28, 1],
      ],
    ],
    [
      { type: 'AT', tap: 50, dolFactor: 8 },
      [
        [0.05, 2],
        [5.05, 8],
      ],
    ],
  ])('%o', (starter, expected) => {
    for (const [t, current] of expected) expect(at(starter, t)).toBeCloseTo(current, 4);
  });
});

// Multiplying the full-load current by 6 and dividing it out again can miss 6 by a rounding error
// at some powers, so a hundred powers are tried instead of one. Even at 100 kW the breaker needs
// only 461 A, so no alert about missing sizes gets in the way.
test('a start multiplier of exactly 6 never warns, whatever the power', () => {
  const powers = Array.from({ length: 100 }, (_, i) => i + 1);
  const starter = { type: 'DOL', factor: 6 } as const;
  expect(powers.flatMap((kw_input) => alerts(compute({ ...motor, kw_input, starter })))).toEqual([]);
});
