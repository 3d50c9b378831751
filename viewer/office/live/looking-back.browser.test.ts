/*
 * Covers what a person can look back at in a live document: the list of changes, kept versions and
 * their restoring, and text that the document did not take. The helper open starts a small screen
 * and adds shortcuts for the strip's commands, the sheet's buttons and polled text checks.
 * live.write changes the document from outside the window, while hold and release delay an answer
 * or replace what it says. Several tests tap raw screen points, to reach whatever lies there at
 * that moment.
 */
import { expect, it } from 'vitest';
import { type OfficePageOptions, openOfficePage, untilSettled } from '../../../devapp/testing/office-page.ts';

/** The sample live document. */
const ID = 501;

/**
 * The options come after the size, so a test can choose another one. The query is merged by
 * itself; otherwise a test's own query would push out src and live.
 */
async function open(live: string, options: OfficePageOptions = {}) {
  const screen = await openOfficePage({
    size: 'small',
    ...options,
    query: { src: 'live', live, ...options.query },
  });
  const { page, calls } = screen;
  const sheet = page.locator('#sheet');
  return {
    ...screen,
    sheet,
    text: page.frameLocator('.oframe').frameLocator('iframe').locator('body'),
    tap: (command: string) => page.locator(`#co [data-a=${command}]`).tap(),
    /** A button of the topmost version. */
    act: (word: string) => sheet.locator('.version .key', { hasText: word }).first().tap(),
    answer: (button: 'yes' | 'no') => sheet.locator(`[data-${button}]`).tap(),
    // Here textContent is read, which includes hidden text and keeps the source's line breaks;
    // hence the s flag in patterns that span several elements.
    sees: (where: string, words: string | RegExp) =>
      expect.poll(() => page.locator(where).textContent()).toMatch(words),
    // Counts the requests sent and not their success, so a second tap that got through would show
    // as 2.
    restores: async () =>
      (await calls('codoc')).filter(({ ask }) => (ask as { path: string }).path === 'codoc/restore').length,
  };
}

it('finds a change among all of them and shows its place', async () => {
  const { page, sheet, live, text, tap, sees } = await open('offer');
  await live.write(ID, { o: 'ins', id: 'x1', after: 'b20', h: '<p>Spare fuses are in the door.</p>' });
  await tap('colog');
  await sees('#sheet .note', /^\d+ changes$/);
  // The spaces around the words and the capitals must not matter: the inserted paragraph says
  // "Spare fuses".
  await sheet.locator('.search').fill(' spare FUSES ');
  await sees('#sheet .note', /^1 of \d+ changes$/);
  expect(await sheet.locator('.change').innerText()).toMatch(/Samir Haddad.*Added · .*Spare fuses/s);
  await sheet.locator('.search').fill('nothing like it');
  await sees('#sheet .lined', 'No difference.');
  await sheet.locator('.search').fill('fuses');
  await sheet.getByText('Show').tap();
  const { height } = page.viewportSize()!;
  // Playwright measures the box against the main page's viewport even for text in nested frames,
  // so it can be compared with the screen height. A null box means that the text is not visible.
  const isInSight = async () => {
    const box = await text.getByText('Spare fuses').boundingBox();
    return box !== null && box.y > 0 && box.y + box.height < height;
  };
  await expect.poll(isInSight).toBe(true);
});

it('a double tap on ✕ presses nothing below the sheet that it closes', async () => {
  const { page, sheet, tap } = await open('offer');
  await tap('colog');
  // Measured before the first tap, because the button is gone once the sheet has closed.
  const close = (await sheet.locator('[data-x]').boundingBox())!;
  await sheet.locator('[data-x]').tap();
  // "Who wrote what" lies there on a small phone.
  await page.touchscreen.tap(close.x + close.width / 2, close.y + close.height / 2);
  expect(await page.locator('#co [data-a=coauth]').getAttribute('aria-pressed')).toBe('false');
  // An ordinary tap does switch the button on, so the "false" above was not due to a button that
  // does not react.
  await tap('coauth');
  expect(await page.locator('#co [data-a=coauth]').getAttribute('aria-pressed')).toBe('true');
});

it('keeps a version, compares it with now, and restores it once for everyone', async () => {
  const { page, sheet, live, text, tap, act, answer, sees, hold, release, restores, errors } =
    await open('offer');
  await tap('cohist');
  await sheet.getByText('Save a version now').tap();
  await sheet.locator('[data-f=label]').fill('Before the prices');
  await answer('yes');
  await sees('#sheet .lined', /Named.*Before the prices/s);
  await live.write(ID, { o: 'set', id: 'b6', h: '<p>Dear colleagues,</p>' });
  await act('Compare');
  // The comparison shows the common "Dear" once, then the old "Sir or Madam," followed by the new
  // "colleagues,".
  await sees('#sheet .compared', /Dear Sir or Madam,\s*colleagues,/);
  await sheet.locator('[data-x]').tap();

  await tap('cohist');
  await act('Restore');
  await hold('codoc', { path: 'codoc/restore' });
  // The second tap goes to the spot where the button was, whatever lies there after the first.
  const button = (await sheet.locator('[data-yes]').boundingBox())!;
  await answer('yes');
  await page.touchscreen.tap(button.x + 30, button.y + 20);
  // The page is told that the network failed, although the restored text does arrive below. It
  // must not send the restore again on its own.
  await release('codoc', { ok: false, code: 'network' });
  // Two messages compete for the toast, the failed answer and the news of the restore, and either
  // may be the one seen.
  await sees('#toast', /No answer came|Samir Haddad.* restored an earlier version/);
  await expect.poll(() => text.innerText()).toContain('Dear Sir or Madam,');
  await untilSettled(page);
  expect([await restores(), errors]).toEqual([1, []]);
});

it('shows a version in which nothing can act, and no picture comes from elsewhere', async () => {
  const { page, tap, act, hold, release } = await open('offer');
  const fetched: string[] = [];
  // Requests to the outside address are recorded and aborted, so the test needs no network and can
  // still tell that one was tried.
  await page.route('https://example.com/**', (route) => {
    fetched.push(route.request().url());
    return route.abort();
  });
  await tap('cohist');
  await hold('codoc', { m: 'GET' });
  await act('View');
  // If this ran, it would leave a mark on the parent window and move the whole page elsewhere.
  const run = `parent.ran = 1; top.location = '/'`;
  const a = `<p>Terms</p><style>p { display: none }</style><script>${run}</script><img src="https://example.com/a.png" onerror="${run}">
    <p><a target="_self" href="/viewer/office/index.html">More</a></p><iframe srcdoc="<script>${run}</script>"></iframe>`;
  // When the inner "</style" is cut out once, the parts around it join to a new closing tag. The
  // word OUT would then appear as text in the version.
  const css = `p { color: red; background: url(https://example.com/b.png) } </st</styleyle></<style>OUT<script>${run}</script>`;
  await release('codoc', { state: { v: 1, k: 'word', order: ['a'], b: { a }, css, dir: 'ltr', a: {} } });
  const version = page.frameLocator('#sheet iframe');
  await version.getByText('More').tap();
  // Both words must still show after the tap on the link: it led nowhere, the style inside the
  // block hid no paragraph, and OUT is absent.
  expect(await version.locator('body').innerText()).toMatch(/^Terms\s+More\s*$/);
  expect([fetched, await page.evaluate(() => 'ran' in window)]).toEqual([[], false]);
});

it('hands back what was not kept, and closes with it only after a question until it was read', async () => {
  const { page, sheet, live, text, tap, sees, hold, answered, release } = await open('offer', {
    role: 'engineer',
  });
  await page.context().grantPermissions(['clipboard-read']);
  const { people } = await live.get('people', { id: ID });
  const { eid } = people.find(({ name }) => name === 'Lina Farouk')!;
  // Replaces the bridge's setDirty with a recorder, so asksFirst holds the value it was last
  // called with.
  await page.evaluate(() => {
    const value = (on: boolean) => Object.assign(window, { asksFirst: on });
    Object.defineProperty(window.VaroBridge, 'setDirty', { value });
  });
  const asksFirst = (on: boolean) =>
    expect.poll(() => page.evaluate(() => Reflect.get(window, 'asksFirst') as boolean)).toBe(on);
  async function typeInVain(words: string) {
    await live.rules({ refuse: { eid, code: 'unsafe' } });
    await text.getByText('Dear Sir').tap();
    // At once: a slow machine would send the first letters by themselves.
    await page.keyboard.insertText(words);
  }
  await typeInVain('first');
  await sees('#co', 'Not kept (1)');
  await sees('#head', 'Not kept (1)');
  await asksFirst(true);
  // Holding the sync delays the second refusal until the sheet is open, so the sheet lists just
  // "first".
  await hold('codoc', { path: 'codoc/sync' });
  await typeInVain('second');
  await answered('codoc');
  await tap('conk');
  await sheet.locator('.kept .key').tap();
  await sees('#toast', 'Copied.');
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^Dear Sir.*first/);
  await release('codoc');
  await sees('#co', 'Not kept (2)');
  // Clearing removes "first", which the sheet had listed. "second" came later, so the count falls
  // from 2 to 1 and not to 0.
  await sheet.getByText('Clear the list').tap();
  await sees('#co', 'Not kept (1)');
  await tap('conk');
  await sees('#sheet .kept', 'second');
  await asksFirst(false);
  expect(await page.locator('#head').textContent()).not.toContain('Not kept');
  await sheet.locator('[data-x]').tap();

  await typeInVain('third');
  // "second" was read but not cleared, so "third" makes two, and being unread it brings the
  // question before closing back.
  await sees('#head', 'Not kept (2)');
  await live.post('end', { id: ID });
  await sees('#co .live', 'Ended');
  await sees('#head', 'Not kept (2)');
  await asksFirst(true);
  await tap('conk');
  await asksFirst(false);
});
