/*
 * Drives the built page in a browser through one long session, where each step depends on the
 * state left by the one before: no results, a failing cable, a passing one, DC, and Reset.
 */
import { expect, test } from 'vitest';
import { openCalculator } from '../testing/open.ts';

test('results follow every input from the first calculation until Reset', async () => {
  const { page, errors, metrics, alerts, rows } = await openCalculator('voltage-drop-calculator');
  const voltage = page.getByLabel('System Voltage');
  await page.getByLabel('Load Current').fill('90');
  // Editing a field before the first calculation must not bring up results.
  expect(await page.locator('#results').isVisible()).toBe(false);

  await page.getByRole('button', { name: 'Reset' }).click();
  await page.getByRole('button', { name: 'Calculate Voltage Drop' }).click();
  expect(await metrics()).toMatchObject({
    'Voltage Drop': '16.01 V | 4.00% of 400V',
    'Current Capacity': '125 A | Method C, 30°C',
  });
  // The 125 A capacity covers the 100 A load, so it is the 4.00% drop against the 3% limit that
  // fails.
  expect(await page.locator('#status').textContent()).toBe('✗ FAIL');

  await page.getByLabel('Cable Size').selectOption('70 mm²');
  expect(await page.locator('#status').textContent()).toBe('✓ PASS');
  // 2.17% is also below 2.55%, where the warning of a close limit would begin.
  expect(await alerts()).toEqual([]);
  const sizes = await rows('alternatives');
  expect(sizes[7]).toMatch(/^35 mm² \|.* 4\.00% .* ✗ Fail$/);
  expect(sizes[9]).toMatch(/^70 mm² ←.* 2\.17% .* ✓ Pass$/);

  await page.getByRole('button', { name: 'DC' }).click();
  // Choosing DC replaces the voltage and recalculates without another press of Calculate.
  expect(await voltage.inputValue()).toBe('48');
  expect((await metrics())['Cable X (mΩ/m)']).toMatch(/^0.000/);

  await page.getByRole('button', { name: 'Reset' }).click();
  await voltage.fill('230');
  // Reset forgets the last result, so this edit calculates nothing.
  expect(await page.locator('#results').isVisible()).toBe(false);
  expect(errors).toEqual([]);
});
