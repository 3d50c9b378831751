/*
 * Drives the submittal screen in a real browser and judges it by what lands there: canvas density,
 * page boxes, preview images, messages. One helper reads a page's box and canvases at a single
 * moment; the other polls it until the uppermost canvas is sharp, and most tests begin or end with
 * that wait. Tests of failures set a route before the screen loads, so that a worker's script or
 * the document gets a broken answer.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openContext, openScreen } from '../../../devapp/testing/open.ts';

/** What a page of the document shows: its box on the screen and its canvases, the uppermost last. */
const shown = (page: Page, n: number) =>
  page.locator(`.pdf-page[data-n="${n}"]`).evaluate((el) => {
    const { top, left, width, height } = el.getBoundingClientRect();
    const canvases = [...el.querySelectorAll('canvas')].filter((canvas) => canvas.checkVisibility());
    // Canvas px per CSS px of its box: 1 means that no pixel is stretched, and a canvas 187 px
    // wide shown 374 wide gives 0.5.
    const density = canvases.map((canvas) => canvas.width / canvas.getBoundingClientRect().width);
    return { top, left, width, height, density, pixels: canvases.map((c) => c.width * c.height) };
  });

/**
 * Judges the uppermost canvas, which is the tile where one lies over the page. Polled, since
 * drawings arrive later; as long as there is no canvas there is no number to compare, and the poll
 * goes on.
 */
const sharp = (page: Page, n: number) =>
  expect.poll(async () => (await shown(page, n)).density.at(-1)).toBeGreaterThan(0.97);

/** Matches a worker's script, and not the module that only tells its address. */
const script =
  (name: string) =>
  ({ pathname, search }: URL) =>
    pathname.includes(`/${name}.`) && !search.includes('url');

test('previews of a long set come from a worker, and only those around the view are unpacked', async () => {
  const { page, errors } = await openScreen('submittal', { query: { doc: 'long' } });
  const scrollTo = (n: number) =>
    page.locator(`.pdf-page[data-n="${n}"]`).evaluate((el) => el.scrollIntoView());
  await sharp(page, 1);
  await scrollTo(60);
  // The page's own are of another format.
  const preview = page.locator('.pdf-page[data-n="80"] > img[src^="data:image/jpeg"]');
  await preview.waitFor();
  const inked = await preview.evaluate(async (image: HTMLImageElement) => {
    await image.decode();
    const surface = new OffscreenCanvas(374, 264).getContext('2d')!;
    surface.drawImage(image, 0, 0, 374, 264);
    // The share of dark colour values: a blank white picture gives 0, an all-black one 1. Division
    // is by three channels, not four, because the alpha of an opaque picture is 255 and never
    // counts.
    return surface.getImageData(0, 0, 374, 264).data.filter((value) => value < 200).length / (3 * 374 * 264);
  });
  expect(inked).toBeGreaterThan(0.01);
  expect(inked).toBeLessThan(0.3);
  // Page 80 is now far from the view: its picture has to leave the page, and has to come back on
  // return.
  await scrollTo(1);
  await preview.waitFor({ state: 'detached' });
  await scrollTo(60);
  await preview.waitFor();
  expect(errors).toEqual([]);
});

test.each([
  ['can draw no page', 'postMessage({ kind: "failed", n: data.n, reason: "too old" })', 0],
  ['falls silent', '{}', 20_000],
])('when the worker for previews opens the file but %s, the page makes them', async (_, answer, later) => {
  // The message with the file's bytes is answered as usual, so the page takes the worker for a
  // working one. Each later message gets the case's own answer; `{}` is an empty block and sends
  // nothing.
  const body = `onmessage = ({ data }) => { if (data.bytes) postMessage({ kind: "open" }); else ${answer}; }`;
  const { page } = await openScreen('submittal', {
    query: { doc: 'long' },
    async prepare(page) {
      await page.clock.install();
      await page
        .context()
        .route(script('preview-worker'), (route) => route.fulfill({ contentType: 'text/javascript', body }));
    },
  });
  await sharp(page, 1);
  await expect
    .poll(async () => {
      // Repeated at every try, so a timeout passes even if its timer began after the first jump.
      // The case that answers with a failure needs no jump and passes 0.
      await page.clock.fastForward(later);
      return page.locator('.pdf-page[data-n="15"].drawn').count();
    })
    .toBe(1);
});

test('a long set: every page keeps a picture, what is looked at is sharp at every zoom', async () => {
  const { page, errors } = await openScreen('submittal', {
    query: { doc: 'long' },
    // As in a web view where it cannot run: the page makes the previews itself.
    prepare: (page) =>
      page
        .context()
        .route(script('preview-worker'), (route) =>
          route.fulfill({ contentType: 'text/javascript', body: 'throw new Error("too old")' }),
        ),
  });
  await sharp(page, 1);
  await expect.poll(() => page.locator('.pdf-page.drawn').count()).toBeGreaterThan(20);

  // A page jumped to gets its drawing, and those in between hold none.
  await page.locator('.viewer').evaluate((viewer) => viewer.scrollTo(0, viewer.scrollHeight));
  await sharp(page, 300);
  expect(await page.locator('.pdf-page[data-n="200"].drawn').count()).toBe(0);

  // Ctrl and wheel to the greatest zoom: the page's canvas stays within its limit, a tile makes the rest sharp.
  await page.mouse.move(195, 640);
  await page.keyboard.down('Control');
  for (let i = 0; i < 5; i++) await page.mouse.wheel(0, -300);
  await page.keyboard.up('Control');
  // Ten times 374, the width at which a page fills this view.
  await expect.poll(async () => (await shown(page, 300)).width).toBe(3740);
  await sharp(page, 300);
  const { density, pixels } = await shown(page, 300);
  // The first canvas is the page's own, under the tile. In the proportions 374 by 264 the page now
  // covers 3740 by 2640, about 9.9 million px; 4.6 million spread over that give a density of
  // about 0.68.
  expect(density[0]).toBeLessThan(0.7);
  expect(Math.max(...pixels)).toBeLessThan(4_600_000);
  expect(errors).toEqual([]);
});

test('turned or in another width, the same page stays at the top and fills the width', async () => {
  const { page } = await openScreen('submittal', { query: { startPage: 5 } });
  const place = async () => {
    const { top, left, width } = await shown(page, 5);
    // The top of the view lies in the gap above the page, which is part of what is kept in place.
    return [Math.abs(top - 8) < 5, Math.round(left), Math.round(width)];
  };
  await sharp(page, 5);
  // The pages around it have other sizes than the first; once they are read, the fifth has not moved.
  for (const n of [4, 6]) await expect.poll(async () => (await shown(page, n)).height).toBeLessThan(300);
  // A margin of 8 px on either side: 390 - 16 = 374 here, and 844 - 16 = 828 in the wide view
  // below.
  expect(await place()).toEqual([true, 8, 374]);
  await page.keyboard.press('r');
  await expect.poll(place).toEqual([true, 8, 374]);
  // Left edge and width are the same before and after the turn, so only the height shows that the
  // page now stands upright.
  expect((await shown(page, 5)).height).toBeGreaterThan(500);
  await page.setViewportSize({ width: 844, height: 390 });
  await expect.poll(place).toEqual([true, 8, 828]);
});

test('links go to pages and addresses, and tell when their target is gone', async () => {
  const context = await openContext();
  // Runs before the page's own scripts, so the value is stored by the time they can read it.
  await context.addInitScript(() => localStorage.setItem('varo_sbv_links', '1'));
  const page = await context.newPage();
  await page.goto('/viewer/submittal/index.html?room=links&guides=off&startPage=3');
  const links = page.locator('.pdf-page[data-n="3"] .links i');
  const tap = async (i: number) => {
    const { x, y, width, height } = (await links.nth(i).boundingBox())!;
    await page.touchscreen.tap(x + width / 2, y + height / 2);
  };
  await links.nth(3).waitFor();
  await tap(3);
  await page.getByText('The link target was not found.').waitFor();
  await tap(2);
  await expect
    .poll(async () => (await (await page.request.get('/app/calls?room=links')).json()).at(-1))
    .toMatchObject({ action: 'openUrl', ask: { url: 'https://example.com/orvel/manual?panel=MDB&lang=en' } });
  // Comes last because it scrolls page 3, and the links tapped before, out of the view.
  await tap(1);
  await expect.poll(async () => (await shown(page, 3)).top).toBeLessThan(-500);
});

test('a document that does not come can be asked for again', async () => {
  const context = await openContext();
  const page = await context.newPage();
  // Only the first request fails; the route then retires and the second try gets the real
  // document.
  await context.route('**/doc/**', (route) => route.fulfill({ status: 503 }), { times: 1 });
  await page.goto('/viewer/submittal/index.html?room=again&guides=off');
  await page.getByText('This document is unavailable.').waitFor();
  await page.getByText('Try again').tap();
  await sharp(page, 1);
});

test.each([
  ['is missing', { status: 404 }],
  ['breaks', { contentType: 'text/javascript', body: 'throw new Error("too old")' }],
])('when the worker that parses %s, the screen says so and can try again', async (_, answer) => {
  const context = await openContext();
  const page = await context.newPage();
  // Kept in a constant because `unroute` finds the route by the same function; another call of
  // `script` would make a different one.
  const worker = script('pdf-worker');
  await context.route(worker, (route) => route.fulfill(answer));
  await page.goto('/viewer/submittal/index.html?room=no-worker&guides=off');
  await page.getByText('This document is unavailable.').waitFor();
  await context.unroute(worker);
  await page.getByText('Try again').tap();
  await sharp(page, 1);
});
