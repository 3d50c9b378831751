/*
 * Drives route mode in a browser: stepping between wires, a duct's list, a change of panel, late
 * routes, lost graphics and the reasons for drawing nothing. A screen opened for one panel and one
 * wire is worked through its buttons. What the canvas shows is judged by counting pixels in a
 * screenshot, what the app was told by the recorded calls. The test of late routes opens its page
 * itself, because it must hold the answer back until another panel stands.
 */
import { randomUUID } from 'node:crypto';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { type OpenOptions, openContext, openScreen } from '../../../devapp/testing/open.ts';

/**
 * The query is rebuilt after the spread, so a caller's own query adds to show and route instead of
 * replacing them.
 */
const openRoute = (show: number, route: string, more: OpenOptions = {}) =>
  openScreen('layout3d', { ...more, query: { show, route, ...more.query } });

/** How many pixels of the stage above the card have the colour of the route. */
async function orange(page: Page): Promise<number> {
  const [stage, card] = await Promise.all(
    ['#stage', '.wr3-card'].map(async (place) => (await page.locator(place).boundingBox())!),
  );
  // The picture ends one pixel above the card, so nothing orange on the card itself is counted: a
  // stage at 50 and a card at 600 give a height of 549.
  const picture = await page.screenshot({ clip: { ...stage, height: card.y - stage.y - 1 } });
  // The page decodes the PNG with its own canvas; the bytes cross over as base64 text.
  return page.evaluate(async (data) => {
    const image = new Image();
    image.src = `data:image/png;base64,${data}`;
    await image.decode();
    const { width, height } = image;
    const surface = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!;
    surface.drawImage(image, 0, 0);
    const { data: rgba } = surface.getImageData(0, 0, width, height);
    // Four bytes make a pixel, hence the step. Edge pixels blended with the background can miss
    // the range, so callers compare with loose limits, not exact counts.
    let count = 0;
    for (let i = 0; i < rgba.length; i += 4)
      if (rgba[i] > 225 && rgba[i + 1] > 80 && rgba[i + 1] < 150 && rgba[i + 2] < 40) count++;
    return count;
  }, picture.toString('base64'));
}

it('shows one wire after the other, and the wires of a duct', async () => {
  const { page, calls, errors } = await openRoute(52080, 'MDB-WB1.L1-F1.1');
  const key = (name: string) => page.getByRole('button', { name, exact: true });
  const title = page.locator('.wr3-title');
  await page.locator('.wr3-legend').waitFor();
  // The card is painted before the view renders, so the legend alone doesn't prove that the route
  // is visible yet.
  await expect.poll(() => orange(page)).toBeGreaterThan(300);
  // Both ends stand free: above the card, beside the tools.
  const box = async (place: string) => (await page.locator(place).boundingBox())!;
  const [card, tools] = [await box('.wr3-card'), await box('#tools')];
  for (const end of ['.wr3-end.from', '.wr3-end.to'])
    await expect
      .poll(async () => {
        const { x, y, width, height } = await box(end);
        return x > 0 && x + width < tools.x && y + height < card.y;
      })
      .toBe(true);

  // Stepping wraps around the rows, so this works from the first row too: with 5 rows, back from 0
  // gives (0 - 1 + 5) % 5 = 4, and forward again gives 0.
  const first = await title.textContent();
  await key('The previous wire').tap();
  await expect.poll(() => title.textContent()).not.toBe(first);
  await key('The next wire').tap();
  await expect.poll(() => title.textContent()).toBe(first);

  await page.locator('[data-wr-duct]').first().tap();
  await page.getByRole('heading', { name: /^Wires in U/ }).waitFor();
  // True means that Back was used up, here by the open list; the next tap has to open it anew.
  expect(await page.evaluate(() => window.__varoBack?.())).toBe(true);
  await page.locator('[data-wr-duct]').first().tap();
  // Lower case, and the end before the start. The query must leave a single wire, since a tap on
  // several matching buttons throws.
  await page.getByRole('searchbox').fill('k9:l2 f1');
  await page.locator('.wr3-list li').getByRole('button', { name: 'Show' }).tap();
  await expect.poll(() => page.locator('.wr3-ends').textContent()).toMatch(/-F1:4\s+TO\s*-K9:L2/);

  // One call for each row shown: at the start, after previous, after next and after the pick from
  // the list. The second key depends on the order of the rows, so it isn't compared.
  const shown = (await calls('route_k')).map(({ ask }) => (ask as { k: string }).k);
  expect(shown).toHaveLength(4);
  expect([shown[0], shown[2], shown[3]]).toEqual(['MDB-WB1.L1-F1.1', 'MDB-WB1.L1-F1.1', 'MDB-F1.4-K9.L2']);
  expect(errors).toEqual([]);
});

it('leaves with its panel, and comes back with it', async () => {
  const { page, calls } = await openRoute(52081, 'MCC-1-Q11.2-K11.1');
  const card = page.locator('.wr3-card');
  await page.locator('.wr3-legend').waitFor();
  await page.getByRole('button', { name: 'MDB', exact: true }).tap();
  await page.getByText('Another panel was chosen, so the route was taken off the 3D.').waitFor();
  await card.waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'MCC-1' }).tap();
  await page.locator('.wr3-legend').waitFor();
  expect(await card.count()).toBe(1);
  // The first session keeps the answer in the configuration, and the second starts from there
  // without asking again. Each session still reports its row once, which makes two route_k calls.
  expect(await calls('l3d_routes')).toHaveLength(1);
  expect(await calls('route_k')).toHaveLength(2);
});

/** Opens a panel by its chip and waits until its model stands. */
async function choose(page: Page, panel: string): Promise<void> {
  // A dispatched event needs no free spot to hit, so a message lying over the chip doesn't stop
  // it.
  await page.getByRole('button', { name: panel }).dispatchEvent('click');
  await page.locator('#sub', { hasText: panel }).waitFor();
  // This wait passes at once while the message is still hidden, so the panel's name is awaited
  // first.
  await page.locator('#msg').waitFor({ state: 'hidden' });
}

it('does not put routes that come late on the panel chosen meanwhile', async () => {
  const page = await (await openContext()).newPage();
  let release = () => {};
  // The promise runs its function at once, so release is the real one before any request can
  // arrive.
  const released = new Promise<void>((done) => (release = done));
  let asked = 0;
  await page.route(/action=l3d_routes/, (route) => {
    asked++;
    return released.then(() => route.continue());
  });
  const query = `room=${randomUUID()}&guides=off&show=52081&route=MCC-1-Q11.2-K11.1`;
  await page.goto(`/viewer/layout3d/index.html?${query}`);
  const card = page.locator('.wr3-card');
  await card.waitFor();
  // Its twin, which the routes fit as well.
  await choose(page, 'MCC-2');
  // Until the answer comes, the session doesn't listen to the view yet. The comparison of panels
  // on arrival has to catch this; the fit couldn't, as the twin passes it.
  release();
  await card.waitFor({ state: 'detached' });
  await choose(page, 'MCC-1');
  await page.locator('.wr3-legend').waitFor();
  expect(asked).toBe(1);
});

it('comes back after lost graphics, but only on its own panel', async () => {
  const { page } = await openRoute(52081, 'MCC-1-Q11.2-K11.1');
  const lose = async () => {
    await page.locator('.wr3-legend').waitFor();
    // A handle stays with this very card, where a locator would also find the card of the next
    // session.
    const card = (await page.locator('.wr3-card').elementHandle())!;
    await page.evaluate(() =>
      document
        .querySelector('canvas')!
        .getContext('webgl2')!
        .getExtension('WEBGL_lose_context')!
        .loseContext(),
    );
    await page.locator('#msg.lost').waitFor();
    return () => expect.poll(() => card.evaluate((old) => old.isConnected)).toBe(false);
  };
  let gone = await lose();
  await page.locator('#msg.lost button').dispatchEvent('click');
  await gone();
  // Waits for the legend again, so it also proves that the route came back on its own panel.
  gone = await lose();
  await choose(page, 'MCC-2');
  await gone();
  expect(await page.locator('.wr3-card, .wr3-end').count()).toBe(0);
  expect(await page.locator('#views').isVisible()).toBe(true);
});

it('tells of skipped routes that come without a reason', async () => {
  const body = `${JSON.stringify({ reply: { ok: true, state: 'skipped', reason: null } })}\n`;
  const { page } = await openRoute(52081, 'MCC-1-Q11.2-K11.1', {
    prepare: (page) => page.route(/action=l3d_routes/, (route) => route.fulfill({ body })),
  });
  // The empty reason leaves "type: " at the end, and that colon and space become a full stop.
  expect(await page.locator('.wr3-card').getByRole('alert').textContent()).toBe(
    'No route for this panel type.',
  );
});

it.each<[string, number, Record<string, string>]>([
  ['the 3D model and the route data are 5.0 mm apart', 52082, {}],
  ['No route for this panel type: Meter panels are wired by hand.', 52081, { routes: 'skipped' }],
  ['There are no routes for this panel.', 52081, { routes: 'none' }],
])('draws nothing and tells why: %s', async (why, show, query) => {
  // The panel's number follows from the export: 52082 - 52080 gives MCC-2.
  const { page } = await openRoute(show, `MCC-${show - 52080}-Q11.2-K11.1`, { query });
  await page.getByRole('alert').getByText(why).waitFor();
  expect(await orange(page)).toBeLessThan(20);
  const zoom = page.getByRole('button', { name: 'Zoom to the whole route of this wire' });
  // The button is marked, not truly disabled, so it still takes clicks and can answer them with
  // its title as a toast.
  expect(await zoom.getAttribute('aria-disabled')).toBe('true');
});
