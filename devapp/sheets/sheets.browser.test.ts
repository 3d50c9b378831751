/*
 * Opens the sheets page in a real browser with the hostile sample, once for each of two query
 * variants. Inside the page each image is fetched again as text and parsed as XML; the test then
 * checks for page errors, parse faults and a minimum number of sheets.
 */
import { expect, inject, it } from 'vitest';
import { samplePanels } from '../sample/offer/panels.ts';
import { launch } from '../testing/browser.ts';
import { errorsOf } from '../testing/open.ts';
import { PATIENCE } from '../testing/timeouts.ts';

/** How many sheets the page has, and what the XML parser finds wrong with them. */
async function readSheets() {
  // Runs inside the page through `evaluate`, so it can use browser globals but nothing from this
  // module.
  const texts = await Promise.all([...document.images].map(async ({ src }) => (await fetch(src)).text()));
  const broken = texts.map((text) =>
    new DOMParser().parseFromString(text, 'image/svg+xml').querySelector('parsererror'),
  );
  return { sheets: texts.length, faults: broken.flatMap((error) => error?.textContent ?? []) };
}

it('writes well-formed SVG for every sample panel and for random ones, whatever their texts hold', async (test) => {
  const browser = await launch();
  test.onTestFinished(() => browser.close());
  const page = await browser.newPage();
  // The page is served from its sources: some hundred modules.
  page.setDefaultTimeout(3 * PATIENCE);
  const errors = errorsOf(page);
  for (const asked of ['engine=new', 'engine=current&seed=1']) {
    await page.goto(`${inject('address')}/devapp/sheets/index.html?sample=hostile&${asked}`);
    expect(errors).toEqual([]);
    await page.locator('section').first().waitFor();
    const { sheets, faults } = await page.evaluate(readSheets);
    expect(faults).toEqual([]);
    // An empty page would have no faults either, so the count matters: 25 panels ask for at least
    // 60 sheets.
    expect(sheets).toBeGreaterThanOrEqual(3 * Math.min(20, samplePanels.length));
  }
});
