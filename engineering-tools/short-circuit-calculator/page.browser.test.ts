/*
 * Drives the page in a real browser, adding and removing cable runs around a calculation and a
 * Reset, and ends by checking that no script error occurred.
 */
import { expect, test } from 'vitest';
import { openCalculator } from '../testing/open.ts';

test('cable runs come and go; Reset leaves them', async () => {
  const { page, errors, metrics, rows } = await openCalculator('short-circuit-calculator');
  const calculate = page.getByRole('button', { name: 'Calculate Fault Currents' });
  const add = page.getByRole('button', { name: '+ Add Section' });
  // One run is there from the start, so the third click meets the limit of three and must do
  // nothing.
  for (let i = 0; i < 3; i++) await add.click();
  await page.locator('#material3').getByText('Al').click();
  await page.locator('#length2').fill('0');
  await page.getByRole('switch', { name: 'Include Transformer' }).click();
  await calculate.click();
  expect((await rows('impedances')).map((row) => row.split(' | ')[0])).toEqual([
    'Utility Source',
    'Transformer (630kVA uk=5%)',
    'Cable 1 (50mm² Cu, 50m)',
    'Cable 3 (50mm² Al, 30m)',
    'TOTAL',
  ]);
  // A run of length 0 has no row among the impedances above but is still drawn.
  expect(await page.locator('#sld').textContent()).toContain('50mm² Cu 0m');

  await page.getByRole('button', { name: 'Reset' }).click();
  // Reset kept all three runs, so two clicks leave one and the third must be ignored.
  for (let i = 0; i < 3; i++) await page.getByRole('button', { name: '− Remove' }).click();
  await calculate.click();
  expect(await metrics()).toMatchObject({ '3-Phase Fault (Ik3)': '10.52 kA | Peak ip = 15.18 kA' });
  await page.getByRole('button', { name: 'c=0.95 Min' }).click();
  expect(await page.locator('#cTag').textContent()).toBe('c=0.95');
  expect(errors).toEqual([]);
});
