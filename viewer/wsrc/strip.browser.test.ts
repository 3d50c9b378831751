import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { type OpenOptions, openScreen, sizes } from '../../devapp/testing/open.ts';

/** Opens a workshop screen on a tablet, where the strip has room for all of its words. */
async function openStrip(options: OpenOptions = {}, name = 'install') {
  const screen = await openScreen(name, { size: 'tablet', query: { plates: 'off' }, ...options });
  await screen.page.waitForSelector('#wsrc .wsrc-facts');
  return screen;
}

const press = (page: Page, name: string) =>
  page.locator('.wsrc-sheet button').getByText(name, { exact: true }).click();
const change = (page: Page) => page.locator('#wsrc [data-wsrc=change]').click();
const strip = (page: Page) => page.locator('#wsrc');

it('a manager chooses for everyone, approves for the customer and goes back to the default', async () => {
  const { page, room, calls, errors } = await openStrip();
  await change(page);
  await page.locator('[value="4130"]').check();
  await press(page, 'Use the chosen');
  await strip(page).getByText('VARO only — check').waitFor();
  expect(await page.locator('.wsrc-sheet').count()).toBe(0);
  const wiring = await openStrip({ room }, 'wiring');
  expect(await strip(wiring.page).innerText()).toContain('Wire list older than the submittal');

  const other = await openStrip({ room, role: 'technician', lang: 'ar' });
  const approve = strip(other.page).locator('[data-wsrc=approve]');
  expect(await approve.isDisabled()).toBe(true);
  expect(await approve.getAttribute('title')).toContain('اعتماد نيابةً عن العميل');

  await strip(page).getByText('Approve for the customer').click();
  await press(page, 'Approve for the customer');
  await strip(page).getByText('VARO only — check').waitFor({ state: 'detached' });

  // The chosen submittal is the default now: choosing it again follows whatever is approved later.
  await change(page);
  await press(page, 'Use the chosen');
  await strip(page).getByText('Latest approved (VARO + customer)').waitFor({ state: 'attached' });
  expect((await calls('source')).map((call) => call.ask)).toEqual([
    { aid: 4130, run3d: 0, runw: 0 },
    { aid: 0, run3d: 0, runw: 0 },
  ]);
  expect((await calls('sac')).map((call) => call.ask)).toEqual([{ aid: 4130 }]);
  expect([...errors, ...wiring.errors, ...other.errors]).toEqual([]);
});

it('a choice that a colleague has made since the sheet was opened is shown before it can be replaced', async () => {
  const { page, room, calls } = await openStrip();
  await change(page);
  await page.locator('[name="runw"]').selectOption('851');

  const other = await openStrip({ room, who: 'Karim' }, 'wiring');
  await change(other.page);
  await other.page.locator('[value="4130"]').check();
  await press(other.page, 'Use the chosen');
  await strip(other.page).getByText('Chosen by').waitFor();

  await press(page, 'Use the chosen');
  await page.locator('.toast').getByText('The choice for everyone has changed meanwhile.').waitFor();
  expect(await page.locator('[name="wsrc-sub"]:checked').inputValue()).toBe('4130');
  expect(await calls('source')).toHaveLength(1);
  await page.locator('[name="runw"]').selectOption('851');
  await press(page, 'Use the chosen');
  await page.locator('.wsrc-sheet').waitFor({ state: 'detached' });
  expect((await calls('source')).map((call) => call.ask)).toEqual([
    { aid: 4130, run3d: 0, runw: 0 },
    { aid: 4130, run3d: 0, runw: 851 },
  ]);
});

it('a technician sees the choices and may only go back to the default', async () => {
  const { page, calls } = await openStrip({ role: 'technician' });
  await change(page);
  await page.locator('.wsrc-row').first().waitFor();
  expect(await page.locator('.wsrc-body :is(input, select, button):enabled').count()).toBe(1);
  await press(page, 'Use the latest approved (default)');
  await expect.poll(() => calls('source')).toHaveLength(1);
});

it('failures are told in the user’s language and leave the way open', async () => {
  const { page, suffer } = await openStrip({ lang: 'ar' });
  await change(page);
  await page.locator('.wsrc-row').first().waitFor();
  await suffer('fail');
  const button = page.locator('[data-wsrc=default]');
  await button.click();
  await page.locator('.toast').getByText('تعذّر على الخادم تنفيذ ذلك.').waitFor();
  expect(await button.isEnabled()).toBe(true);

  // The Back key closes the sheet, and an answer that comes later is dropped.
  expect(await page.evaluate(() => window.__varoBack!())).toBe(true);
  await suffer('slow');
  await change(page);
  await page.locator('[data-wsrc=close]').click();
  await change(page);
  await page.locator('.wsrc-row').first().waitFor();
  expect(await page.locator('.wsrc-sheet').count()).toBe(1);
});

it('is rebuilt only when the block, the language or the right has changed, and gathers its notices', async () => {
  const { page } = await openStrip();
  const painted = await page.evaluate(() => {
    const place = document.createElement('div');
    const src = { sub: { archiver_id: 7, rev: 'Rev <b>', at: '2026-10-02' }, why: 'newest', lost: 2 };
    const options = { scr: 'inst', ar: false, client: false, toast() {}, onChange() {} } as const;
    const rebuilt = (...paint: [object | null, object?]) => {
      const before = place.firstChild;
      window.VaroSrc.paint(place, paint[0] && { ...src, ...paint[0] }, { ...options, ...paint[1] });
      return place.firstChild !== before;
    };
    window.VaroSrc.paint(null, src, options);
    const changes = [
      rebuilt({}),
      rebuilt({}),
      rebuilt({}, { ar: true }),
      rebuilt({}, { ar: true, client: true }),
    ];
    return [
      ...changes,
      rebuilt({ lost: 0 }),
      rebuilt({ lost: 0 }),
      place.hidden,
      rebuilt(null),
      place.hidden,
    ];
  });
  expect(painted).toEqual([true, false, true, true, true, false, false, true, true]);

  // A phone held sideways has one row of notices, with their buttons after a tap.
  await page.setViewportSize(sizes.smallSide);
  await page.evaluate(() => {
    const src = {
      sub: { archiver_id: 7, rev: 'Rev B', varo: 'approved', varo_only: 1 },
      orvel: true,
      lost: 2,
    };
    const options = { scr: 'inst', ar: false, client: true, toast() {}, onChange() {} } as const;
    // A place of its own: the screen's polls paint the other.
    const place = Object.assign(document.createElement('div'), { id: 'noticed' });
    place.style.cssText = 'position: fixed; inset: 0 0 auto; z-index: 99';
    document.body.append(place);
    window.VaroSrc.paint(place, src, options);
  });
  const notices = page.locator('#noticed');
  const approve = notices.locator('[data-wsrc=approve]');
  const rows = async () =>
    new Set(
      await notices
        .locator('.wsrc-line')
        .evaluateAll((all) => all.map((line) => line.getBoundingClientRect().y)),
    );
  expect([(await rows()).size, await approve.isVisible()]).toEqual([1, false]);
  await notices.getByText('VARO only — check').tap({ force: true });
  await approve.waitFor();
  expect((await rows()).size).toBeGreaterThan(1);
  await notices.locator('.wsrc-more').tap();
  await approve.waitFor({ state: 'hidden' });
});
