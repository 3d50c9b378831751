/*
 * Drives the whole page in a browser, from the first calculation through edits, changes of
 * standard and refused inputs. It is one long scenario: each step works on the form as the earlier
 * ones left it, so moving or removing a step changes what later ones expect.
 */
import { expect, test } from 'vitest';
import { openCalculator } from '../testing/open.ts';

test('results follow the inputs', async () => {
  const { page, errors, metrics, alerts, rows } = await openCalculator('protection-relay-calculator');
  await page.getByLabel('Maximum Fault Current').fill('8');
  // Editing a field gives no results until Calculate has been pressed once.
  expect(await metrics()).toEqual({});
  await page.getByRole('button', { name: 'Calculate & Plot Curves' }).click();
  // Is is 400 A, so 8 kA is M = 20 and 2 kA is M = 5. The first time is 0.3 × 0.14 / (20^0.02 − 1)
  // = 0.680 s.
  expect(await metrics()).toEqual({
    'Primary Pickup (Is)': '400 A | 1.00 × 5A × CTR 80',
    'Trip Time @ Imax': '680 ms | M = 20.0× Is',
    'Trip Time @ Imin': '1.284 s | M = 5.0× Is',
    'Grading Check': 'PASS | Margin: 0.25s required',
    'CT Saturation': 'WARNING | M=20.0 vs ALF=10',
    'Inst. Zone Reach': '40 % | Pickup: 3.2 kA',
  });

  await page.getByRole('button', { name: '5P20', exact: true }).click();
  expect(await metrics()).toMatchObject({ 'CT Saturation': 'PASS | M=20.0 vs ALF=20' });
  // At 8 kA the upstream relay sees M = 10 and takes 0.980 s, about 0.30 s more than this one:
  // enough for a margin of 0.25 s, too little for 0.4 s.
  await page.getByLabel('Upstream TMS').fill('0.33');
  expect(await metrics()).toMatchObject({ 'Grading Check': 'PASS | Margin: 0.25s required' });
  await page.getByRole('button', { name: '0.40s Custom' }).click();
  expect(await metrics()).toMatchObject({ 'Grading Check': 'FAIL | Margin: 0.4s required' });
  await page.getByLabel('Pickup Current Is').fill('1.5');
  expect(await alerts()).toHaveLength(1);
  expect(await page.locator('#pickup').textContent()).toBe('Primary: 600 A');

  await page.getByLabel('Curve Type').selectOption('DT');
  await page.getByLabel('Definite Time Delay').fill('0.4');
  expect(await metrics()).toMatchObject({ 'Trip Time @ Imax': '400 ms | M = 13.3× Is' });

  await page.getByRole('button', { name: 'IEEE C37.112' }).click();
  expect(await page.getByLabel('Definite Time Delay').isVisible()).toBe(false);
  expect((await rows('summary'))[3]).toBe('Curve Type | NI (IEEE)');

  await page.getByLabel('Minimum Fault Current').fill('');
  expect(await alerts()).toEqual(['No result: Minimum Fault Current needs a value.']);
  // The maximum is still 8 kA, so each field is valid alone but the pair is refused.
  await page.getByLabel('Minimum Fault Current').fill('9');
  expect(await alerts()).toEqual([
    'No result: Minimum Fault Current cannot be above the maximum fault current.',
  ]);
  await page.getByLabel('Minimum Fault Current').fill('3');
  expect(await alerts()).toEqual([expect.stringMatching(/^Grading/)]);
  expect(errors).toEqual([]);
});
