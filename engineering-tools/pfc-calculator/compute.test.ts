import { expect, test } from 'vitest';
import { alerts, calculateSteps, correctPowerFactor, type PfcInputs, type PfcResult } from './compute.ts';

const correct = (changes: Partial<PfcInputs> = {}): PfcResult =>
  correctPowerFactor({
    P: 500,
    pf1: 0.75,
    pf2: 0.95,
    V: 400,
    phases: 3,
    frequency: 50,
    tariff: 5,
    ...changes,
  });

const texts = (changes: Partial<PfcInputs>) => alerts(correct(changes)).map(({ text }) => text);

test('the opening load', () => {
  const r = correct();
  expect([r.Qc, r.C_uF, r.I1, r.I2].map((x) => x.toFixed(1))).toEqual(['276.6', '1834.4', '962.3', '759.7']);
  expect([r.Q1, r.Q2, r.S1, r.S2, r.saving].map((x) => x.toFixed(0))).toEqual([
    '441',
    '164',
    '667',
    '526',
    '702',
  ]);
  expect(r.steps.map(({ size, cum, pct }) => `${size} ${cum.toFixed(1)} ${pct.toFixed(1)}`)).toEqual([
    '50 50.0 18.1',
    '50 100.0 36.2',
    '50 150.0 54.2',
    '50 200.0 72.3',
    '50 250.0 90.4',
    '50 276.6 100.0',
  ]);
  expect(texts({})).toEqual([
    'Power factor correction will reduce apparent power demand by 21.1% and current by 21.1%, reducing transformer and cable losses significantly.',
  ]);
});

test('one phase has the whole capacitance in one place', () => {
  const r = correct({ P: 50, V: 230, phases: 1 });
  expect([r.C_uF, r.I1].map((x) => x.toFixed(1))).toEqual(['1664.5', '289.9']);
});

test.each<[Qc: number, count: number, size: number, reached: string]>([
  [27.7, 4, 7.5, '27.7'],
  [35, 4, 7.5, '30.0'],
  [51, 3, 15, '45.0'],
  [259.3, 6, 40, '240.0'],
  [1000, 12, 50, '600.0'],
])('steps for %d kVAR', (Qc, count, size, reached) => {
  const steps = calculateSteps(Qc);
  expect([steps.length, steps[0]!.size, steps.at(-1)!.cum.toFixed(1)]).toEqual([count, size, reached]);
});

test('steps that miss the target are no success', () => {
  expect(texts({ P: 468.75 })).toEqual([
    'The planned steps cover 92.5% of Qc and reach a power factor of 0.94, not 0.95. Add steps or use larger ones.',
  ]);
});

test('a target that is met already needs no capacitors', () => {
  for (const pf1 of [0.95, 0.99]) {
    expect(correct({ pf1, harmonics: { thd: 0.05, faultLevel: 250 } })).toMatchObject({
      steps: [],
      resonWarning: false,
    });
    expect(texts({ pf1 })).toEqual([
      'The existing power factor already meets the target. No capacitors are needed.',
    ]);
  }
});

test('harmonics derate the bank and may meet its resonance', () => {
  const calm = correct({ harmonics: { thd: 0.1, faultLevel: 250 } });
  expect([(calm.Kh * 100).toFixed(1), calm.resonFreq!.toFixed(0), calm.resonWarning]).toEqual([
    '99.5',
    '1503',
    false,
  ]);
  expect(alerts(calm).map(({ kind }) => kind)).toEqual(['warning', 'success']);
  expect(texts({ harmonics: { thd: 0.05, faultLevel: 14 } })).toEqual([
    'Resonant frequency (356 Hz) is near the 7th harmonic (350Hz). Install detuned reactor (7% at 50Hz = 189Hz tuned) to avoid resonance. IEC 61921.',
  ]);
});
