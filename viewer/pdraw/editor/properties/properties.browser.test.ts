// The tool strip, the draft banner and the Properties under real touches and keys.
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openDrawingPage, untilDrawn } from '../../../../devapp/testing/drawing-page.ts';
import { doubleTap } from '../../../../devapp/testing/touch.ts';
import type { TextShape } from '../../moves/document.ts';
import type { MountedEditor } from '../mount.ts';

const strip = (page: Page, command: string) => page.locator(`[data-ed="${command}"]`);
const field = (page: Page, key: string) => page.locator(`.pde-props [data-f="${key}"]`);
/**
 * Counts the steps that undo could take back. The tests compare it to tell a change that took a
 * step from one that took none.
 */
const steps = (page: Page) => page.evaluate(() => (drawing.ed as MountedEditor).counts().undo);
/**
 * Reads the stored moves, not what is drawn, so it holds only where the open tab's first shape is
 * a text.
 */
const firstText = (page: Page) => page.evaluate(() => drawing.moves.shapes[drawing.tab]![0] as TextShape);
const untilTyping = (page: Page) => page.waitForSelector('[data-f="text"]:focus');

/**
 * The place is given as fractions of the stage's box, so one call fits every screen size: 0.5 and
 * 0.6 on a stage of 400 by 500 tap 200 across and 300 down.
 */
async function tapStage(page: Page, across: number, down: number): Promise<void> {
  const { x, y, width, height } = (await page.locator('.pde-stage').boundingBox())!;
  await page.touchscreen.tap(x + width * across, y + height * down);
}

/** Selects a breaker of the Inside view, and answers its pid. */
const selectFeeder = (page: Page, index = 0) =>
  page.evaluate((index) => {
    const { pid } = drawing.view!.views.inside.items.filter(({ role }) => role === 'feeder')[index];
    drawing.ed!.select([pid]);
    return pid;
  }, index);

test.each([
  ['small', 'en', 300],
  ['smallSide', 'ar', 200],
] as const)('on the screen %s in %s a new text is typed above the keyboard', async (size, lang, keyboard) => {
  const { page, errors } = await openDrawingPage({ size, lang });
  // The tool only arms the strip; the tap on the stage that follows places the text and opens its
  // sheet.
  await strip(page, 'tool:text').tap();
  // Where the sheet comes up: the tap must press nothing in it, and leave it the focus.
  await tapStage(page, 0.5, 0.6);
  await untilTyping(page);
  await page.evaluate((px) => window.__varoKb!(px), keyboard);
  await page.keyboard.type('<r> حجز');
  await page.waitForSelector('.pde-svgw text:has-text("<r> حجز")', { state: 'attached' });
  // The focused field has to lie wholly between the sheet's head and the keyboard's upper edge.
  // The one pixel of slack on either side allows for fractional positions. It is waited for, since
  // the sheet may still be moving.
  await page.waitForFunction((keyboard) => {
    const { top, bottom } = document.activeElement!.getBoundingClientRect();
    const head = document.querySelector('.as-sheet .win-head')!.getBoundingClientRect();
    return head.top >= 0 && top >= head.bottom - 1 && bottom <= innerHeight - keyboard + 1;
  }, keyboard);
  // Placing the text took this step. What was typed is drawn already but takes no step until the
  // typing ends.
  expect(await steps(page)).toBe(1);

  // With the keyboard gone, going back closes the sheet, which ends the typing and makes it the
  // second step.
  await page.evaluate(() => [window.__varoKb!(0), window.__varoBack!()]);
  expect([await page.locator('.as-sheet').count(), await steps(page)]).toEqual([0, 2]);
  // The angle brackets come back as they were typed, so the text was never read as markup.
  expect(await firstText(page)).toMatchObject({ text: '<r> حجز', rot: 0, b: 0 });
  // A single undo takes back the whole typing, not its last letter, and leaves the word that the
  // new text started with in the interface's language.
  await strip(page, 'undo').tap();
  expect((await firstText(page)).text).toBe(lang === 'ar' ? 'نص' : 'Text');
  expect(errors).toEqual([]);
});

test("a text's sheet edits it and goes with the selection; a part's sheet only shows it", async () => {
  const { page, errors, calls, showTab, pointOf } = await openDrawingPage({
    size: 'tablet',
    panel: 'SMDB-1',
  });
  await showTab('inside');
  await page.evaluate(() =>
    drawing.ed!.edit('shape-add', (moves) =>
      moves.shapes.inside!.push({ id: 's1', t: 'text', x: 300, y: 1000, text: 'Spare', ts: 7 }),
    ),
  );
  const { x, y } = await pointOf('s1');
  await doubleTap(page, [x, y]);
  await untilTyping(page);
  await page.keyboard.type('Future');
  await field(page, 'b').tap();
  // Three steps: the shape added above, the typing, which the tap on the tick ended, and the bold
  // itself. "Spare" is gone entirely, so the first key replaced it.
  expect([await firstText(page), await steps(page)]).toMatchObject([{ text: 'Future', b: 1 }, 3]);

  // A repaint by the window keeps what is half typed, and a tap on the stage still gives it to the text.
  await field(page, 'g:rot').fill('4');
  await page.evaluate(() => drawing.ed!.refresh());
  await page.keyboard.type('5');
  await tapStage(page, 0.95, 0.1);
  // The 4 was filled in before the repaint and the 5 typed after it, so 45 shows that both the
  // value and the caret outlived it. The tap that wrote the value also closed the sheet.
  expect([(await firstText(page)).rot, await page.locator('.as-sheet').count()]).toEqual([45, 0]);

  await selectFeeder(page);
  await page.keyboard.press('Enter');
  expect(await page.locator('.as-sheet h1').textContent()).toMatch(/^Properties — .Q\d/);
  // On this screen a part's sheet has neither a field that takes input nor a button that acts.
  expect(await page.locator('.pde-propwin :is(input:enabled, [data-pa])').count()).toBe(0);
  // They would cover half of the variant's popover.
  await page.locator('[data-pd="vmenu"]').tap();
  expect(await page.locator('.as-sheet').count()).toBe(0);

  await page.locator('.win:not(.as-sheet) > .win-head button').tap();
  await expect.poll(async () => (await calls('done')).length).toBe(1);
  expect(errors).toEqual([]);
});

test('the side panel shows the stored value again after one that was refused, and keeps the focus', async () => {
  const { page, errors, showTab } = await openDrawingPage({ size: 'tablet', panel: 'SMDB-1' });
  await page.evaluate(() => drawing.win!.el.classList.remove('pdr-phone'));
  await showTab('inside');
  await selectFeeder(page);
  // Both values end as 1, and the count stays at 1 after the second. The first changes the stored
  // width and takes a step; the second leads to the same width and takes none, yet the field must
  // still go from 0.2 back to 1.
  for (const typed of ['0.4', '0.2']) {
    await field(page, 'w').fill(typed);
    await page.keyboard.press('Tab');
    expect([await field(page, 'w').inputValue(), await steps(page)]).toEqual(['1', 1]);
    // Tab has moved on to the height by then, and the repaint must not take the focus from it.
    expect(await page.locator('[data-f="h"]:focus').count()).toBe(1);
  }

  // What was typed for one part never lands on the next.
  await field(page, 'attr:TAG').fill('half typed');
  await selectFeeder(page, 1);
  // The second feeder shows its own tag, and the count is still 1, so the half typed one was
  // dropped and written to neither part.
  expect([await field(page, 'attr:TAG').inputValue(), await steps(page)]).toEqual([
    expect.stringMatching(/^Q/),
    1,
  ]);

  // The app may be ended in the background: what is half typed is in the draft, and can be typed on.
  await field(page, 'attr:TAG').fill('Q7');
  const drafted = await page.evaluate(() => {
    // An own property hides the document's real `hidden` for the length of the event. It must be
    // configurable, or the delete below could not bring the real one back.
    Object.defineProperty(document, 'hidden', { configurable: true, value: true });
    document.dispatchEvent(new Event('visibilitychange'));
    Reflect.deleteProperty(document, 'hidden');
    return Object.entries(localStorage).find(([key]) => key.includes('_draft_'))?.[1];
  });
  // Going to the background turned the half typed tag into a step of its own, the second.
  expect([drafted, await steps(page)]).toEqual([expect.stringContaining('"TAG":"Q7"'), 2]);
  await page.keyboard.type('A');
  await page.keyboard.press('Tab');
  // The A went in behind Q7, so the field kept its focus and caret through that write.
  expect([await field(page, 'attr:TAG').inputValue(), await steps(page)]).toEqual(['Q7A', 3]);

  await page.locator('[data-pa="hide"]').tap();
  await strip(page, 'menu:hidden').tap();
  await page.locator('.pde-pop [data-ed^="show:"]').tap();
  // Showing the only hidden part again closes the popover and takes the menu's button off the
  // strip.
  expect([await page.locator('.pde-pop').isHidden(), await strip(page, 'menu:hidden').count()]).toEqual([
    true,
    0,
  ]);
  expect(errors).toEqual([]);
});

test('popovers stay inside a small screen; a restored draft brings its engine, and undo takes it away again', async () => {
  const { page, errors } = await openDrawingPage({ size: 'small', lang: 'ar', panel: 'SMDB-1' });
  const pop = page.locator('.pde-pop');
  await strip(page, 'grid').selectOption('25');
  for (const kind of ['style', 'dims']) {
    await strip(page, `menu:${kind}`).tap();
    const { x, width } = (await pop.boundingBox())!;
    expect([x >= 4, x + width <= 356]).toEqual([true, true]);
    // The next one opens at its top all the same.
    expect(await pop.evaluate((el) => el.scrollTop)).toBe(0);
    // Made low and scrolled down on purpose: the check above proves something only on the second
    // round, when the popover opens after having been scrolled.
    await pop.evaluate((el) => {
      el.style.maxHeight = '80px';
      el.scrollTo(0, 50);
    });
  }
  await pop.locator('[data-dm="set:none"]').tap();
  expect(await pop.locator('[type="checkbox"]:checked').count()).toBe(1);
  // A second tap on the button of the open menu closes it.
  await strip(page, 'menu:dims').tap();
  expect(await pop.isHidden()).toBe(true);

  // The engine in use, the engine that the automatic layout was made with, where a missing one
  // counts as current, and whether the dimensions are switched off.
  const look = () =>
    page.evaluate(() => [drawing.engine, drawing.auto.engine ?? 'current', !!drawing.view!.auto_dims.none]);
  expect(await look()).toEqual(['new', 'new', true]);
  // The engine is set in the moves directly, past the editor's own edits, and then saved. The
  // draft now differs from the loaded drawing in both its engine and its dimensions.
  await page.evaluate(() => {
    drawing.moves.engine = 'current';
    (drawing.ed as MountedEditor).writeDraft();
  });
  await page.reload();
  await untilDrawn(page);
  // Before the restore, the reloaded drawing shows nothing of the draft. The grid is 25 already,
  // so it is kept apart from the draft.
  expect([await look(), await strip(page, 'grid').inputValue()]).toEqual([['new', 'new', false], '25']);
  await strip(page, 'draft:restore').tap();
  expect([await look(), await page.locator('.pde-banner').isHidden()]).toEqual([
    ['current', 'current', true],
    true,
  ]);
  // The restore is one step, so a single undo brings back the engine and the dimensions together.
  await strip(page, 'undo').tap();
  expect(await look()).toEqual(['new', 'new', false]);
  expect(errors).toEqual([]);
});
