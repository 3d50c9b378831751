/*
 * Drives the calculator in a real browser through one long session: editing text, editing a
 * number, changing the voltage, then emptying and refilling the table.
 */
import { expect, test } from 'vitest';
import { openCalculator } from '../testing/open.ts';

test('typing into a load runs on while everything follows', async () => {
  const { page, errors, metrics, rows } = await openCalculator('load-schedule-calculator');
  expect((await metrics())['Main Incomer Current']).toBe('263.4 A | 400V 3-Ph');

  const name = page.getByLabel('Load Description, load 2');
  await name.focus();
  await page.keyboard.press('Home');
  await page.keyboard.type('<b>New');
  await page.keyboard.press('ArrowLeft');
  // The x lands before the w only if the caret survived the redraw after each key.
  await page.keyboard.type('x');
  expect(await name.inputValue()).toBe('<b>NexwLighting — Office');
  expect((await rows('summary'))[1]).toContain('2 | <b>NexwLighting — Office | L1');

  const rating = page.getByLabel('Rating (kW), load 6');
  await rating.fill('');
  await page.keyboard.type('0.75');
  expect(await rating.inputValue()).toBe('0.75');
  // 0.75 kW at a power factor of 0.85 is 0.88 kVA, and at 400 V three-phase that is 1.3 A.
  expect((await rows('loadTable'))[5]).toContain('0.88 | 0.75 | 0.88 | 1.3 | 6A | 1.5mm²');

  await page.getByLabel('System Voltage').selectOption('230V Single-Phase');
  expect((await metrics())['Main Incomer Current']).toMatch(/230V 1-Ph$/);
  for (let id = 1; id <= 6; id++) await page.getByRole('button', { name: `Remove load ${id}` }).click();
  expect(await page.locator('#results').isVisible()).toBe(false);
  await page.getByRole('button', { name: '+ Add Load' }).click();
  // The row is numbered 1 by position, but its load is 7, because removed ids are not given out
  // again.
  expect((await rows('summary'))[0]).toMatch(/^1 \| Load 7 \| 3P \| Motor \| 1 \| 10.00 kW/);
  expect(errors).toEqual([]);
});
