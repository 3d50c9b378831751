// The wire on its page, under real touches: picking, ends on other pages, late answers, and a wire change.
import { expect, it } from 'vitest';
import { openGated } from '../../../devapp/testing/gate.ts';
import type { OpenOptions } from '../../../devapp/testing/open.ts';
import { atRest, switchSubmittal, tapInSheet, wordsIn } from '../../../devapp/testing/picture-view.ts';
import { doubleTap, middleOf, swipe } from '../../../devapp/testing/touch.ts';

const WIRE_221 = 'MDB-H1.X2-WB1.N';
/** Its FROM end is drawn on the page before. */
const WIRE_112 = 'MDB-F1.4-H2.X1';

async function open(query: OpenOptions['query'], options: OpenOptions = {}, ...held: string[]) {
  const screen = await openGated(
    'wiring',
    { role: 'technician', size: 'tablet', query, ...options },
    ...held,
  );
  const { page } = screen;
  return {
    ...screen,
    says: (selector: string, words: string) => expect.poll(() => wordsIn(page, selector)).toContain(words),
    tap: (selector: string) => page.locator(selector).first().tap(),
    asked: async (action: string) => (await screen.calls(action)).map(({ ask }) => ask),
  };
}

it('a tap on a wire picks it, one among several asks which, and a drag on the page pill moves nothing', async () => {
  const { page, tap, says, release, errors } = await open({ k: WIRE_221 }, { size: 'phone' }, 'paths');
  const together = { ok: 1, pl: [[1000, 9000, 3000, 9000]] };
  await release('paths', { paths: [WIRE_221, WIRE_112].map((k) => ({ k, ...together })) });
  await atRest(page);
  await tap('[data-a="tools"]');
  await tap('[data-t="fit"]');
  await atRest(page);
  const ownLabel = await middleOf(page, '#svg .n');

  const place = () => page.locator('#stage').evaluate(({ style }) => style.transform);
  const before = await place();
  const [x, y] = await middleOf(page, '#pg');
  await swipe(page, [
    [x, y],
    [x - 150, y - 200],
  ]);
  expect(await place()).toBe(before);

  const line = await middleOf(page, '#dn .current');
  const choices = page.locator('#tpk [data-tk]');
  await page.touchscreen.tap(...line);
  await says('#tpk', '-H2:X1');
  expect(await choices.count()).toBe(2);
  expect(await page.evaluate(() => window.__varoBack!())).toBe(true);
  expect(await choices.count()).toBe(0);
  await atRest(page);
  const unzoomed = await place();
  await doubleTap(page, line);
  await expect.poll(place).not.toBe(unzoomed);
  await atRest(page);
  await tap(`[data-tk="${WIRE_112}"]`);
  await says('#labs', 'WIRE 112');
  await atRest(page);
  await tap('[data-t="fit"]');
  await atRest(page);
  await page.touchscreen.tap(...ownLabel);
  await says('#labs', 'WIRE 221');
  await says('.wire-no b', '221');
  expect(errors).toEqual([]);
});

it('a Done is dashed green until the server has it, and says who made it', async () => {
  const { page, tap, says, hold, release } = await open({ k: WIRE_221 });
  await says('#labs', 'cut');
  const done = await page.locator('#dn path.done').count();
  await tap('[data-a="tools"]');
  await tap('[data-t="dnlab"]');
  await hold('done');
  await tap('[data-done]');
  await says('#dnl .saving', 'Saving…');
  expect(await page.locator('#dn path.saving').count()).toBe(1);
  await release('done');
  await expect.poll(() => page.locator('#dn path.done:not(.saving)').count()).toBe(done + 1);
});

it('never shows the page of an end that the user has left behind', async () => {
  const { page, tap, says, hold, answered, release } = await open({ k: WIRE_112 }, {}, 'end_page');
  await says('#miss', 'looking for its page');
  // The end's page is fetched as soon as it is known; here it is one that nothing has fetched ahead.
  await hold('page', { pp: 5 });
  await release('end_page', { found: true, partial: false, pp: 5, pg: 'MDB/2' });
  await answered('page');
  await tap('[data-alt="f"]');
  await says('#msg', 'Loading the page…');
  await tap('[data-go="1"]');
  await says('#labs', 'WIRE 222');
  await release('page');
  expect(await wordsIn(page, '#labs')).toContain('WIRE 222');
});

it('goes to the page of an end, where nothing can be marked, and Back returns to the wire', async () => {
  const { page, tap, says, errors } = await open({ k: WIRE_112 });
  await says('#xch', 'FROM on page 5');
  await tap('[data-alt="f"]');
  await says('#xch', 'TO · p. 6');
  await says('#labs', 'FROM -F1:4');
  expect(await wordsIn(page, '#labs')).not.toMatch(/TO|cut/);
  await tap('[data-a="tools"]');
  await page.locator('[data-mk="on"]').tap({ force: true });
  await says('#toast', "Go back to the wire's own page to mark it up.");
  expect(await page.evaluate(() => window.__varoBack!())).toBe(true);
  await says('#labs', 'TO -H2:X1');
  expect(errors).toEqual([]);
});

it('says so when it boxes only the device of an end, and frames it again when the phone is turned', async () => {
  const { page, says, release } = await open({ k: WIRE_221 }, {}, 'page', 'paths', 'end_page');
  await release('page', { words: [['-H1', 5000, 5000, 200, 100]] });
  await release('paths', { paths: [] });
  await says('#miss', 'The terminal of the source was not found on this page — only its device is boxed.');
  const middle = async () => (await middleOf(page, '#svg .f'))[0];
  await expect.poll(async () => Math.abs((await middle()) - 1180 / 2)).toBeLessThan(40);
  await page.setViewportSize({ width: 820, height: 1180 });
  await expect.poll(async () => Math.abs((await middle()) - 820 / 2)).toBeLessThan(40);
});

it('a page that fails says so and can be tried again', async () => {
  const { page, tap, says, release } = await open({ k: WIRE_221 }, {}, 'page');
  await release('page', { ok: false });
  await says('#msg', 'The page picture could not be made right now');
  await tap('[data-a="retry"]');
  await says('#labs', 'WIRE 221');
  expect(await page.locator('#msg').isVisible()).toBe(false);
});

it('after a switch of the submittal nothing of the old one is kept, not even an answer that was on its way', async () => {
  const { page, says, release, asked } = await open({ k: WIRE_221 }, { role: 'manager' }, 'paths');
  await says('#labs', 'WIRE 221');
  await switchSubmittal(page);
  await says('#labs', 'cut 4.73 m');
  expect(await asked('page')).toContainEqual({ pp: 9, hi: 0, aid: 4130 });
  await release('paths', { paths: [] });
  await says('#labs', 'cut 4.73 m');
});

it('marks a wire change, which the head tells and the Submittal shows', async () => {
  const { page, tap, says, hold, release, asked, room, errors } = await open(
    { k: WIRE_221 },
    { size: 'small' },
  );
  await says('#labs', 'cut');
  await tap('[data-a="tools"]');
  await tap('[data-mk="on"]');
  await tap('[data-mk="tool:renum"]');
  await atRest(page);
  await page.touchscreen.tap(...(await middleOf(page, '#svg .n')));
  await says('.sheet h2', 'Change the wire');
  expect(await page.locator('#rnok').isDisabled()).toBe(true);
  await tapInSheet(page, '.colour button');
  await page.locator('#rnt').fill('31');
  await hold('gm_put');
  await page.keyboard.press('Enter');
  await says('#hd .change', '221 → 31 · BU → RD');
  expect(await page.evaluate(() => window.onbeforeunload !== null)).toBe(true);
  await release('gm_put');
  await says('.marking-status', 'Tap a wire');
  await expect.poll(() => page.evaluate(() => window.onbeforeunload !== null)).toBe(false);
  expect(await asked('gm_put')).toMatchObject([
    {
      aid: 4117,
      marks: [{ page: 9, kind: 'renumber', text: 'Change wire 221: number 221 → 31, colour BU → RD' }],
    },
  ]);
  expect(errors).toEqual([]);

  const submittal = await openGated('submittal', { room, role: 'technician', query: { page: 9 } });
  await expect.poll(() => wordsIn(submittal.page, '.marks')).toContain('221 → 31');
});
