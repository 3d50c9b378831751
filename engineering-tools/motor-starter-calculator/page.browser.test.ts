/*
 * Walks through the page in a single visit, each step starting from the fields that the one before
 * left behind, so the order of the steps matters.
 */
import { expect, test } from 'vitest';
import { openCalculator } from '../testing/open.ts';

test('starter options follow the type, and star-delta needs three phases', async () => {
  const { page, errors, metrics } = await openCalculator('motor-starter-calculator');
  const type = page.locator('#starterType');
  const calculate = page.getByRole('button', { name: 'Calculate' });
  await page.getByLabel('Power Rating').fill('15');
  await type.selectOption('Auto-Transformer');
  await page.getByRole('button', { name: '50%' }).click();
  await calculate.click();
  // The 50% tap gives 0.5² = 25% of the torque. The current implies a full-load current of 48.45 /
  // 1.75, about 27.7 A.
  expect(await metrics()).toMatchObject({
    'Starting Current': '48.45 A | 1.75× FLC (line side)',
    'Starting Torque': '25 % | Relative to DOL torque',
  });

  await type.selectOption('Star-Delta (Y-Δ)');
  await page.getByRole('button', { name: '1-Phase' }).click();
  expect(await type.inputValue()).toBe('DOL');
  const starDelta = type.locator('[value=YD]');
  expect(await starDelta.textContent()).toBe('Star-Delta (3-phase only)');
  expect(await starDelta.isDisabled()).toBe(true);
  await page.getByLabel('Starting Current Multiplier').fill('5.5');
  expect(await page.locator('#dolFactorVal').textContent()).toBe('5.5× FLC');

  const before = await metrics();
  await page.getByRole('button', { name: 'NEC' }).click();
  expect(await page.getByLabel('Service Factor').isVisible()).toBe(true);
  expect(await page.locator('#voltage').inputValue()).toBe('120');
  // Switching the standard changes the fields only; the shown metrics wait for the next Calculate.
  expect(await metrics()).toEqual(before);
  await page.getByRole('button', { name: 'Reset' }).click();
  // Reset returns to three phases but stays with NEC, hence the option's usual text and 480 V.
  expect(await starDelta.textContent()).toBe('Star-Delta (Y-Δ)');
  expect(await page.locator('#voltage').inputValue()).toBe('480');
  expect(errors).toEqual([]);
});
