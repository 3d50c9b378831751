// The page around the tool, with a tool that only opens a window.
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { type OpenOptions, openScreen } from '../../../devapp/testing/open.ts';
import { middleOf } from '../../../devapp/testing/touch.ts';
import type { DocWindow, Host } from '../base/host.ts';
import type { Namespace } from '../namespace.ts';

/**
 * Exists only in the page, where `open` in `putTool` sets it. Callbacks given to `page.evaluate`
 * can read it; the test's own code cannot.
 */
declare const tool: { host: Host; options: object; win: DocWindow; log: string[] };

/** Runs in the page before its own scripts. */
function putTool(fails: boolean) {
  // `putTool` is sent to the page as source text, so it can use nothing from this module except
  // types. The first button is greyed and has a tip of two lines: what it does, then the reason.
  const footer = `<div class="pdr-foot">
    <button data-pd="swap" title="Swap them\nSelect two parts" disabled>Swap</button>
    <button data-pd="pdf" title="Download it">PDF</button>
    <button data-pd="save">Save</button></div>`;
  // The square's centre is 10 + 8 / 2 = 14 across and 20 + 8 / 2 = 24 down. The circle has no `cx`
  // or `cy`, so no centre can be read and it must get no grip.
  const body = `<svg class="pde-ov"><rect data-h="se" x="10" y="20" width="8" height="8"/><circle data-h="rot"/></svg>`;
  function open(host: Host, options: object) {
    const win = host.docWindow({ title: '<b>One</b>', width: 300, body, footer });
    const log: string[] = [];
    // Logs every click in the window. One that hits no command adds an empty string, which
    // `logged` filters out.
    win.el.addEventListener('click', ({ target }) => log.push((target as HTMLElement).dataset.pd ?? ''));
    window.phone!.close = () => void log.push('closed');
    Object.assign(window, { tool: { host, options, win, log } });
    if (fails) throw new Error('Broken');
  }
  let namespace: Namespace;
  // Catches the moment when the page's script assigns its namespace, and replaces only `open` in
  // it. The rest stays, including `edit`, without which `start` refuses to go on.
  Object.defineProperty(window, 'VaroPanelDraw', {
    get: () => namespace,
    set: (PD: Namespace) => (namespace = Object.assign(PD, { open })),
  });
}

async function openPage(options: OpenOptions = {}, fails = false) {
  const screen = await openScreen('pdraw', {
    ...options,
    // The script has to be in place before the page loads, or the real `open` would run.
    prepare: (page) => page.addInitScript(putTool, fails),
  });
  // This holds for a failing start too, as `open` throws only after it has made its window.
  await screen.page.waitForSelector('.win');
  return screen;
}

const back = (page: Page) => page.evaluate(() => window.__varoBack!());
const shown = (page: Page) => page.locator('.win, .sheet-layer, .pdr-ctx').count();
const logged = (page: Page) => page.evaluate(() => tool.log.filter(Boolean));

test('Back closes the question, the More sheet, menus and windows in turn, and the page ends once', async () => {
  const { page, calls, errors } = await openPage({
    lang: 'ar',
    query: { alone: 1, dead_front: 0, variant: '9|0' },
  });
  // `alone` and the language are not passed on to the tool, but a `dead_front` that is off is.
  expect(await page.evaluate(() => Object.keys(tool.options).join(' '))).toBe(
    'orvel_id name orvel_ids queue variant dead_front',
  );
  await page.locator('.pdh-more').tap();
  await page.evaluate(() => {
    const { host, log, win } = tool;
    host.docWindow({ title: 'Two', width: 360, onClose: () => log.push('two') });
    // Bringing the first window to the front must not change the order of closing: Back still
    // takes the second one first.
    win.front();
    document.body.insertAdjacentHTML('beforeend', '<div class="pdr-ctx"></div>');
    host.confirm('First?', () => log.push('yes'), { onNo: () => log.push('replaced') });
    // Takes the place of the first question. The log later shows that the first one's `onNo` never
    // ran.
    host.confirm('Second?', () => log.push('yes'), { onNo: () => log.push('no') });
    host.onDrawingChanged!(7, null);
  });
  const [first, sheet] = await page.locator('.win').all();
  expect([(await first.boundingBox())?.height, (await sheet.boundingBox())?.height]).toEqual([844, 420]);
  // The title's tags appear as plain text.
  expect([await first.getAttribute('dir'), await first.locator('h1').textContent()]).toEqual([
    'rtl',
    '<b>One</b>',
  ]);

  // Five layers are open: two windows, the More sheet, a menu and a question. Each Back takes one
  // away.
  for (const left of [4, 3, 2, 1]) expect([await back(page), await shown(page)]).toEqual([true, left]);
  expect(await logged(page)).toEqual(['no', 'two']);

  // A window that takes the last other one with it.
  await page.evaluate(() => void tool.host.docWindow({ onClose: tool.win.close }));
  // The first Back closes both windows, so the second finds nothing. The page must still end only
  // once.
  expect([await back(page), await back(page)]).toEqual([true, false]);
  await expect.poll(() => logged(page)).toEqual(['no', 'two', 'closed']);
  await expect.poll(async () => (await calls('done')).map(({ ask }) => ask)).toEqual([{ changed: true }]);
  expect((await calls('changed'))[0].ask).toEqual({ orvel_id: 7, drawing_id: 0 });
  expect(errors).toEqual([]);
});

test('a double tap on an answer presses nothing below the question', async () => {
  const { page } = await openPage();
  await page.evaluate(() => tool.host.confirm('Clear?', () => tool.log.push('yes')));
  // Taps count only after the layer has finished opening.
  await page.waitForSelector('.sheet-layer:not(.opening)');
  const [x, y] = await middleOf(page, '.sheet .main');
  await page.touchscreen.tap(x, y);
  await page.touchscreen.tap(x, y);
  // The whole log is compared, unfiltered, so even a second tap that hit no button of the window
  // would show up as an empty string.
  expect(await page.evaluate(() => tool.log)).toEqual(['yes']);
});

test('the phone layer gives reasons, presses the hidden buttons, adds grips and hints once', async () => {
  const { page } = await openPage({ size: 'small' });
  const grips = await page
    .locator('.pdh-hit')
    .evaluateAll((all) =>
      all.map((grip) => ['data-h', 'cx', 'cy', 'r'].map((name) => grip.getAttribute(name))),
    );
  // Position and radius of the single grip; the circle without a centre has none.
  expect(grips).toEqual([['se', '14', '24', '22']]);

  await page.getByText('Got it').tap();
  await page.locator('.pdh-more').tap();
  const secondLines = page.locator('.pdh-list small');
  // A greyed button shows its reason, a usable one what it does. Save is not listed, as it stays
  // in the foot.
  expect(await secondLines.allTextContents()).toEqual(['Select two parts', 'Download it']);
  await page.locator('[data-pd="swap"]').evaluate((button) => button.removeAttribute('disabled'));
  // The sheet is painted again in a later frame, after the observer has seen the attribute go,
  // hence the poll.
  await expect.poll(() => secondLines.first().textContent()).toBe('Swap them');
  await page.locator('[data-more="swap"]').tap();
  // The tap closes the sheet and presses the hidden button. Only the window is left.
  expect([await logged(page), await shown(page)]).toEqual([['swap'], 1]);

  // "Got it" was stored, so the hint must stay away after a reload.
  await page.reload();
  await page.waitForSelector('.pdh-more');
  expect(await page.locator('.pdh-hint').count()).toBe(0);
});

test('a start that fails says so, above the window that it left behind', async () => {
  const { page } = await openPage({}, true);
  // A tap, not just a look: Playwright taps only what is not covered, so this fails if the window
  // lies over the message.
  await page.getByText('The drawing tool could not start.').tap();
});
