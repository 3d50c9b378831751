/*
 * Runs the shared second-tap tests on this screen as staff and as customer, each once a page is
 * drawn. Staff begin with a box marked on the page, the customer with just the top bar opened.
 */
import type { Page } from 'playwright-core';
import { testSecondTaps } from '../../devapp/testing/second-taps.ts';
import { swipe } from '../../devapp/testing/touch.ts';

/** With a mark on it, so that there is something to decide on. */
async function markPage(page: Page) {
  // This button toggles marking, so the same tap after the swipe turns it off.
  await page.tap('[data-do="markup"]');
  await page.tap('[data-tool="box"]');
  await swipe(page, [
    [100, 300],
    [200, 400],
  ]);
  await page.locator('.sheet').waitFor();
  await page.evaluate(() => window.__varoBack?.());
  await page.tap('[data-do="markup"]');
  await page.tap('[data-do="top-show"]');
}

testSecondTaps('submittal', {
  staff: { ready: '.pdf-page.drawn', begin: markPage, repeats: /undo|find-/ },
  customer: {
    byHand: true,
    role: 'customer',
    ready: '.pdf-page.drawn',
    begin: (page) => page.tap('[data-do="top-show"]'),
    repeats: /undo|find-/,
  },
});
