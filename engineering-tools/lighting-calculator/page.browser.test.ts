/*
 * Drives the whole calculator in a browser through one long scenario, where each step builds on
 * the fields left by the one before. It checks that nothing is calculated before the first click,
 * that presets and typed values then update the results, and that a reset restores the defaults.
 */
import { expect, test } from 'vitest';
import { openCalculator } from '../testing/open.ts';

test('results follow the inputs once there are any, until Reset', async () => {
  const { page, errors, metrics, alerts, rows } = await openCalculator('lighting-calculator');
  const calculate = page.getByRole('button', { name: 'Calculate Lighting Design' });
  await page.getByLabel('Room Width').fill('8');
  expect((await metrics())['Luminaires Required']).toMatch(/^—/);
  await calculate.click();
  // K = 96 / (2.2 × 20) = 2.18 lies between the table's 2.0 and 2.5, giving UF 0.655. Then 48000 /
  // (4000 × 0.6545 × 0.75) = 24.4 rounds up to 25.
  expect(await metrics()).toEqual({
    'Room Index (K)': '2.18 | K=2.18, Hm=2.20m',
    'Utilisation Factor': '0.655 | From K & reflectance table',
    'Luminaires Required': '25 | N = ⌈Em×A / (Φ×UF×MF)⌉',
    'Achieved Illuminance': '511 lux | Target: 500 lux | +2%',
    'Total Connected Load': '900 W | 25 × 36W',
    'LPD (W/m²)': '9.4 | W/m² over 96 m²',
  });
  expect((await rows('arrangements'))[1]).toBe('2 rows × 13 cols | 2 | 13 | 26 | 0.9m × 4.0m | 532 lux');

  await page.getByLabel('Space Category').selectOption('car_park');
  await page.getByLabel('Luminaire Type').selectOption('metal_halide');
  expect(await page.getByLabel('Target Illuminance').inputValue()).toBe('75');
  expect(await metrics()).toMatchObject({ 'Achieved Illuminance': '92 lux | Target: 75 lux | +23%' });
  // One 250 W luminaire over 96 m² is 2.6 W/m², above the car park limit of 2.
  expect(await page.locator('#status').textContent()).toBe('! REVIEW');
  expect(await alerts()).toHaveLength(1);

  await page.getByLabel('Space Category').selectOption('custom');
  expect(await page.getByLabel('Target Illuminance').inputValue()).toBe('75');
  await page.getByRole('button', { name: 'Reset to Defaults' }).click();
  expect(await page.getByLabel('Lumens per Luminaire').inputValue()).toBe('4000');
  await calculate.click();
  expect((await metrics())['Luminaires Required']).toMatch(/^25 /);

  // Zero must be kept, not replaced by the default 0.8: Hm becomes 3 and K = 96 / (3 × 20) = 1.60.
  await page.getByLabel('Work Plane Height').fill('0');
  expect((await metrics())['Room Index (K)']).toBe('1.60 | K=1.60, Hm=3.00m');
  await page.getByLabel('Work Plane Height').fill('3');
  expect(await alerts()).toEqual([
    'No result: Work Plane Height (Hw) must be below the ceiling height of 3 m.',
  ]);
  expect(errors).toEqual([]);
});
