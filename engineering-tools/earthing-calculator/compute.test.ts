/*
 * Checks the earthing calculation and its alerts by running rateEarthing on full inputs and
 * comparing rounded figures and exact texts. Each case starts from one baseline and changes only
 * the fields it is about. Alert texts are compared word for word and mostly as whole lists, so a
 * new wording or order shows up here.
 */
import { expect, test } from 'vitest';
import { alerts, type EarthingInputs, type EarthingResult, rateEarthing } from './compute.ts';

/**
 * The baseline is one 2.4 m rod in soil of 100 Ω·m with 1000 A for 0.3 s and no surface layer. The
 * changes are spread last so that they win.
 */
const rate = (changes: Partial<EarthingInputs> = {}): EarthingResult =>
  rateEarthing({
    std: 'BS',
    electType: 'rod',
    rho: 100,
    layer: 'none',
    rodDiam: 0.0142,
    rodLength: 2.4,
    numRods: 1,
    rodSpacing: 3,
    stripLength: 30,
    stripDepth: 0.6,
    stripWidth: 0.03,
    ringRadius: 5,
    plateSide: 1.2,
    If: 1000,
    tf: 0.3,
    bodyR: 1000,
    condMat: 'Cu',
    ...changes,
  });

const texts = (r: EarthingResult) => alerts(r).map(({ text }) => text);

// The values for strip, ring, plate and Rod+Ring follow by hand from their formulas.
test.each<[name: string, changes: Partial<EarthingInputs>, Rg: string]>([
  ['one rod', {}, '36.581'],
  ['2 rods', { numRods: 2 }, '19.537'],
  ['4 rods', { numRods: 4 }, '11.015'],
  ['8 rods', { numRods: 8 }, '6.754'],
  ['rods more than twice their length apart do not help each other', { numRods: 2, rodSpacing: 6 }, '18.290'],
  ['strip', { electType: 'strip' }, '6.638'],
  ['ring', { electType: 'ring' }, '8.404'],
  ['plate', { electType: 'plate' }, '18.463'],
  ['rod with ring', { electType: 'combined' }, '6.751'],
  ['8 rods in a wide ring', { electType: 'combined', numRods: 8, ringRadius: 9 }, '2.729'],
  ['20 rods in a narrow ring', { electType: 'combined', numRods: 20, ringRadius: 1 }, '3.548'],
  ['never below 0.01 Ω', { rho: 0.001 }, '0.010'],
])('earth resistance: %s', (_, changes, Rg) => {
  // Compared as text, so three decimals are fixed and trailing zeros count. The rods 6 m apart
  // give 18.290, half of the single rod's 36.581, which is the floor for two rods.
  expect(rate(changes).Rg.toFixed(3)).toBe(Rg);
});

test('a single rod in average soil fails touch and step', () => {
  const r = rate();
  // The body current is 0.116 / √0.3 = 0.2118 A; times 1000 + 1.5 × 100 Ω it gives 244 V for
  // touch, and times 1000 + 6 × 100 Ω 339 V for step.
  expect([r.Vt_tol, r.Vs_tol, r.GPR].map((x) => x.toFixed(0))).toEqual(['244', '339', '36581']);
  expect([r.touchOK, r.stepOK, r.S_sel]).toEqual([false, false, 16]);
  expect(r.S_min.toFixed(1)).toBe('2.4');
  expect(r.electDetail).toBe('14mm dia × 2.4m, spaced 3m');
  expect(texts(r)).toEqual([
    'Earth resistance 36.58 Ω exceeds 5 Ω. Consider additional electrodes, longer rods, or soil treatment (bentonite/salt). BS EN 50522.',
    'Touch voltage FAIL: estimated 9145V exceeds tolerable 244V. Add surface insulation layer or reduce fault clearing time.',
    'Step voltage FAIL: estimated 3658V exceeds tolerable 339V. Increase surface resistivity or reduce GPR.',
  ]);
});

test('a surface layer raises what feet bear', () => {
  const r = rate({ layer: 'rock', rho: 10, If: 100, electType: 'strip' });
  // 1 − 0.09 × (1 − 10/3000) / (2 × 0.1 + 0.09) = 0.691.
  expect(r.Cs.toFixed(3)).toBe('0.691');
  expect(texts(r)).toEqual([
    'Earthing system meets requirements. Earth resistance 0.66 Ω, touch/step voltages within limits.',
    'Surface layer (ρs=3000 Ω·m, hs=0.1m) reduces body current. Cs = 0.691. IEEE Std 80 Eq.27.',
  ]);
  // Soil of 5000 Ω·m resists more than the 3000 Ω·m layer, which turns the correction round.
  expect(rate({ layer: 'rock', rho: 5000 }).Cs).toBeGreaterThan(1);
});

test('a touch voltage that passes by estimate alone is to be measured', () => {
  const verify =
    'Touch voltage is estimated as 25% of the ground potential rise. Beside a single electrode it can reach 75%: verify by measurement.';
  // 244 V are tolerable.
  const verdicts = [8, 9, 26, 27].map((If) => texts(rate({ If })).includes(verify));
  // At 8 A 75% of the potential rise is 219 V, within the limit; at 9 A it is 247 V. At 26 A the
  // 25% estimate is 238 V and still passes; at 27 A it is 247 V, so the failure alert takes over.
  expect(verdicts).toEqual([false, true, true, false]);
  expect(texts(rate({ If: 20 })).at(-1)).toBe(verify);
});

test('a conductor beyond the table is called too small', () => {
  const r = rate({ If: 10000, tf: 1, condMat: 'GI' });
  // With 128.2 mm² needed, the selection stays at the largest listed size, and the alert tells
  // that it falls short.
  expect(r.S_sel).toBe(120);
  expect(texts(r).at(-1)).toBe(
    'No listed size is large enough for: Earthing conductor (128.2 mm² needed, largest 120 mm²). The sizes shown are too small.',
  );
});
