// The screen around the panes, under real touches: head, bars, sheets, keys and Back.
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openGated } from '../../devapp/testing/gate.ts';
import { type OpenOptions, openScreen } from '../../devapp/testing/open.ts';
import { tapInSheet } from '../../devapp/testing/picture-view.ts';
import { middleOf, swipe, tapInRhythm, timedFinger, untilPainted } from '../../devapp/testing/touch.ts';

/**
 * A test's own fields win over the role, but `query` is merged last, so `plates: 'off'` survives a
 * test that adds query keys and goes only when the test sets `plates` itself.
 */
const options = (more: OpenOptions = {}): OpenOptions => ({
  role: 'technician',
  ...more,
  query: { plates: 'off', ...more.query },
});

/**
 * Reads the number once, without polling, so a comparison right after a tap also proves that the
 * screen did not wait for the server.
 */
const place = async (page: Page) => Number(await page.locator('.place b').textContent());
/**
 * True when the screen used Back for itself, for example to ask about unsaved marks; false when it
 * had nothing left to do with it.
 */
const back = (page: Page) => page.evaluate(() => window.__varoBack!());

it('is at the next item before the answer, guards the tap against closing, and takes it back', async () => {
  const { page, errors, release, calls } = await openGated('install', options(), 'done');
  const first = await place(page);
  await page.locator('[data-done="one"]').tap();
  // The gate still holds the `done` call here, so this step forward can only come from the screen
  // itself.
  expect(await place(page)).toBe(first + 1);
  expect(await page.locator('#head .sending').getAttribute('title')).toBe('Saving 1…');

  // Back opens a sheet while the mark has no verdict. Once the call is released, the heading of
  // that open sheet changes without another tap.
  expect(await back(page)).toBe(true);
  expect(await page.locator('.sheet h2').textContent()).toContain('1 Installed marks are not saved yet.');
  await release('done');
  expect(await page.locator('.sheet h2').textContent()).toBe('Close this screen');
  await tapInSheet(page, '[data-pk="no"]');

  await page.locator('[data-a="undo"]').tap();
  await tapInSheet(page, '[data-pk="yes"]');
  expect(await place(page)).toBe(first);
  // One call is the Installed and the other its Undo. The sending mark must then go before the
  // last Back, which would otherwise ask again.
  await expect.poll(async () => (await calls('done')).length).toBe(2);
  await page.locator('#head .sending').waitFor({ state: 'detached' });
  expect([await back(page), errors]).toEqual([false, []]);
});

it('takes a double tap on Installed, and Enter held down, for one item each, and every tap after half a second', async () => {
  const { page } = await openScreen('install', options());
  const first = await place(page);
  const installed = await middleOf(page, '[data-done="one"]');
  // The third number is the time in milliseconds. The taps at 140 and 350 fall within half a
  // second of the first and count for nothing.
  await tapInRhythm(page, [...installed, 0], [...installed, 140], [...installed, 350]);
  await page.locator('[data-snackundo]').waitFor();
  expect(await place(page)).toBe(first + 1);
  // These taps are exactly 500 ms apart, the shortest gap that must still count: 1 + 3 gives
  // `first + 4`.
  await tapInRhythm(page, ...[1000, 1500, 2000].map((ms) => [...installed, ms] as const));
  expect(await place(page)).toBe(first + 4);
  await untilPainted(page);
  // Without a `keyboard.up` between them, the second and third press arrive as auto-repeats of a
  // held key, so only the first may mark an item.
  for (let repeat = 0; repeat < 3; repeat++) await page.keyboard.down('Enter');
  expect(await place(page)).toBe(first + 5);
});

it('installs nothing that nobody has seen when the page stands still', async () => {
  const { page } = await openScreen('install', options());
  const first = await place(page);
  const installed = await middleOf(page, '[data-done="one"]');
  const finger = await timedFinger(page);
  // Blocks the page's only script thread for 700 ms, so that it can neither handle a tap nor paint
  // in that time.
  await page.evaluate(() => {
    for (const end = performance.now() + 700; performance.now() < end; );
  });
  // Somebody tapped meanwhile, saw nothing happen, and tapped again.
  await finger.tap(installed, 50);
  // This tap comes 480 ms after the first, but the item that would take it had not been painted by
  // then, so the two together advance by one.
  await finger.tap(installed, 530);
  expect(await place(page)).toBe(first + 1);

  // The next item is there, but the page stands still before it is painted.
  await page.evaluate(() => {
    // A click bubbles to the window last, so handlers further down have already moved on to the
    // next item. The microtask then blocks before the browser gets a chance to paint it.
    const standStill = ({ timeStamp }: Event) =>
      queueMicrotask(() => {
        // An event's `timeStamp` and `performance.now()` share one clock, so the page stands still
        // until a full second after the tap.
        while (performance.now() < timeStamp + 1000);
      });
    // With `once` only the first click causes the stall; the later ones are handled normally.
    addEventListener('click', standStill, { once: true });
  });
  // The second tap is 480 ms after the first and so inside the stall of 1000 ms. It must not mark
  // the unpainted item, which counts again once it is painted.
  await tapInRhythm(page, [...installed, 1000], [...installed, 1480]);
  expect(await place(page)).toBe(first + 2);
  await untilPainted(page);
  await page.locator('[data-done="one"]').tap();
  expect(await place(page)).toBe(first + 3);
});

it.each([
  ['en', 1],
  ['ar', -1],
] as const)('in %s a swipe to the left and the right arrow step by %i', async (lang, step) => {
  // Starts at an item with neighbours on both sides, because the Arabic case goes two places back
  // from it.
  const { page } = await openScreen('install', options({ lang, query: { k: 'MDB/K6' } }));
  const first = await place(page);
  await page.keyboard.press('ArrowRight');
  expect(await place(page)).toBe(first + step);
  // Swipes must be quick, which a busy machine's touches are not.
  await page.locator('#head .title').evaluate((title) => {
    // Both events are dispatched in one script run, so hardly any time passes between them. The
    // finger travels from 200 to 139, which is 61 pixels to the left.
    title.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, clientX: 200 }));
    title.dispatchEvent(new PointerEvent('pointerup', { bubbles: true, clientX: 139 }));
  });
  // The arrow key and the swipe each moved by `step`, so in Arabic the place is now `first - 2`.
  expect(await place(page)).toBe(first + 2 * step);
});

it('finds an item in the jump list, which remembers its search', async () => {
  const { page } = await openScreen('install', options());
  await page.locator('[data-a="pick"]').tap();
  await page.locator('.search').fill('nothing like it');
  expect(await page.locator('.items').innerText()).toBe('No match.');
  // The set folds equal counts into one, so this holds only when every chip shows 0 for a search
  // without a match.
  expect(new Set(await page.locator('.jump .n').allTextContents())).toEqual(new Set(['0']));
  // The leading blank and the small letter must not prevent the match with -K6, yet the field
  // later shows the text exactly as typed.
  await page.locator('.search').fill(' -k6');
  await tapInSheet(page, '[data-k]');
  expect(await page.locator('#head .tag').textContent()).toBe('-K6');
  await page.locator('[data-a="pick"]').tap();
  expect(await page.locator('.search').inputValue()).toBe(' -k6');
});

it('keeps a typed note with its item while the user steps on, and Back returns to Position', async () => {
  const { page } = await openScreen('install', options({ query: { k: 'MDB/K6' } }));
  await page.locator('[data-a="note"]').tap();
  await page.locator('textarea').fill('The bracket is bent');
  await page.locator('[data-go="1"]').tap();
  // Drafts are kept by item key, so the neighbour starts with an empty field and the text waits
  // for the step back.
  expect(await page.locator('textarea').inputValue()).toBe('');
  await page.locator('[data-go="-1"]').tap();
  await page.locator('[data-nadd]').tap();
  await page.locator('#notes .note-card', { hasText: 'The bracket is bent' }).waitFor();
  expect(await page.locator('textarea').inputValue()).toBe('');
  await page.locator('[data-done="one"]').tap();
  const undo = (await page.locator('[data-snackundo]').boundingBox())!;
  // The lower edge of the Undo notice must lie above the note form, or it would cover what the
  // user is writing in.
  expect(undo.y + undo.height).toBeLessThan((await page.locator('.note-form').boundingBox())!.y);
  expect(await back(page)).toBe(true);
  expect(await page.locator('#pos').isVisible()).toBe(true);
});

it('asks once which panels go together, then about the plate, and remembers the splitter', async () => {
  // Does not use `options`, whose `plates: 'off'` would suppress the second question.
  const { page, calls } = await openScreen('install', {
    role: 'technician',
    size: 'tablet',
    query: { loc: 'MCC-1' },
  });
  /** Somebody who has not seen the sheet goes on installing. */
  async function goOnInstalling(kind: string) {
    // Waits until the sheet has finished opening, so that the taps and keys below meet it in its
    // final state.
    const sheet = `#sheetwrap:not(.opening) .sheet[data-kind="${kind}"]`;
    await page.locator(sheet).waitFor();
    const installed = await middleOf(page, '[data-done="one"]');
    // The taps aim at the place of the Installed button under the sheet. They are 600 ms apart, so
    // none can be dismissed as a double tap.
    await tapInRhythm(page, ...[1000, 1600, 2200].map((ms) => [...installed, ms] as const));
    for (const key of ['Enter', ' ', 'Enter']) await page.keyboard.press(key);
    expect(await page.locator(sheet).count()).toBe(1);
  }
  await goOnInstalling('grp');
  await tapInSheet(page, '[data-pk="ok"]');
  await goOnInstalling('plate');
  // The pattern matches `done_many` as well, so neither a mark nor a plate size has slipped
  // through either sheet.
  expect((await calls()).filter(({ action }) => /plate|done/.test(action))).toEqual([]);
  expect(await page.isDisabled('[data-pl="ok"]')).toBe(true);
  await page.locator('[name="h"]').fill('1480');
  expect(await page.isEnabled('[data-pl="ok"]')).toBe(true);
  await back(page);
  // The sheet's button lay on this one; a tap right after it would be a double tap.
  await page.waitForTimeout(310);
  await page.locator('[data-done="all"]', { hasText: 'Installed on all 2' }).tap();
  // Both panels are marked with a single `done_many` call.
  await expect.poll(async () => (await calls('done_many')).length).toBe(1);

  const { x, y, height } = (await page.locator('#split').boundingBox())!;
  // Drags the splitter to x = 20, under 2 percent of the width of 1180. The stored share stops at
  // 25, which is 295 pixels after the reload.
  await swipe(page, [
    [x + 6, y + height / 2],
    [20, y + height / 2],
  ]);
  await expect.poll(() => page.evaluate(() => localStorage.getItem('inst_split'))).toBe('25');
  await page.reload();
  await page.locator('[data-done="all"]').waitFor();
  expect((await page.locator('#left').boundingBox())!.width).toBe(1180 / 4);
  expect(await page.locator('.sheet[data-kind="grp"]').count()).toBe(0);
});

it('has a guide that gives way to the question about the panels together, and comes back', async () => {
  const query = { loc: 'MCC-1', guides: 'due' };
  // Holding `items` keeps the panel question away until the guide is in sight, so the order of the
  // two is certain.
  const { page, release } = await openGated('install', options({ query }), 'items');
  await page.locator('.vg-found').waitFor();
  await release('items');
  await page.locator('.vg').waitFor({ state: 'detached' });
  await tapInSheet(page, '[data-pk="none"]');
  await page.locator('.vg-found').waitFor();
});

it('opens the datasheet by its 3D node, and the PDF at the page that has no picture', async () => {
  const { page, calls, hold, release } = await openGated('install', options({ query: { k: 'MDB/F2' } }));
  await page.locator('[data-a="det"]').tap();
  await page.locator('[data-a="cat"]').tap();
  await page.locator('#toast', { hasText: 'still being looked up' }).waitFor();
  expect((await calls('catalogue'))[0].ask).toMatchObject({ node: 'F2', pn: '' });

  // The hold must be in place before the drawing tab is opened, or the picture would be requested
  // and answered before the test can refuse it.
  await hold('page');
  await page.locator('[data-tab="draw"]').tap();
  await release('page', { ok: false, code: 'no_render' });
  // Starts listening before the tap and is awaited only afterwards; a popup that opened earlier
  // would be missed.
  const opened = page.waitForEvent('popup');
  await page.locator('[data-a="pdf"]').tap();
  expect((await opened).url()).toContain('startPage=8&find=-F2');
});

it('says why it cannot load, and why a customer cannot install', async () => {
  const outside = await openScreen('install', { outside: true });
  expect(await outside.page.locator('#head .message').textContent()).toBe('No app');
  expect(await outside.page.locator('[data-a="reload"]').isVisible()).toBe(true);

  const { page } = await openScreen('install', options({ role: 'customer' }));
  // The locator matches only a disabled button. Its title must repeat the button's label before
  // the reason.
  const installed = page.locator('[data-done="one"]:disabled');
  expect(await installed.getAttribute('title')).toBe(
    `${await installed.getAttribute('aria-label')} — Only a technician with “Install one by one” can mark this.`,
  );
});
