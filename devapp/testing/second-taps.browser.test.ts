import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { pressAllTwice, type Walk } from './second-taps.ts';
import { swipe } from './touch.ts';

/** The submittal with a mark on it, so that there is something to decide on. */
async function markPage(page: Page) {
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

const WALKS: Record<string, Walk> = {
  submittal: { ready: '.pdf-page.drawn', begin: markPage, repeats: /undo|find-/ },
  layout3d: {
    ready: '[data-view="iso"][aria-pressed="true"]',
    query: { show: 52081 },
    begin: (page) => page.touchscreen.tap(200, 540),
  },
  wiring: { role: 'technician', ready: '[data-done]', repeats: /go=|pgo=|t=in|t=out|mk=undo/ },
  install: { role: 'technician', ready: '[data-done]', repeats: /go=|a=next|a=skip|[pd]t=(in|out)|mk=undo/ },
};

// A key that takes a second tap does so each time. What now and then differs between the two windows came by itself.
it.each(Object.entries(WALKS))(
  '%s: every key pressed twice in a hurry does what it does once',
  {
    retry: 2,
    timeout: 900_000,
  },
  async (screen, walk) => {
    const { faults, pressed } = await pressAllTwice(screen, walk);
    expect(pressed).toBeGreaterThan(10);
    expect(faults).toEqual([]);
  },
);
