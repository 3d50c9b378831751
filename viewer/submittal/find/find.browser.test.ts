/*
 * Drives the submittal screen in a real browser and checks find as the reader sees it: bar text,
 * highlight colours and positions. Red strokes stand for frames that another screen asked for, an
 * orange fill for the current hit of a typed search. Searching, drawing and reopening run
 * asynchronously, so the checks wait or poll before they compare.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openScreen } from '../../../devapp/testing/open.ts';

test('frames what another screen asks for, then searches for what is typed', async () => {
  // The line break separates two terms, which the field later shows joined by " · ". Page 9 is
  // where the search starts.
  const { page, errors } = await openScreen('submittal', {
    query: { find: '-T1\n211', startPage: 9 },
  });
  const bar = page.locator('.find-bar');
  const frames = page.locator('.marks rect[stroke="#e53935"]');
  await frames.first().waitFor();
  expect(await frames.count()).toBe(2);
  expect(await bar.locator('input').inputValue()).toBe('-T1 · 211');
  const view = page.viewportSize()!;
  // Both frames must fit the screen together, as the zoom is chosen for the box around all framed
  // hits of the page.
  for (const frame of await frames.all()) {
    const box = (await frame.boundingBox())!;
    expect(box.x).toBeGreaterThan(0);
    expect(box.x + box.width).toBeLessThan(view.width);
    expect(box.y).toBeGreaterThan(0);
    expect(box.y + box.height).toBeLessThan(view.height);
  }

  // Typing drops the framing and the start page, so the first hit is now expected on page 1, in
  // orange.
  await bar.locator('input').fill('محطه');
  const count = bar.locator('[role="status"]');
  await page.locator('.pdf-page[data-n="1"] .marks rect[fill="#ff8a00"]').waitFor();
  // While pages are still being read a "+" follows the total, so this matches only after the
  // search has ended. The one character after the digit is what `ltr` adds.
  await expect.poll(() => count.textContent()).toMatch(/1 \/ [2-9][^+]$/);
  expect(await frames.count()).toBe(0);
  await bar.locator('input').press('Shift+Enter');
  // Stepping back from the first hit wraps to the last, for example from 1 / 5 to 5 / 5; hence the
  // back-reference.
  await expect.poll(() => count.textContent()).toMatch(/([2-9]) \/ \1\W*$/);
  await bar.locator('input').fill('qqq');
  await bar.getByText('No matches').waitFor();

  expect(await page.evaluate(() => window.__varoBack?.())).toBe(true);
  expect(await bar.isVisible()).toBe(false);
  expect(errors).toEqual([]);
});

/** Somebody else saves the file as it is, and the screen has opened it anew. */
async function colleagueSaves(page: Page) {
  // A handle stays with this one element, where a locator would find its successor. Once it has
  // left the page, the document has been laid out anew.
  const old = (await page.locator('.pdf-page').first().elementHandle())!;
  await page.evaluate(async () => {
    const { name } = performance.getEntriesByType('resource').find(({ name }) => name.includes('/doc/'))!;
    const pdf = new Uint8Array(await (await fetch(name)).arrayBuffer());
    await window.VaroBridge.call('save', { file_name: 'a.pdf', shared: '1' }, { pdf });
  });
  await expect.poll(() => old.evaluate((sheet) => sheet.isConnected)).toBe(false);
  await page.locator('.pdf-page.drawn').first().waitFor();
}

test("a colleague's save leaves the search as the reader has it", async () => {
  const { page, errors } = await openScreen('submittal', { query: { find: '211', startPage: 9 } });
  const bar = page.locator('.find-bar');
  const field = bar.locator('input');
  const count = () => bar.locator('[role="status"]').textContent();
  await page.locator('.marks rect[stroke="#e53935"]').first().waitFor();
  await page.getByText('Shared with the group').waitFor({ state: 'attached' });
  await field.fill('محطه');
  await page.locator('.pdf-page[data-n="1"] .marks rect[fill="#ff8a00"]').waitFor();
  await expect.poll(count).toMatch(/1 \/ [2-9][^+]$/);
  // The text is already searched, so Enter steps to the second hit. A search that merely started
  // over would show 1 and fail the comparison below.
  await field.press('Enter');
  const before = await count();
  // Far from every hit. The pages around it take their true sizes sooner or later.
  const near20 = async () =>
    Math.abs(Number(await page.locator('[data-do="top-show"] b').textContent()) - 20) < 3;
  await page.locator('.pdf-page[data-n="20"]').evaluate((sheet) => sheet.scrollIntoView());
  await expect.poll(near20).toBe(true);

  await colleagueSaves(page);
  await expect.poll(count).toBe(before);
  // The hit is restored by its index without scrolling to it, so the reader is still near page 20.
  expect([await field.inputValue(), await near20()]).toEqual(['محطه', true]);
  expect(await page.locator('.marks rect[fill="#ff8a00"]').count()).toBeGreaterThan(0);

  // With the bar closed, a reopening must not start the search for 211 again, though the screen
  // was opened with it.
  await page.evaluate(() => window.__varoBack!());
  await colleagueSaves(page);
  expect(await bar.isVisible()).toBe(false);
  expect(errors).toEqual([]);
});

test('on a turned phone the current hit is large enough to see, and above the keyboard', async () => {
  const { page } = await openScreen('submittal', { size: 'smallSide' });
  await page.locator('.pdf-page').first().waitFor();
  await page.tap('[data-do="top-show"]');
  await page.tap('[data-do="find"]');
  await page.keyboard.type('211');
  const hit = page.locator('.marks rect[fill="#ff8a00"]');
  await hit.waitFor();
  // Reports a keyboard 210 px high. As the field has the focus, the current hit is brought into
  // view again, now above 360 - 210 = 150 px.
  await page.evaluate(() => window.__varoKb(210));
  const bar = (await page.locator('.find-bar').boundingBox())!;
  await expect
    .poll(async () => {
      const { y, width, height } = (await hit.boundingBox())!;
      return [y > bar.y + bar.height, y + height < 360 - 210, Math.min(width, height) > 20];
    })
    .toEqual([true, true, true]);
});
