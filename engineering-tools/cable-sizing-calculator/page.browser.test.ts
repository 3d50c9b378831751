/*
 * Drives the calculator in a browser through one continuous session, so each step starts from the
 * form state the previous one left. It covers refused loads, one full calculation and the fields
 * that follow the buttons.
 */
import { expect, test } from 'vitest';
import { openCalculator } from '../testing/open.ts';

test('the form follows its choices; a missing load is refused and leaves the results', async () => {
  const { page, errors, metrics, alerts } = await openCalculator('cable-sizing-calculator');
  const messages: string[] = [];
  // The handler must answer each dialog, or the click that raised it would hang.
  page.on('dialog', (dialog) => {
    messages.push(dialog.message());
    dialog.accept();
  });
  const calculate = page.getByRole('button', { name: 'Calculate Cable Size' });
  await calculate.click();
  expect(await page.locator('#results').isVisible()).toBe(false);

  await page.getByRole('button', { name: 'Power (kW/HP)' }).click();
  await page.getByLabel('Load Power').fill('22');
  await page.getByLabel('Supply Voltage').selectOption('400 V');
  await page.getByLabel('Cable Length').fill('80');
  await calculate.click();
  const results = await metrics();
  // 22 kW at 400 V and 0.85 gives 37.36 A; 16.27 V of 400 V is 4.07 %.
  expect(results).toMatchObject({
    'Design Current': '37.36 A | 37.36 A per cable',
    'Selected Cable': '6 mm² | Base Iz = 41 A',
    'Voltage Drop': '4.07 % | 16.27 V | Limit: 5%',
  });

  await page.getByLabel('Load Power').fill('-1');
  await calculate.click();
  // Equal metrics show that a refused load leaves the earlier results standing.
  expect(await metrics()).toEqual(results);
  expect(messages).toEqual(['Enter a valid design current (A).', 'Enter a valid load power.']);

  await page.getByRole('button', { name: 'NEC' }).click();
  expect(await page.locator('#powerUnit, #lengthUnit').allTextContents()).toEqual(['HP', 'ft']);
  await page.getByRole('button', { name: '1-Phase' }).click();
  expect(await page.locator('#voltage option').allTextContents()).toEqual([
    '115 V',
    '120 V',
    '208 V',
    '240 V',
  ]);

  await page.getByLabel('IEC Reference Method').selectOption('D2');
  expect(await page.getByLabel('Soil Thermal Resistivity').isVisible()).toBe(true);
  // The first alert is the method's description in the form, ahead of the result alerts.
  expect((await alerts())[0]).toBe('Cables direct buried in the ground. Better heat dissipation than D1.');
  expect(errors).toEqual([]);
});
