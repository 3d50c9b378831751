/*
 * Drives the context menu in a real browser by finger, keys and mouse, and judges it by the menus
 * on the page, the focus and the edits stored in the drawing. Each test opens its page through one
 * helper, which stops the page's clock, so long presses and hover delays pass only when a test
 * runs the clock on. The steps of a test build on each other: a later expectation counts the edits
 * made by earlier ones, so neither their order nor their number can change freely. Each test ends
 * by checking that the page reported no errors.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { type DrawingPageOptions, openDrawingPage } from '../../../../../devapp/testing/drawing-page.ts';
import { swipe } from '../../../../../devapp/testing/touch.ts';
import type { MountedEditor } from '../../mount.ts';

const INCOMER = 'in:incomer:7105002:1';

/** The Inside tab, on a clock that moves only when the test says so. */
async function openInside(options: DrawingPageOptions) {
  const opened = await openDrawingPage({
    panel: 'SMDB-1',
    ...options,
    prepare: (page) => page.clock.install(),
  });
  const { page } = opened;
  // Timers due within the first 400 ms have to fire by hand, as the installed clock is the page's
  // own time.
  await page.clock.runFor(400);
  await opened.showTab('inside');
  await page.locator(`.pde-svg [data-pid="${INCOMER}"]`).waitFor();
  // The answer of the Orvel check would rebuild an open menu.
  await page.waitForFunction(() => !drawing.orvelc?.busy, null, { polling: 25 });
  // Jumps an hour ahead and stops there. The target has to lie ahead of the page's time, since the
  // clock cannot be paused in the past.
  await page.clock.pauseAt(Date.now() + 3_600_000);
  const { x, y } = await opened.pointOf(INCOMER);
  const devtools = await page.context().newCDPSession(page);
  // A finger's id is its position in the list, so the first place stays the same finger from one
  // event to the next. Without places the list is empty, which lifts every finger.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: [number, number][]) =>
    devtools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: places.map(([x, y], id) => ({ id, x, y })),
    });
  const menus = page.locator('.pdr-ctx');
  return {
    ...opened,
    x,
    y,
    touch,
    menus,
    // The name matches a part of the text, and the first match wins, so with a sub-menu open the
    // main menu's row comes before it.
    row: (name: string) => menus.getByRole('menuitem', { name }).first(),
    /** To the browser it is a short tap, so a click follows it, on whatever lies under the finger by then. */
    async longPress(ms = 550) {
      await touch('touchStart', [x, y]);
      await page.clock.runFor(ms);
      await touch('touchEnd');
    },
  };
}

/**
 * Only the first stored edit, or null when nothing has been changed; enough here, as the tests
 * edit one part.
 */
const editOf = (page: Page) => page.evaluate(() => Object.values(drawing.moves.items)[0] ?? null);
const focusedText = (page: Page) =>
  page.evaluate(() => document.activeElement!.querySelector('span')?.textContent);
const stageHasFocus = (page: Page) => page.evaluate(() => document.activeElement!.matches('.pde-stage'));
const back = (page: Page) => page.evaluate(() => window.__varoBack!());

async function press(page: Page, ...keys: string[]) {
  for (const key of keys) await page.keyboard.press(key);
}

test('a long press opens the menu and presses nothing; it scrolls on a low screen, and Back closes it', async () => {
  const { page, errors, x, y, touch, menus, row, longPress } = await openInside({ size: 'smallSide' });
  // Neither a second finger nor one that wanders makes a long press.
  await touch('touchStart', [x, y], [x + 60, y]);
  await page.clock.runFor(600);
  await touch('touchEnd');
  await touch('touchStart', [20, y]);
  await touch('touchMove', [20, y + 9]);
  // Waits until the page has dropped the press. Otherwise the finger could be back at its start
  // before the 9 px were noticed, and the test would prove nothing.
  await page.waitForFunction(() => !(drawing.ed as MountedEditor)._x.lp);
  // Coming back to the starting point must not revive the press.
  await touch('touchMove', [20, y]);
  await page.clock.runFor(600);
  await touch('touchEnd');
  expect(await menus.count()).toBe(0);

  // In a menu as high as the screen, a row lies right beside the finger: shift it under it.
  await page.addStyleTag({ content: '.pdr-ctx:not(.pdr-ctx-sub) { translate: -20px }' });
  // Marks the page when a click reaches the document. Clicks on a menu row stop at the menu, so
  // those show in another way: the menu would close or the drawing would change.
  await page.evaluate(() =>
    document.addEventListener('click', () => document.body.toggleAttribute('data-clicked', true)),
  );
  await longPress(2000);
  await expect.poll(() => focusedText(page)).toBe('Properties');
  expect(await page.evaluate(() => [drawing.sel, drawing.dirty])).toEqual([[INCOMER], false]);
  // Reasons are written under the rows only in a menu that was opened with `kbd`, so this also
  // shows that a long press opens it that way.
  expect(await row('Swap with…').locator('small').textContent()).toBe('Select two parts to swap them');
  expect(await page.locator('[data-clicked]').count()).toBe(0);

  const box = (await menus.boundingBox())!;
  // The menu begins 4 px from the top and is capped at 352 px, so its last rows have to be
  // scrolled to.
  expect([box.y, box.height]).toEqual([4, 352]);
  const upwards = () =>
    swipe(page, [
      [box.x + 90, 330],
      [box.x + 90, 40],
    ]);
  // Pixels of the menu still hidden below its lower edge; 0 means scrolled to the end, and a
  // fraction can remain from rounding.
  const unseen = () => menus.evaluate((menu) => menu.scrollHeight - menu.scrollTop - menu.clientHeight);
  expect(await unseen()).toBeGreaterThan(100);
  await upwards().then(upwards);
  await expect.poll(unseen).toBeLessThan(1);
  // Copy is greyed for this part, and `force` skips Playwright's wait for an enabled element. The
  // tap must leave the menu open for the next step.
  await row('Copy').tap({ force: true });
  await row('Mirror').tap();
  expect(await menus.count()).toBe(2);
  // The entries are awaited from left to right, so Back has closed the sub-menu before the menus
  // are counted and the focus is read.
  expect([await back(page), await menus.count(), await focusedText(page)]).toEqual([true, 1, 'Mirror']);
  await page.clock.runFor(400); // or it would be the second tap of a double tap
  await row('Mirror').tap();
  await row('Vertical').tap();
  expect([await menus.count(), await editOf(page)]).toEqual([0, { my: 1 }]);

  await longPress();
  expect([await back(page), await menus.count(), await stageHasFocus(page)]).toEqual([true, 0, true]);
  await press(page, 'ArrowRight');
  // The nudge of 1 shows that the stage not only has the focus but also gets the keys again.
  expect(await editOf(page)).toEqual({ my: 1, dx: 1 });

  // A tap beside the menu only closes it, here on the window's ✕.
  await page.keyboard.press('ContextMenu');
  // Moves the menu aside, so that it does not cover the button that is tapped next.
  await menus.evaluate((menu) => Object.assign(menu.style, { left: '100px' }));
  await page.locator('.win-head button').tap();
  // The menu is gone but the window still stands: the tap did not reach its ✕.
  expect([await menus.count(), await page.locator('.win').count()]).toEqual([0, 1]);

  // The side panel is hidden here, so Datasheets and Properties open in windows.
  await longPress();
  await row('Datasheets').tap();
  await page.locator('.win h1', { hasText: 'Datasheets' }).waitFor();
  await back(page);
  await longPress();
  await row('Properties').tap();
  expect(await page.locator('.pde-propwin').textContent()).toContain('MCCB');
  expect(errors).toEqual([]);
});

test('in Arabic the arrow keys turn round, and keys do not reach the drawing behind a question or a window', async () => {
  const { page, errors, x, y, menus } = await openInside({ size: 'small', lang: 'ar' });
  await page.touchscreen.tap(x, y);
  // ArrowUp on the first row wraps to the last one.
  await press(page, 'Shift+F10', 'ArrowUp');
  expect(await menus.evaluate((menu) => menu.lastElementChild === document.activeElement)).toBe(true);
  // ArrowDown wraps back to the first row. The menu must swallow the 'r', or a rotation would show
  // up in the edit checked below.
  await press(page, 'ArrowDown', 'r');
  while ((await focusedText(page)) !== 'عكس') await press(page, 'ArrowDown');
  const menusAfter = async (key: string) => press(page, key).then(() => menus.count());
  // From right to left, ArrowLeft opens the sub-menu and ArrowRight closes it. The first
  // ArrowRight has nothing to close, so one menu stays; Escape takes away the sub-menu alone.
  for (const [key, open] of [
    ['ArrowRight', 1],
    ['ArrowLeft', 2],
    ['ArrowRight', 1],
    ['Space', 2],
    ['Escape', 1],
  ] as const)
    expect([key, await menusAfter(key)]).toEqual([key, open]);
  await press(page, 'ArrowLeft', 'Enter');
  expect([await editOf(page), await stageHasFocus(page)]).toEqual([{ mx: 1 }, true]);

  const covers = [
    () => drawing.host.confirm('?', () => undefined),
    () => void drawing.host.docWindow({ title: 'Full' }),
    () => void drawing.host.docWindow({ title: 'Sheet', width: 360 }),
    () => document.querySelector<HTMLElement>('.pdh-more')!.click(),
  ];
  // Each round sends ArrowDown twice under a cover and ArrowRight once after Back. A key that
  // leaked through would add a dy, so round i must end with dx at i + 1 and nothing else.
  for (const [i, cover] of covers.entries()) {
    await page.evaluate(cover);
    await press(page, 'ArrowDown');
    // Tab can lead the focus back under a cover.
    if (i !== 2) await page.locator('.pde-stage').focus();
    else await page.evaluate(() => (document.activeElement as HTMLElement).blur());
    await press(page, 'ArrowDown');
    await back(page);
    await press(page, 'ArrowRight');
    expect(await editOf(page)).toEqual({ mx: 1, dx: i + 1 });
  }

  // Ctrl and the key that is Z on a Latin keyboard.
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: 'ئ', code: 'KeyZ', modifiers: 2 });
  // Four rounds left dx at 4; undoing the last nudge gives 3.
  expect(await editOf(page)).toEqual({ mx: 1, dx: 3 });
  expect(errors).toEqual([]);
});

test('with a mouse: the press selects, greyed rows tell why, and a late answer of Orvel keeps the menu in place', async () => {
  const { page, errors, x, y, menus, row } = await openInside({ size: 'tablet' });
  // Changes the answer and then refreshes, as a late reply would. With no menu open, the refresh
  // does nothing.
  const allowOrvel = (ok: boolean) =>
    page.evaluate((ok) => {
      const editor = drawing.ed as MountedEditor;
      editor.setOpts({ orvel: { can: () => ({ ok, reason: 'Not yet known' }), remove() {}, add() {} } });
      editor.ctxRefresh();
    }, ok);
  const rightClick = (at: number) => page.mouse.click(at, y, { button: 'right' });
  await allowOrvel(false);
  await page.touchscreen.tap(30, y);
  await press(page, 'Control+a');
  // A right click on a part that is already selected keeps the whole selection, hence the heading
  // with the count.
  await rightClick(x);
  expect(await menus.locator('p').textContent()).toMatch(/^\d+ selected$/);
  await rightClick(30);
  expect(await menus.getByRole('menuitem').first().textContent()).toContain('Paste');
  await rightClick(x);
  // Now one part is the subject, so there is no heading, and a menu opened by mouse writes no
  // reasons under its rows.
  expect(await menus.locator('p, small').count()).toBe(0);

  await row('Delete from Orvel').click({ force: true });
  await page.getByText('Not yet known').waitFor();
  const place = await menus.boundingBox();
  await allowOrvel(true);
  expect([await menus.boundingBox(), await row('Delete from Orvel').isEnabled()]).toEqual([place, true]);
  // The refresh builds new buttons, so the focus has to be carried over to the row with the same
  // id.
  expect(await focusedText(page)).toBe('Delete from Orvel…');

  for (const [name, open] of [
    ['Mirror', 2],
    ['Hide item', 1],
  ] as const) {
    await row(name).hover();
    // Exactly the hover delay: Mirror then opens its sub-menu, and resting on a row without one
    // closes it again.
    await page.clock.runFor(180);
    expect(await menus.count()).toBe(open);
  }
  await page.mouse.move(30, y);
  await page.mouse.wheel(0, 100);
  await menus.waitFor({ state: 'detached' });

  // With a side panel, Datasheets and Properties go there, and its fields keep their keys.
  await page.evaluate(() => drawing.win!.el.classList.remove('pdr-phone', 'pdh-phone'));
  await page.evaluate((pid) => drawing.ed!.select([pid]), INCOMER);
  await press(page, 'ContextMenu');
  await row('Datasheets').click();
  // The stopped clock keeps the highlight from running out before it is counted.
  expect(await page.locator('.pdr-side .pde-ds.pde-hl').count()).toBe(1);
  await press(page, 'Enter');
  expect(await page.locator('.pdr-side :focus').count()).toBe(1);
  await page.locator('.pdr-side input').first().focus();
  await press(page, 'r', 'Escape');
  // The 'r' went into the field and turned nothing; Escape then gave the focus back to the stage.
  expect([await editOf(page), await stageHasFocus(page)]).toEqual([null, true]);

  await page.locator('[data-pdtab="sld"]').click();
  await rightClick(x);
  expect(await row('Properties').getAttribute('title')).toBe('Select one part');
  expect(errors).toEqual([]);
});
