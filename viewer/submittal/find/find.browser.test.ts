import { expect, test } from 'vitest';
import { openScreen } from '../../../devapp/testing/open.ts';

test('frames what another screen asks for, then searches for what is typed', async () => {
  const { page, errors } = await openScreen('submittal', {
    query: { find: '-X1\n211', startPage: 9 },
  });
  const bar = page.locator('.find-bar');
  const frames = page.locator('.marks rect[stroke="#e53935"]');
  await frames.first().waitFor({ timeout: 30_000 });
  expect(await frames.count()).toBe(2);
  expect(await bar.locator('input').inputValue()).toBe('-X1 · 211');
  const view = page.viewportSize()!;
  for (const frame of await frames.all()) {
    const box = (await frame.boundingBox())!;
    expect(box.x).toBeGreaterThan(0);
    expect(box.x + box.width).toBeLessThan(view.width);
    expect(box.y).toBeGreaterThan(0);
    expect(box.y + box.height).toBeLessThan(view.height);
  }

  await bar.locator('input').fill('محطه');
  const count = bar.locator('[role="status"]');
  await page.locator('.pdf-page[data-n="1"] .marks rect[fill="#ff8a00"]').waitFor();
  await expect.poll(() => count.textContent(), { timeout: 20_000 }).toMatch(/1 \/ [2-9][^+]$/);
  expect(await frames.count()).toBe(0);
  await bar.locator('input').press('Shift+Enter');
  await expect.poll(() => count.textContent()).toMatch(/([2-9]) \/ \1\W*$/);
  await bar.locator('input').fill('qqq');
  await bar.getByText('No matches').waitFor({ timeout: 20_000 });

  expect(await page.evaluate(() => window.__varoBack?.())).toBe(true);
  expect(await bar.isVisible()).toBe(false);
  expect(errors).toEqual([]);
});
