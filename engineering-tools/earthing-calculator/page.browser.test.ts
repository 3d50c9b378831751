/*
 * Drives the real page through two calculations with a Reset between them, and checks that fields,
 * choices and shown results change only when they should.
 */
import { expect, test } from 'vitest';
import { openCalculator } from '../testing/open.ts';

test('presets fill fields, the electrode type chooses the form, Reset keeps both', async () => {
  const { page, errors, metrics, rows } = await openCalculator('earthing-calculator');
  const calculate = page.getByRole('button', { name: 'Calculate Earthing System' });
  await page.getByLabel('Soil Resistivity ρ').selectOption('30');
  await page.getByLabel('Earth Fault Current If').selectOption('200');
  // 'Custom…' must leave the 30 that the preset wrote; the field is checked after Reset.
  await page.getByLabel('Soil Resistivity ρ').selectOption('Custom…');
  await page.getByRole('button', { name: 'Rod+Ring' }).click();
  await page.getByLabel('Number of Rods').fill('12');
  await calculate.click();

  const shown = await metrics();
  expect(shown['Fault Current']).toMatch(/^200 A \| tf = 0.3s/);
  expect((await rows('specification'))[0]).toContain(
    '12× Rod + Ring | 14mm dia × 2.4m, spaced 3m + Ring r=5m',
  );
  expect(await page.locator('#layout').textContent()).toContain('(12 rods total)');

  await page.getByRole('button', { name: 'Plate', exact: true }).click();
  expect(await page.getByLabel('Rod Length').isVisible()).toBe(false);
  // Choosing another electrode changes the form only; the shown results wait for the next
  // Calculate.
  expect(await metrics()).toEqual(shown);

  await page.getByRole('button', { name: 'Reset' }).click();
  expect(await page.locator('#results').isVisible()).toBe(false);
  expect(await page.getByLabel('ρ Custom Value').inputValue()).toBe('30');
  await calculate.click();
  // Plate and ρ = 30 both outlived Reset, and 5.539 Ω lies in the last resistance band.
  expect(await metrics()).toMatchObject({ 'Earth Resistance Rg': '5.539 Ω | Review required (>5Ω)' });
  // Checked last, so that errors from any step above count.
  expect(errors).toEqual([]);
});
