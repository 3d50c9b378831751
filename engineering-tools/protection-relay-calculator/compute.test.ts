/*
 * Checks the relay calculation from single curve times up to the wording of the alerts. Most tests
 * start from one set of opening settings and change only what they are about, so a new default in
 * `set` shifts many expected numbers. Grading gets the closest look, with hand-picked failures and
 * a comparison against a search through every whole ampere.
 */
import { expect, test } from 'vitest';
import { alerts, operatingTime, type RelayInputs, type RelayResult, setRelay } from './compute.ts';

const set = (changes: Partial<RelayInputs> = {}): RelayResult =>
  setRelay({
    std: 'IEC',
    fn: '51',
    ctP: 400,
    ctSec: 5,
    ctALF: 10,
    curve: 'NI',
    isX: 1,
    tms: 0.3,
    delay: 1,
    Imax: 8000,
    Imin: 2000,
    instMult: 8,
    upCurve: 'NI',
    upTMS: 0.6,
    upIs: 800,
    gradMargin: 0.25,
    ...changes,
  });

const texts = (changes: Partial<RelayInputs>) => alerts(set(changes)).map(({ text }) => text);

// The multiplier of 1 leaves the bare curve: 'VI' of IEC gives 13.5 / (10 − 1) = 1.5 s. 'DT'
// returns the delay of 0.5 whatever the multiple.
test.each<[curve: RelayInputs['curve'], std: RelayInputs['std'], seconds: string]>([
  ['NI', 'IEC', '2.971'],
  ['VI', 'IEC', '1.500'],
  ['EI', 'IEC', '0.808'],
  ['LTI', 'IEC', '13.333'],
  ['DT', 'IEC', '0.500'],
  ['NI', 'IEEE', '1.207'],
  ['VI', 'IEEE', '0.689'],
  ['EI', 'IEEE', '0.407'],
])('%s of %s at ten times the pickup', (curve, std, seconds) => {
  expect(operatingTime(10, 1, curve, { std, delay: 0.5 }).toFixed(3)).toBe(seconds);
});

test('the opening settings', () => {
  const r = set();
  // 8000 A is 20 times the 400 A pickup, and the instantaneous stage at 8 × 400 = 3200 A is 40% of
  // it.
  expect(r).toMatchObject({
    CTR: 80,
    Is_pri: 400,
    Is_sec: 5,
    M_max: 20,
    M_min: 5,
    instPickup: 3200,
    instReach: 40,
  });
  expect([r.t_max, r.t_min, r.t_up_max!].map((t) => t.toFixed(3))).toEqual(['0.680', '1.284', '1.782']);
  expect(texts({})).toEqual([
    'CT may saturate at maximum fault current (M=20.0 > ALF=10). Consider higher ALF CT or high-impedance relay.',
    'Grading PASS: upstream margin = 1.102s ≥ 0.25s. Coordination is correct.',
  ]);
  const ieee = set({ std: 'IEEE' });
  expect([ieee.t_max, ieee.t_up_max!].map((t) => t.toFixed(3))).toEqual(['0.284', '0.724']);
});

test('CT saturation does not depend on the pickup', () => {
  // The CT sees 8000 / 400 = 20 times its rating in both cases. Judged by the pickup, the
  // multiples would be 10 and 40 and both verdicts would flip.
  expect(set({ isX: 2 }).satOK).toBe(false);
  expect(set({ isX: 0.5, ctALF: 20 }).satOK).toBe(true);
});

test('grading follows the times as numbers, infinite ones too', () => {
  // The upstream relay never operates here, so the margin is infinite and passes.
  expect(set({ upIs: 8000 }).gradingOK).toBe(true);
  // Neither relay operates: ∞ − ∞ is NaN, which must count as a failure.
  expect(set({ Imax: 400 }).gradingOK).toBe(false);
  expect(set({ upTMS: 0.3, upIs: 400 }).gradingOK).toBe(false);
  expect(set({ upCurve: 'none' }).gradingOK).toBeUndefined();
  expect(texts({ Imax: 400, ctALF: 20, instMult: 0.5 })).toEqual([
    'Grading FAIL: upstream relay operates in ∞s, this relay in ∞s at the maximum fault current (0.4 kA). Margin = —s, required ≥ 0.25s.',
  ]);
});

test('a stage that can never operate is reported', () => {
  // A limit factor of exactly 20 still passes and no upstream relay is graded, so only the alert
  // under test can appear.
  const quiet = { ctALF: 20, upCurve: 'none' } as const;
  expect(texts({ ...quiet, Imin: 400 })).toEqual([
    'Relay does not operate at the minimum fault current: 400 A is not above the pickup of 400 A. Lower the pickup.',
  ]);
  // 20 × 400 A equals the maximum fault current, and equality counts as never operating; 19 × 400
  // = 7600 A is enough below.
  expect(texts({ ...quiet, instMult: 20 })).toEqual([
    'Instantaneous stage never operates: its pickup of 8.0 kA is not below the maximum fault current.',
  ]);
  expect(texts({ ...quiet, instMult: 19 })).toEqual([]);
});

/** Extremely inverse below normal inverse: the curves cross twice between the pickups and the maximum. */
const crossing = { curve: 'EI', tms: 1, Imin: 700, upTMS: 0.3, upIs: 800, ctALF: 20 } as const;

// In the last case the margin is −∞ at every current up to 400 A. Ties go to the later point, so
// the highest one searched there, 398 A, is named.
test.each<[name: string, changes: Partial<RelayInputs>, text: string]>([
  [
    'the minimum',
    { tms: 0.5, Imin: 900, upTMS: 0.15, upIs: 500 },
    'upstream relay operates in 1.776s, this relay in 9.846s at the minimum fault current (0.9 kA). Margin = -8.070s',
  ],
  [
    'a current between two ends that pass',
    {},
    'upstream relay operates in 8.419s, this relay in 14.339s at a fault current of 1.026 kA. Margin = -5.920s',
  ],
  [
    'the maximum',
    { curve: 'NI', tms: 0.3, upCurve: 'EI', upTMS: 0.6 },
    'upstream relay operates in 0.485s, this relay in 0.680s at the maximum fault current (8 kA). Margin = -0.195s',
  ],
  [
    'a current at which only the upstream relay operates',
    { Imin: 300, upIs: 300 },
    'upstream relay operates in 7.408s, this relay in ∞s at a fault current of 0.398 kA. Margin = -∞s',
  ],
])('grading fails by %s', (_, changes, text) => {
  expect(texts({ ...crossing, ...changes })).toContain(`Grading FAIL: ${text}, required ≥ 0.25s.`);
});

test('the verdict is that of the smallest margin among all whole amperes', () => {
  const curves = ['NI', 'VI', 'EI'] as const;
  const verdicts = new Set<boolean>();
  for (const std of ['IEC', 'IEEE'] as const)
    for (const curve of curves)
      for (const upCurve of curves)
        for (const upTMS of [0.1, 0.4, 1.2]) {
          // Grading starts at 601 A, the first whole ampere above the upstream pickup, although
          // `Imin` is 500; the loop below must start there too.
          const r = set({ std, curve, upCurve, upTMS, upIs: 600, Imin: 500 });
          const time = (A: number, pickup: number, tms: number, of: typeof curve) =>
            operatingTime(A / pickup, tms, of, r);
          let least = Infinity;
          for (let A = 601; A <= 8000; A++)
            least = Math.min(least, time(A, 600, upTMS, upCurve) - time(A, 400, 0.3, curve));
          // The calculation samples the range in 400 steps, so it may miss the exact worst ampere
          // by a little.
          expect(r.grading!.upstream - r.grading!.own).toBeCloseTo(least, 2);
          expect(r.gradingOK).toBe(least >= 0.25);
          verdicts.add(r.gradingOK!);
        }
  // Both verdicts have to occur, or the comparison would prove only one of them.
  expect(verdicts.size).toBe(2);
});
