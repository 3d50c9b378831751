import type { Page, Route } from 'playwright-core';
import { expect, it } from 'vitest';
import { openScreen } from '../../../devapp/testing/open.ts';

const back = (page: Page) => page.evaluate(() => window.__varoBack!());
const pressed = (page: Page, key: string) => page.locator(key).getAttribute('aria-pressed');

async function open(role: 'manager' | 'customer') {
  const screen = await openScreen('submittal', { role });
  await screen.page.locator('.pdf-page.drawn').first().waitFor();
  return screen;
}

it('closes with Back what lies on top, and leaves the screen last', async () => {
  const { page, errors } = await open('manager');
  await page.tap('[data-do="top-show"]');
  await page.tap('[data-do="markup"]');
  await page.touchscreen.tap(150, 300);
  await page.locator('.sheet').waitFor();
  expect(await back(page)).toBe(true);
  await page.locator('.sheet').waitFor({ state: 'detached' });

  await page.tap('[data-do="colour"]');
  await page.tap('[data-do="more"]');
  expect(await page.locator('.pop').count()).toBe(0);
  await page.keyboard.press('Escape');
  expect(await page.locator('.menu').count()).toBe(0);

  expect(await pressed(page, 'button[data-tool="pin"]')).toBe('true');
  expect(await back(page)).toBe(true);
  expect(await pressed(page, 'button[data-tool="none"]')).toBe('true');
  expect(await back(page)).toBe(true);
  expect(await pressed(page, '[data-do="markup"]')).toBe('false');
  expect(await page.locator('.pdf-page .mk-on').count()).toBe(1);
  expect(await back(page)).toBe(true);
  expect(await page.locator('.pdf-page .mk-on').count()).toBe(0);
  expect(await back(page)).toBe(false);
  expect(errors).toEqual([]);
});

it('stays on the screen while a decision is being sent', async () => {
  const { page, calls } = await open('customer');
  const held: Route[] = [];
  await page.route('**/app/call?*action=approve*', (route) => void held.push(route));
  await page.tap('[data-do="approve"]');
  await page.waitForTimeout(450); // a tap on the scrim right after the opening never closes
  await page.tap('.sheet .go');
  await page.getByText('Approving…').waitFor();
  expect(await back(page)).toBe(true);
  await page.touchscreen.tap(190, 60);
  expect(await page.locator('.sheet [data-x]:enabled').count()).toBe(0);
  await page.getByText('Approving…').waitFor();
  await expect.poll(() => held.length).toBe(1);
  await held[0].continue();
  await page.locator('.sheet').waitFor({ state: 'detached' });

  expect(await calls('approve')).toMatchObject([{ ask: { reason: '' } }]);
  await page.tap('[data-do="top-show"]');
  await page.locator('.head .chip.go', { hasText: 'Approved' }).waitFor();
  const keys = await page.locator('.acts .key').allInnerTexts();
  expect(keys.map((key) => key.trim())).toEqual(['WhatsApp', 'Share']);
});

it('turns the view by key, but not while somebody types', async () => {
  const { page } = await open('customer');
  const turned = () =>
    page
      .locator('.pdf-page')
      .first()
      .evaluate((element) => element.style.transform);
  await page.keyboard.press('r');
  expect(await turned()).toBe('rotate(90deg)');
  await page.keyboard.press('Shift+R');
  expect(await turned()).toBe('');
  await page.tap('[data-do="decline"]');
  await page.locator('.sheet textarea').pressSequentially('R');
  expect(await turned()).toBe('');
});

it('opens at a page, fits a turned phone, and tells the app how to come back', async () => {
  const { page, calls } = await openScreen('submittal', { query: { startPage: 5 } });
  await page.locator('.pill', { hasText: '5 / 33' }).waitFor();
  const word = page.locator('.acts .markup .word');
  expect(await word.isVisible()).toBe(false); // no room on a phone held upright
  await page.setViewportSize({ width: 844, height: 390 });
  await word.waitFor();

  await page.tap('[data-do="top-show"]');
  await page.tap('[data-do="min"]');
  await expect.poll(() => calls('minimize')).toMatchObject([{ ask: { page: 6, marks: 0 } }]);
});

const STAFF = { markup: true, save: true, rework: true, reject: true };
const ALL = { ...STAFF, approve: true, decline: true };

/** The words in an element that are cut, or broken over two lines. */
function brokenWords(element: Element): string[] {
  const text = [...element.childNodes].find((node) => node instanceof Text)!;
  const { width } = element.getBoundingClientRect();
  return [...text.data.matchAll(/\S+/g)].flatMap(({ 0: word, index }) => {
    const range = document.createRange();
    range.setStart(text, index);
    range.setEnd(text, index + word.length);
    const whole = range.getClientRects().length === 1 && range.getBoundingClientRect().width <= width + 1;
    return whole ? [] : [word];
  });
}

it.each([
  ['small', 'en', STAFF],
  ['small', 'en', ALL],
  ['small', 'ar', ALL],
  ['smallSide', 'en', ALL],
] as const)('keeps every word of the action bar whole, and low: %s, %s, %j', async (size, lang, can) => {
  const { page } = await openScreen('submittal', {
    size,
    lang,
    role: 'manager',
    prepare: (page) =>
      page.route('**/app/start?*', async (route) => {
        const config = await (await route.fetch()).json();
        await route.fulfill({ json: { ...config, can } });
      }),
  });
  const bar = page.locator('.acts');
  await bar.waitFor();
  await page.evaluate(() => document.fonts.ready);
  for (const word of await bar.locator('.word:visible').all())
    expect(await word.evaluate(brokenWords)).toEqual([]);
  expect((await bar.boundingBox())!.height).toBeLessThan(page.viewportSize()!.height / 4);
});
