/*
 * Drives the calculator through one browser session: the opening values, then harmonics, then a
 * reset and a single-phase calculation from apparent power. The stages share one page, so each
 * starts from what the last one left.
 */
import { expect, test } from 'vitest';
import { openCalculator } from '../testing/open.ts';

test('the bank is planned on demand, with harmonics when asked for', async () => {
  const { page, errors, metrics, alerts, rows } = await openCalculator('pfc-calculator');
  const calculate = page.getByRole('button', { name: 'Calculate PFC Requirements' });
  await calculate.click();
  // 500 kW at 0.75 draws 441 kVAR and at 0.95 only 164, hence 276.6 to compensate.
  expect(await metrics()).toEqual({
    'Required Compensation (Qc)': '276.6 kVAR | Q1=441 → Q2=164 kVAR',
    'Capacitor Capacitance': '1834.4 μF | Per phase (delta)',
    'Current Before': '962.3 A | S1 = 667 kVA',
    'Current After': '759.7 A | ↓ 21.1% reduction',
    'kVA Before → After': '667→526 kVA | ↓ 21.1% apparent power',
    'Estimated Annual Saving': '$702 | 140 kVA × $5/kVAR/yr',
  });
  const specified = async () => (await rows('equipment')).map((row) => row.split(' | ')[1]);
  expect(await specified()).toEqual([
    '277 kVAR total, 6 steps of 50 kVAR each',
    'Capacitor-duty type, 6 nos.',
    '≥ 108 A (1.5 × In capacitor)',
    '6-step automatic controller',
    '599 A continuous rating',
  ]);
  // Six steps of 50 make 300 kVAR, yet the cumulative figure stops at the 276.6 required.
  expect((await rows('steps'))[5]).toBe('Step 6 | 50 kVAR | 276.6 kVAR | 100.0%');

  await page.getByRole('switch', { name: 'Include Harmonic Derating' }).click();
  await page.getByLabel('System Fault Level').fill('14');
  // Still six: changed inputs show nothing new until the next calculation.
  expect(Object.keys(await metrics())).toHaveLength(6);
  await calculate.click();
  // 50 × √(14000 / 276.6) ≈ 356 Hz, close to the seventh harmonic at 350 Hz.
  expect(await metrics()).toMatchObject({ 'Resonant Frequency': '356 Hz | ⚠ Near harmonic!' });
  expect(await specified()).toContain('7% reactor (189 Hz) per step');
  expect(await alerts()).toHaveLength(2);

  await page.getByRole('button', { name: '1-Phase' }).click();
  await page.getByRole('button', { name: 'Reset' }).click();
  expect(await page.getByLabel('System Fault Level').isVisible()).toBe(false);
  await page.getByRole('button', { name: 'Apparent (kVA+PF)' }).click();
  await calculate.click();
  // The 1-Phase choice outlives the reset.
  expect((await metrics())['Capacitor Capacitance']).toMatch(/Total$/);
  expect(errors).toEqual([]);
});
