// The item on its wiring page, under real touches: pages, late answers, the sharper copy and team marks.
import { expect, it } from 'vitest';
import { openGated } from '../../../devapp/testing/gate.ts';
import type { OpenOptions } from '../../../devapp/testing/open.ts';
import { atRest, switchSubmittal, tapInSheet, wordsIn } from '../../../devapp/testing/picture-view.ts';
import { doubleTap, middleOf, swipe } from '../../../devapp/testing/touch.ts';

/**
 * Opens the screen at one item. `options` is spread last, so a `query` in it replaces the whole
 * default query, item included. The calls named in `held` have their answers kept back from the
 * start.
 */
async function open(item: string, options: OpenOptions = {}, ...held: string[]) {
  const query = { plates: 'off', loc: 'MDB', k: `MDB/${item}` };
  const screen = await openGated(
    'install',
    { role: 'technician', size: 'tablet', query, ...options },
    ...held,
  );
  const { page } = screen;
  return {
    ...screen,
    // Polls, because the words may come only after an answer; it passes as soon as they are
    // contained, so it can't show that nothing else is there.
    says: (selector: string, words: string) => expect.poll(() => wordsIn(page, selector)).toContain(words),
    tap: (selector: string) => page.locator(selector).tap(),
    asked: async (action: string) => (await screen.calls(action)).map(({ ask }) => ask),
  };
}

it('circles the item, turns it green when it is installed, and shows the card of a mechanical one', async () => {
  const { page, tap, says, hold, release, asked, errors } = await open('F2');
  await says('#labs', '-F2');
  await atRest(page);
  const circled = await page.locator('#svg rect.n').getAttribute('y');
  // Held before the tap, so that the mark for the unsaved installation can be seen before the
  // answer clears it.
  await hold('done');
  await tap('[data-done="one"]');
  await says('#labs', '-F3');
  // The screen has moved on to F3 by now, so the waiting mark must lie where F2 was circled. A
  // precision of -1 lets the two differ by less than 5.
  expect(Number(await page.locator('#dgreen .waits').first().getAttribute('y'))).toBeCloseTo(
    Number(circled),
    -1,
  );
  await release('done');
  await expect.poll(() => page.locator('#dgreen .waits').count()).toBe(0);

  await tap('[data-pp="14"]');
  await expect.poll(() => asked('page')).toContainEqual({ pp: 14, k: 'MDB/F3', hi: 0, aid: 4117 });
  await tap('[data-a="skip"]');
  await says('#mech', 'No wiring diagram — mechanical item');
  expect(await page.locator('#view').isVisible()).toBe(false);
  expect(errors).toEqual([]);
});

// The answer for F1 is let go only after the screen has moved on to K9. The labels are then
// compared as a whole, since a check that they contain "-K9" would also pass with both tags there.
it('never circles the item before, and offers Try again only where it can help', async () => {
  const { page, tap, says, hold, answered, release } = await open('F1', {}, 'page');
  await answered('page');
  await tap('[data-go="1"]');
  await says('#labs', '-K9');
  await release('page');
  expect(await wordsIn(page, '#labs')).toBe('-K9');

  // Holds just the call for page 14 of K9, so that its answer can be replaced by `no_page` on
  // release. Asking again would not help there, so the message points to the full PDF, with no
  // retry button and no circle left.
  await hold('page', { pp: 14, k: 'MDB/K9' });
  await tap('[data-pp="14"]');
  await release('page', { ok: false, code: 'no_page' });
  await says('#msg', 'open the full PDF instead');
  expect(await page.locator('[data-a="retry"], #svg rect').count()).toBe(0);
});

it('asks for the sharper copy when a double tap has zoomed in, and swaps it in without moving', async () => {
  const { page, tap, says } = await open('F2');
  await says('#labs', '-F2');
  await atRest(page);
  await tap('[data-dt="fit"]');
  await atRest(page);
  // The width of the fitted page is the measure for the zoom: the double tap must make it 3.2
  // times as wide, to within 0.05.
  const whole = (await page.locator('#img').boundingBox())!;
  await doubleTap(page, await middleOf(page, '#view'));
  await atRest(page);
  expect((await page.locator('#img').boundingBox())!.width / whole.width).toBeCloseTo(3.2, 1);
  await tap('[data-dt="in"]');
  await atRest(page);
  const zoomed = await page.locator('#img').boundingBox();
  // Image pixels for each CSS pixel of layout width: an image 1600 pixels wide that is laid out at
  // 800 gives 2. Reaching 2 shows that the sharper copy is in, and the box must then equal the one
  // taken before the wait.
  const sharpness = () =>
    page.locator('#img').evaluate((img: HTMLImageElement) => img.naturalWidth / img.clientWidth);
  await expect.poll(sharpness).toBeCloseTo(2, 1);
  expect(await page.locator('#img').boundingBox()).toEqual(zoomed);
});

it('a mark that waits keeps its submittal through a switch, and no read lands under a stroke', async () => {
  const { page, tap, says, hold, release, asked, errors } = await open('F2', { role: 'manager' });
  await says('#labs', '-F2');
  await atRest(page);
  await tap('[data-mk="on"]');
  const [x, y] = await middleOf(page, '#view');

  // The touches are sent one by one because the finger has to stay down while the test waits.
  const devtools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints });
  await touch('touchStart', { x: x - 100, y: y - 100 });
  await touch('touchMove', { x, y: y - 60 });
  // Gives a read that was already on its way time to be counted, so that the count taken next
  // stays fixed for the rest of the stroke.
  await page.waitForTimeout(500);
  const reads = (await asked('gm_get')).length;
  await page.waitForTimeout(5200);
  expect(await asked('gm_get')).toHaveLength(reads);
  // Lifting the finger sends the stroke, so the hold has to be in place first. The pin is then
  // added while that save is still unanswered.
  await hold('gm_put');
  await touch('touchEnd');
  await expect.poll(() => asked('gm_put')).toHaveLength(1);

  await tap('[data-mk="tool:pin"]');
  await swipe(page, [[x - 50, y]]);
  await page.locator('.sheet textarea').fill('Wrong rating');
  await tapInSheet(page, '[data-pk="yes"]');
  await switchSubmittal(page);
  // The other submittal is read from the beginning, under its own `aid`. The lines of the first
  // must not show on it, and the page still asks before it is left, as marks are unsaved.
  await expect.poll(() => asked('gm_get')).toContainEqual({ since: 0, aid: 4130 });
  expect(await page.locator('#mkl .mk-line').count()).toBe(0);
  expect(await page.evaluate(() => window.onbeforeunload !== null)).toBe(true);
  await release('gm_put');
  // Both marks must go out under 4117, the submittal they were drawn on, though 4130 is open by
  // now. The array has to match in length too, so a mark sent twice would fail.
  await expect
    .poll(() => asked('gm_put'))
    .toMatchObject([
      { aid: 4117, marks: [{ page: 8, tool: 'ink' }] },
      { aid: 4117, marks: [{ page: 8, tool: 'pin', text: 'Wrong rating' }] },
    ]);
  await expect.poll(() => page.evaluate(() => window.onbeforeunload !== null)).toBe(false);
  expect(errors).toEqual([]);
});

// With its page unanswered, F3 has no place on the drawing yet. The note must carry F3's key, with
// -1 for both `px` and `py` instead of the position of F2.
it("a note written before the item's page has come is not placed at the item before", async () => {
  const { page, tap, says, suffer, asked } = await open('F2');
  await says('#labs', '-F2');
  await suffer('silent');
  await tap('[data-go="1"]');
  await says('#msg', 'Loading the page…');
  await tap('[data-a="note"]');
  await page.locator('textarea').fill('The cover is cracked');
  // A sheet takes no taps just after it has opened.
  await page.waitForTimeout(500);
  await tap('[data-nadd]');
  await expect.poll(() => asked('note')).toMatchObject([{ k: 'MDB/F3', pp: 8, px: -1, py: -1 }]);
});

it('goes on saying that a mark is not saved after the marking bar has gone, until it is', async () => {
  const { page, tap, says, suffer } = await open('F2');
  await says('#labs', '-F2');
  await suffer('offline');
  await tap('[data-mk="on"]');
  const [x, y] = await middleOf(page, '#view');
  await swipe(page, [
    [x - 100, y - 100],
    [x, y - 60],
  ]);
  // Leaves marking with the stroke unsaved. The toast passes, so `#mkr` has to carry the warning
  // as well.
  await tap('[data-mk="done"]');
  await says('.toast', 'Not saved:');
  await says('#mkr', 'Not saved:');
  await suffer('');
  // Runs what the page does on leaving without really leaving it, so that `#mkr` can still be read
  // afterwards.
  await page.evaluate(() => dispatchEvent(new Event('pagehide')));
  await says('#mkr', 'Last refreshed');
});

it('Remove means the line that is touched, not the box around it', async () => {
  const { page, tap, says } = await open('F2', { role: 'manager', size: 'small' });
  await page.getByText('Drawing', { exact: true }).tap();
  await says('#labs', '-F2');
  await atRest(page);
  await tap('[data-mk="on"]');
  const [x, y] = await middleOf(page, '#view');
  // Places are offsets from the middle of the view, in CSS pixels.
  const draw = (...places: [x: number, y: number][]) =>
    swipe(
      page,
      places.map(([dx, dy]) => [x + dx, y + dy]),
    );
  await draw([-60, 0], [60, 0]);
  await tap('[data-mk="tool:box"]');
  await draw([-80, -50], [80, 50]);
  await tap('[data-mk="tool:erase"]');
  // The touch is 1 pixel off the line, but 49 from the nearest edge of the box that was drawn
  // later around it. Taking the box's inside as a hit could offer mark 2 instead.
  await draw([-30, 1]);
  await says('.sheet h2', 'Remove mark 1?');
});
