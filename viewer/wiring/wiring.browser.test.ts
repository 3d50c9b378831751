// The screen as a technician uses it, with real touches: Done, the list's tools, the layouts and the roads.
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openGated } from '../../devapp/testing/gate.ts';
import type { OpenOptions } from '../../devapp/testing/open.ts';
import { doubleTap, middleOf, swipe, timedFinger } from '../../devapp/testing/touch.ts';

async function open(query: OpenOptions['query'] = {}, options: OpenOptions = {}) {
  const screen = await openGated('wiring', { role: 'technician', query, ...options });
  const { page } = screen;
  await page.locator('.wire-no').waitFor();
  const text = async (selector: string) =>
    (await page.locator(selector).innerText())
      .replace(/[\u2066-\u2069]/g, '')
      .replace(/\s+/g, ' ')
      .trim();
  return {
    ...screen,
    text,
    number: () => text('.wire-no b'),
    says: (selector: string, words: string) => expect.poll(() => text(selector)).toContain(words),
    /** Also a greyed control takes the finger. */
    async tap(selector: string) {
      const control = page.locator(selector).first();
      await control.waitFor();
      await control.tap({ force: (await control.getAttribute('aria-disabled')) === 'true' });
    },
    asked: async (action: string) => (await screen.calls(action)).map(({ ask }) => ask),
  };
}

/** A sheet takes no taps while the finger that opened it may still be lifting. */
async function sheetReady(page: Page) {
  await page.locator('#sheetwrap:not(.leaving) .sheet').waitFor();
  await page.waitForTimeout(550);
}

const back = (page: Page) => page.evaluate(() => window.__varoBack?.());
const unsent = (page: Page) => page.evaluate(() => window.onbeforeunload !== null);

it('every Done counts that comes half a second after the one before, and none that comes sooner', async () => {
  const { page, number, asked } = await open();
  const finger = await timedFinger(page);
  const done = await middleOf(page, '[data-done]');
  for (const ms of [0, 500, 1000, 1500]) {
    const wire = await number();
    await finger.tap(done, ms);
    await expect.poll(number).not.toBe(wire);
    await finger.tap(done, ms + 350);
  }
  await expect.poll(() => asked('done')).toHaveLength(4);
});

it('Done shows the next wire before the server answers, and Undo takes it back', async () => {
  const { page, tap, number, says, hold, release, asked, errors } = await open();
  const first = await number();
  await hold('done');
  await tap('[data-done]');
  await expect.poll(number).not.toBe(first);
  await says('#hd .saving', '1');
  expect(await unsent(page)).toBe(true);
  await tap('[data-go="-1"]');
  await tap('[data-a="undo"]');
  await page.locator('[data-done]:disabled').waitFor();
  expect(await asked('done')).toHaveLength(1);
  await release('done');
  await says('#toast', `Open again: wire ${first}`);
  expect(await asked('done')).toMatchObject([
    { done: 1, expect: 0 },
    { done: 0, expect: 1 },
  ]);
  expect([await unsent(page), errors]).toEqual([false, []]);
});

it('a double tap on Done, and Enter held down on it, mark one wire each', async () => {
  const { page, number, asked } = await open();
  const first = await number();
  const [x, y] = await middleOf(page, '[data-done]');
  const devtools = await page.context().newCDPSession(page);
  const start = Date.now() / 1000;
  // The touches carry their own times, so a slow machine does not part them.
  async function tapAt(timestamp: number) {
    await devtools.send('Input.dispatchTouchEvent', {
      type: 'touchStart',
      touchPoints: [{ x, y }],
      timestamp,
    });
    await devtools.send('Input.dispatchTouchEvent', {
      type: 'touchEnd',
      touchPoints: [],
      timestamp: timestamp + 0.04,
    });
  }
  await tapAt(start);
  await expect.poll(number).not.toBe(first);
  const second = await number();
  await tapAt(start + 0.18);
  await page.evaluate(
    () => new Promise((painted) => requestAnimationFrame(() => requestAnimationFrame(painted))),
  );
  expect(await number()).toBe(second);
  await tapAt(start + 0.7);
  await expect.poll(() => asked('done')).toHaveLength(2);
  await page.locator('[data-done]').first().focus();
  for (let repeat = 0; repeat < 3; repeat++) await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await expect.poll(async () => (await asked('done')).length).toBeGreaterThan(2);
  await expect.poll(() => unsent(page)).toBe(false);
  expect(await asked('done')).toHaveLength(3);
});

it('asks once about identical panels, and Done on all marks the twin', async () => {
  const { page, tap, says, asked } = await open({ loc: 'MCC-1' });
  await sheetReady(page);
  await tap('[data-pk="ok"]');
  await says('[data-done="all"]', 'All 2');
  await says('.twins', '○');
  // The sheet's button lay on this one; a tap right after it would be a double tap.
  await page.waitForTimeout(310);
  await tap('[data-done="all"]');
  await tap('[data-go="-1"]');
  await says('.twins', '✓');
  expect(await asked('done_many')).toMatchObject([{ done: 1, locs: ['MCC-2'] }]);
  await page.reload();
  await says('[data-done="all"]', 'All 2');
  expect(await page.locator('.sheet').count()).toBe(0);
});

it('filters, finishes the filter, and jumps by a search above the keyboard', async () => {
  const { page, tap, says, text, number } = await open({}, { size: 'small' });
  await tap('[data-a="det"]');
  await tap('[data-a="flt"]');
  await sheetReady(page);
  await tap('[data-of="k"][data-value="pe"]');
  await says('.sheet [role="status"]', 'Filtered: 5 of');
  await tap('[data-pk="ok"]');
  await says('#hd .counts', '/ 5');
  while (!(await text('#hd .counts')).startsWith('5 /')) {
    await page.waitForTimeout(350);
    await tap('[data-done]');
    await page.locator('#hd .saving').waitFor({ state: 'detached' });
    await page.evaluate(() => new Promise(requestAnimationFrame));
  }
  await says('#msg', 'Every wire of this filter is done.');
  await tap('[data-a="fltclear"]');

  await tap('[data-a="pick"]');
  await sheetReady(page);
  await tap('.search');
  await page.evaluate(() => window.__varoKb(280));
  await page.keyboard.type('nothing');
  await says('.sheet', 'No match.');
  await page.locator('.search').fill('223');
  expect((await middleOf(page, '.jump'))[1]).toBeLessThan(640 - 280);
  await tap('.jump');
  await expect.poll(number).toBe('223');
  expect(await back(page)).toBe(false);
});

it('a greyed control tells why when it is pressed', async () => {
  const doneByColleague = 'MDB-F4.2-G1.L';
  const { page, tap, says, asked } = await open(
    { routes: 'skipped', k: doneByColleague },
    { size: 'tablet' },
  );
  await tap('[data-a="route"]');
  await says('#toast', 'No route for this panel type:');
  await tap('[data-a="reroute"]');
  await says('#toast', 'this needs the EPLAN draw security');
  await tap('[data-a="tools"]');
  await tap('[data-t="dn"]');
  await tap('[data-t="dnlab"]');
  await says('#toast', 'Turn on “Show done wires” first');
  await tap('[data-a="undo"]');
  await says('#toast', 'Only the person who marked this wire');
  await tap('.length');
  await says('#toast', 'The cut length of this wire');
  while ((await page.locator('[data-pgo="-1"]').getAttribute('aria-disabled')) === 'false')
    await page.keyboard.press('PageUp');
  await tap('[data-pgo="-1"]');
  await says('#pgn', 'This is the first page with wires of this panel.');
  expect([await asked('route3d'), await asked('rr_refresh'), await asked('done')]).toEqual([[], [], []]);
});

it('folds the head by a swipe and pulls it back by the pill', async () => {
  const { page, says, number } = await open();
  const first = await number();
  const [x, y] = await middleOf(page, '[data-end="f"]');
  await swipe(page, [
    [x, y],
    [x + 5, y - 50],
  ]);
  await says('#fpill', first);
  expect(await page.locator('#hd').isVisible()).toBe(false);
  const [pillX, pillY] = await middleOf(page, '#fpill .pill');
  await swipe(page, [
    [pillX, pillY],
    [pillX, pillY + 50],
  ]);
  await page.locator('#hd').waitFor();
});

it('a drag on the page pill leaves the drawing where it is; one on the drawing moves it and folds the head', async () => {
  const { page, errors } = await open();
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.reload();
  await page.locator('#svg rect').first().waitFor();
  const place = () => page.locator('#stage').evaluate((stage) => stage.style.transform);
  // The page comes whole and is then framed on the wire.
  await page.waitForFunction(
    () => document.getElementById('stage')!.getBoundingClientRect().width > 1.5 * innerWidth,
  );
  const framed = await place();
  const drag = (x: number, y: number) =>
    swipe(page, [
      [x, y],
      [x - 60, y - 90],
    ]);
  await drag(...(await middleOf(page, '#pgl')));
  expect([await place(), await page.locator('#hd').isVisible()]).toEqual([framed, true]);
  await drag(120, 600);
  await expect.poll(place).not.toBe(framed);
  await page.locator('#fpill').waitFor();
  expect(errors).toEqual([]);
});

it('in Full screen a tap on the paper hides the controls, and Back brings them back', async () => {
  // While the drawing still moves to the wire, the tap could meet another one.
  const still = { prepare: (page: Page) => page.emulateMedia({ reducedMotion: 'reduce' }) };
  const { page, tap, says } = await open({}, still);
  await page.locator('#svg rect').first().waitFor();
  await tap('[data-a="fs"]');
  await says('#toast', 'Tap the drawing once');
  await page.touchscreen.tap(20, 200);
  await page.locator('#bar').waitFor({ state: 'hidden' });
  expect(await back(page)).toBe(true);
  await page.locator('#bar').waitFor();
  expect(await back(page)).toBe(false);
});

it('follows a switch of the submittal in the source strip', async () => {
  const { page, tap, says, hold, answered, release, asked, errors } = await open(
    {},
    { role: 'manager', size: 'tablet' },
  );
  await page.locator('#svg rect').first().waitFor();
  // A hidden page is not refreshed: the refresh would read the list too.
  await page.evaluate(() => Object.defineProperty(document, 'hidden', { value: true, configurable: true }));
  await page.locator('#wsrc').getByText('Change…').tap();
  await page.waitForTimeout(550);
  await tap('[value="4130"]');
  await hold('wires');
  await tap('.wsrc-sheet button:has-text("Use the chosen")');
  await answered('wires');
  // The rows in hand are not looked for on the new submittal's pages.
  await tap('[data-go="-1"]');
  await says('#msg', 'Loading the page…');
  expect(await asked('page')).not.toContainEqual(expect.objectContaining({ aid: 4130 }));
  // The new list does not have the wire that was open.
  await release('wires', { rows: [{ k: 'other', n: '7', pp: 8 }] });
  await expect.poll(async () => (await asked('page')).at(-1)).toMatchObject({ aid: 4130 });
  await page.locator('#stage.shown').waitFor();
  await page.locator('#msg').waitFor({ state: 'hidden' });
  await says('.gone', 'is not in the wire list now in use. Now shown: 7');
  await page.waitForTimeout(550);
  await page.touchscreen.tap(...(await middleOf(page, '[data-done]')));
  for (const key of ['Enter', ' ']) await page.keyboard.press(key);
  expect(await page.evaluate(() => window.__varoBack!())).toBe(true);
  await tap('.gone b');
  await page.locator('.gone').waitFor({ state: 'hidden' });
  expect([await asked('done'), errors]).toEqual([[], []]);
});

it('opens the submittal with the wire’s number and tags when its page cannot be made', async () => {
  const { page, release, calls } = await openGated('wiring', { role: 'technician' }, 'page');
  await release('page', { ok: false });
  const opened = page.waitForEvent('popup');
  await page.locator('[data-a="pdf"]').tap();
  expect((await opened).url()).toContain('/viewer/submittal/');
  expect((await calls('pdf'))[0].ask).toMatchObject({ find: expect.stringMatching(/^\w+\n-\w+\n-\w+$/) });
});

it('view only shows the wire asked for and stores nothing but which marks are drawn', async () => {
  const { page, tap, says, asked } = await open(
    { view: 1, loc: 'MCC-1' },
    { role: 'manager', size: 'tablet' },
  );
  await says('#bar', 'View only: nothing can be marked from here.');
  expect(
    await page.locator('.sheet, [data-done], [data-a="grp"], [data-a="wsnote"], [data-a="reroute"]').count(),
  ).toBe(0);
  await tap('[data-a="flt"]');
  await sheetReady(page);
  for (const control of [
    '[data-of="c"]',
    '[data-pk="ok"]',
    '[data-a="seq"]',
    '[data-a="tools"]',
    '[data-t="dn"]',
  ])
    await tap(control);
  for (const control of ['[data-a="fs"]', '[data-a="toph"]']) await tap(control);
  await tap('[data-mk="vis"]');
  await page.keyboard.press('n');
  expect(
    await page.evaluate(() => Object.keys(localStorage).filter((key) => key !== 'varo.marksVis')),
  ).toEqual([]);
  expect([await asked('wsn_open'), await asked('rr_status')]).toEqual([[], []]);

  await page.goto(`${page.url()}&k=gone`);
  await says('#msg', 'This wire is not on the wire list any more.');
  expect(await page.locator('.wire-no').count()).toBe(0);
});

it('a list that cannot be read says why and can be tried again', async () => {
  const { page, release } = await openGated('wiring', { role: 'technician' }, 'wires');
  await release('wires', { ok: false, error: 'The list is locked.' });
  await page.locator('#hd').getByText('The list is locked.').waitFor();
  await page.locator('[data-a="reload"]').tap();
  await page.locator('.wire-no').waitFor();
});

it('comes back from the route in 3D on the last wire shown there, and from the notes with their count', async () => {
  const { page, tap, says, number, hold, release, asked } = await open({}, { size: 'tablet' });
  // The other screens have their own tests: here they close at once.
  await page.evaluate(() => {
    window.phone!.openScreen = async () => {};
  });
  await tap('[data-3d="t"]');
  await expect.poll(() => asked('show3d')).toMatchObject([{ nodes: expect.stringMatching(/\w/) }]);

  await hold('route3d');
  await tap('[data-a="route"]');
  await tap('[data-a="route"]');
  await expect.poll(() => asked('route3d')).toHaveLength(1);
  const [{ rows }] = (await asked('route3d')) as { rows: { k: string; n: string }[] }[];
  const last = rows.findLast(({ n }) => n)!;
  await release('route3d', { k: last.k });
  expect(await number()).toBe(last.n);

  const writeNote = () =>
    page.evaluate((k) => {
      const note = { k, text: 'Loose', issue: 0, aid: 0, pp: 0, px: -1, py: -1, cguid: `${Math.random()}` };
      return window.VaroBridge.call('note', note);
    }, last.k);
  await hold('wsn_open');
  await doubleTap(page, await middleOf(page, '[data-a="wsnote"]'));
  await writeNote();
  await release('wsn_open', { changed: true });
  await says('[data-a="wsnote"]', '1');
  // A colleague's shows with the next poll.
  await writeNote();
  await says('[data-a="wsnote"]', '2');
  expect(await asked('wsn_open')).toMatchObject([{ k: last.k, tag: last.n }]);
});

it('follows a route update to its end', async () => {
  const { page, tap, says } = await open({ robot: 2 }, { role: 'engineer', size: 'tablet' });
  await tap('[data-a="reroute"][aria-disabled="false"]');
  await sheetReady(page);
  await tap('[data-pk="ok"]');
  await says('#bar', 'Routes refreshed');
});

it.each(['phone', 'tablet'] as const)('every step of the guide has its control on a %s', async (size) => {
  const { page, says } = await open({ guides: 'due' }, { size });
  for (const step of [1, 2, 3, 4]) {
    await says('.vg-count', `Step ${step} of 4`);
    await page.locator('.vg-primary').tap();
  }
});
