/*
 * Runs the transformer page in a browser the way a user would: size the opening loads, edit the
 * schedule, then switch to direct entry. The steps build on each other, so the 20 % growth chosen
 * halfway still counts at the end.
 */
import { expect, test } from 'vitest';
import { openCalculator } from '../testing/open.ts';

test('the load schedule is edited in place and sized on demand', async () => {
  const { page, errors, metrics, rows } = await openCalculator('transformer-sizing');
  const size = page.getByRole('button', { name: 'Size Transformer' });
  await size.click();
  // The opening loads add up to 38.8 + 8 + 31.8 + 4.2 + 3 = 85.8 kVA.
  expect(await metrics()).toEqual({
    'Demanded kVA': '86 kVA | Incl. 0% growth',
    'Selected Transformer': '100 kVA | Next standard size',
    Utilization: '85.8 % | Good loading',
    'LV Full Load Current': '144.3 A | At 400V 3Φ',
    'HV Full Load Current': '5.25 A | At 11.0kV',
    'Inrush Current (peak)': '2041 A | 10 × IFL × √2, first cycle',
    'LV Fault Current': '2.89 kA | At transformer LV terminals',
    'Efficiency (FLC)': '98.52 % | P0=0.3kW, Pk=1.2kW',
  });
  expect((await rows('protection'))[1]).toMatch(/200 A, Icu ≥ 10 kA \| ILV × 1.25 = 180 A/);

  // Typing updates the row's own kVA, 102.5 / 0.85 × 2 × 0.75 = 180.9, and must not take the
  // focus; the report waits for the button.
  await page.getByLabel('kW, load 1').fill('');
  await page.keyboard.type('102.5');
  expect(await page.locator('#load1KVA').textContent()).toBe('180.9');
  expect(await page.evaluate(() => document.activeElement?.id)).toBe('load1KW');
  expect((await metrics())['Selected Transformer']).toMatch(/^100/);

  await page.getByRole('button', { name: 'Remove load 2' }).click();
  await page.getByRole('button', { name: '+ Add Load' }).click();
  expect(await page.locator('#loads td:first-child').allTextContents()).toEqual(['1', '3', '4', '5', '6']);
  await page.getByRole('button', { name: '20%' }).click();
  await size.click();
  // (180.9 + 31.8 + 4.2 + 3 + 11.8 for the new row) × 1.2 = 278.
  expect(await metrics()).toMatchObject({ 'Demanded kVA': '278 kVA | Incl. 20% growth' });

  await page.getByRole('button', { name: 'Direct kVA' }).click();
  await page.getByRole('button', { name: '6.25%' }).click();
  await size.click();
  // 500 × 0.8 × 1.2 = 480.
  expect(await metrics()).toMatchObject({
    'Demanded kVA': '480 kVA | Incl. 20% growth',
    'LV Fault Current': '11.55 kA | At transformer LV terminals',
  });
  expect(errors).toEqual([]);
});
