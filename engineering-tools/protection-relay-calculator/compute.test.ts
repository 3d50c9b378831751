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
  expect(set({ isX: 2 }).satOK).toBe(false);
  expect(set({ isX: 0.5, ctALF: 20 }).satOK).toBe(true);
});

test('grading follows the times as numbers, infinite ones too', () => {
  expect(set({ upIs: 8000 }).gradingOK).toBe(true);
  expect(set({ Imax: 400 }).gradingOK).toBe(false);
  expect(set({ upTMS: 0.3, upIs: 400 }).gradingOK).toBe(false);
  expect(set({ upCurve: 'none' }).gradingOK).toBeUndefined();
  expect(texts({ Imax: 400, ctALF: 20, instMult: 0.5 })).toEqual([
    'Grading FAIL: upstream relay operates in ∞s, this relay in ∞s at the maximum fault current (0.4 kA). Margin = —s, required ≥ 0.25s.',
  ]);
});

test('a stage that can never operate is reported', () => {
  const quiet = { ctALF: 20, upCurve: 'none' } as const;
  expect(texts({ ...quiet, Imin: 400 })).toEqual([
    'Relay does not operate at the minimum fault current: 400 A is not above the pickup of 400 A. Lower the pickup.',
  ]);
  expect(texts({ ...quiet, instMult: 20 })).toEqual([
    'Instantaneous stage never operates: its pickup of 8.0 kA is not below the maximum fault current.',
  ]);
  expect(texts({ ...quiet, instMult: 19 })).toEqual([]);
});

test('grading is judged at the minimum fault too, where both relays pick up', () => {
  const crossing = { curve: 'EI', tms: 0.5, Imin: 900, upTMS: 0.15, upIs: 500, ctALF: 20 } as const;
  expect(texts(crossing)).toEqual([
    'Grading FAIL: upstream relay operates in 1.776s, this relay in 9.846s at the minimum fault current (0.9 kA). Margin = -8.070s, required ≥ 0.25s.',
  ]);
  expect(set({ ...crossing, Imin: 480 }).gradingOK).toBe(true);
});
