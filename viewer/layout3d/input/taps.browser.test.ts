/*
 * Taps the layout3d screen as a finger would and checks that one touch has one effect, although
 * the card slides its own buttons under the finger. The tests share a start in which the isometric
 * view is pressed, so a later change of that button shows that the camera has moved.
 */
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openScreen, type sizes } from '../../../devapp/testing/open.ts';
import { doubleTap, middleOf } from '../../../devapp/testing/touch.ts';

/** Low on a small phone: the panel stands here, and the card brings "Hide this part" to this place. */
const LOW = [200, 540] as const;

async function openPanel(size: keyof typeof sizes = 'small') {
  const { page } = await openScreen('layout3d', { size, query: { show: 52081 } });
  await page.locator('[data-view="iso"][aria-pressed="true"]').waitFor();
  return page;
}

/**
 * The `data-act` of the button that lies topmost at a place, or undefined where there is none.
 */
const buttonAt = (page: Page, place: readonly [number, number]) =>
  page.evaluate(([x, y]) => document.elementFromPoint(x, y)?.closest('button')?.dataset.act, place);

it('opens the card without pressing what appears under the finger, and takes the next tap at once', async () => {
  const page = await openPanel();
  await page.touchscreen.tap(...LOW);
  await expect.poll(() => buttonAt(page, LOW)).toBe('hide');
  await page.locator('[data-act="cardx"]').tap();
  await page.locator('#card').waitFor({ state: 'hidden' });
  // Had the tap also pressed `hide`, a part would now be hidden and this button would be there.
  expect(await page.locator('#views [data-act="hidden"]').count()).toBe(0);
});

it('a double tap on ✕ closes the card and opens no other one', async () => {
  const page = await openPanel('smallSide');
  await page.touchscreen.tap(...(await middleOf(page, '#stage')));
  await page.locator('#card').waitFor();
  const close = await middleOf(page, '[data-act="cardx"]');
  await page.touchscreen.tap(...close);
  // The place was measured beforehand, because the first tap already closes the card and this one
  // lands on what lay behind it.
  await page.touchscreen.tap(...close);
  // So long a tap waits for a second one.
  await page.waitForTimeout(500);
  expect(await page.locator('#card').isVisible()).toBe(false);
});

it('zooms to a part on a double tap whose second tap lands on the card', async () => {
  const page = await openPanel();
  await doubleTap(page, LOW);
  await page.locator('[data-view="iso"][aria-pressed="false"]').waitFor();
  expect(await buttonAt(page, LOW)).toBe('hide');
  expect(await page.locator('#views [data-act="hidden"]').count()).toBe(0);
});
