/*
 * Drives the submittal screen in a browser and checks the wires drawn over its pages, the strip
 * with the counts and the card of a tapped wire. The same button turns the layer on in each test,
 * so handlers that replace server answers are registered before it is tapped. The first test works
 * with the development app's own wires. The others fake a failure, a late answer or an empty
 * document, to show that counts and lines arrive separately and that neither needs the other to
 * come first.
 */
import { randomUUID } from 'node:crypto';
import type { Route } from 'playwright-core';
import { expect, test } from 'vitest';
import { openContext, openScreen } from '../../../devapp/testing/open.ts';
import { tapInRhythm } from '../../../devapp/testing/touch.ts';

/** Upright lines have no width, so they never count as visible. */
const drawn = { state: 'attached' } as const;

test('done wires are green, a tap tells who wired them, and what a colleague wires comes along', async () => {
  const { page, errors } = await openScreen('submittal', { query: { startPage: 9 } });
  const sheet = page.locator('.pdf-page[data-n="9"]');
  const green = sheet.locator('.wires :is(path, rect).done');
  await sheet.waitFor();
  await page.tap('[data-do="wired"]');
  await green.first().waitFor(drawn);
  const strip = page.locator('.wired-bar');
  await strip.getByText(/Wired 1\d \/ 22 on this page/).waitFor();
  const before = await green.count();

  // The line of a wire from one end to the other.
  const at = await green.nth(3).evaluate((path: SVGPathElement) => {
    // Path coordinates are in 1/10000 of the page, so they are scaled to the overlay's box: x =
    // 5000 on an overlay 800 px wide is 400 px from its left edge.
    const { x, y } = path.getPointAtLength(path.getTotalLength() * 0.6);
    const { left, top, width, height } = path.ownerSVGElement!.getBoundingClientRect();
    return [left + (x / 10_000) * width, top + (y / 10_000) * height] as const;
  });
  await page.touchscreen.tap(...at);
  const card = page.getByRole('dialog', { name: 'Wire 204' });
  await card.getByText('-T2:S2 → -X1:4').waitFor();
  await card.getByText('Omar Nasser').waitFor();
  const { y, height } = (await card.boundingBox())!;
  // The card has to lie wholly above or wholly below the tap, so that it does not cover the wire
  // it tells about.
  expect(y > at[1] || y + height < at[1]).toBe(true);
  // True means that the step back was used up here: it closes the card and the screen stays.
  expect(await page.evaluate(() => window.__varoBack?.())).toBe(true);
  expect(await card.isVisible()).toBe(false);

  const width = async () => (await sheet.boundingBox())!.width;
  const narrow = await width();
  // Not so soon after the first tap that the two would count as one double tap.
  await tapInRhythm(page, [...at, 500], [...at, 640]);
  // Polled, because the zoom need not be finished when the taps return.
  await expect.poll(width).toBeGreaterThan(1.5 * narrow);
  expect(await card.isVisible()).toBe(true);

  // The page is shown again: it asks at once.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  // `before` was counted ahead of this poll, so a higher count can only come from wires done
  // since.
  await expect.poll(() => green.count()).toBeGreaterThan(before);

  await strip.getByLabel('Open wires').tap();
  await sheet.locator('.wires .open').first().waitFor(drawn);
  // Nothing is tapped after the reload, so open wires drawn again show that both the layer and the
  // Open wires choice were kept.
  await page.reload();
  await sheet.locator('.wires .open').first().waitFor(drawn);
  await page.tap('[data-do="wired"]');
  expect(await sheet.locator('.wires *').count()).toBe(0);
  expect(errors).toEqual([]);
});

test('without the lines of a page its counts still stand', async () => {
  const { page } = await openScreen('submittal', { query: { startPage: 9 } });
  await page.route('**/app/call?*action=wpaths*', (route) =>
    route.fulfill({ body: `${JSON.stringify({ reply: { ok: false, error: 'No lines' } })}\n` }),
  );
  await page.locator('.pdf-page').first().waitFor();
  await page.tap('[data-do="wired"]');
  await page.getByText('The lines of this page could not be read right now').waitFor();
  await page.getByText(/Wired 1\d \/ 22 on this page/).waitFor();
});

/**
 * An answer is one JSON line with a line feed at its end, the form in which the app's calls are
 * read.
 */
const reply = (route: Route, answer: object) =>
  route.fulfill({ body: `${JSON.stringify({ reply: { ok: true, ...answer } })}\n` });

test('a wire that is done while its page is on the way turns green all the same', async () => {
  const { page } = await openScreen('submittal');
  const totals = (done: number) => ({
    same: 1,
    rev: 1 + done,
    total: 1,
    done,
    pages: [{ pp: 1, total: 1, done }],
  });
  // Requests for lines are only collected here; the page stays on its way until the test answers
  // the first one itself.
  const lines: Route[] = [];
  await page.route('**/app/call?*action=wpaths*', (route) => void lines.push(route));
  await page.route('**/app/call?*action=page_stats*', (route) => {
    // One action serves three questions: with `pp` the rows of a page, without `since_rev` the
    // first summary, otherwise a poll for changes.
    const { pp, since_rev } = JSON.parse(route.request().postData()!.split('\n')[0]).head;
    if (pp) return reply(route, { rows: [{ k: 'a', d: 0 }] });
    if (!since_rev) return reply(route, totals(0));
    // The change is told only between the request for the lines and revision 2. The rows above
    // keep saying d: 0, so green can come from that poll alone.
    if (!lines.length || since_rev === 2) return reply(route, { unchanged: true });
    return reply(route, { ...totals(1), changed: [{ pp: 1, k: 'a', d: 1 }] });
  });
  await page.locator('.pdf-page').first().waitFor();
  await page.tap('[data-do="wired"]');
  await expect.poll(() => lines.length).toBe(1);
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await page.getByText('Wired 1 / 1 on this page').waitFor();
  await reply(lines[0], { paths: [{ k: 'a', ok: 1, pl: [[1000, 1000, 5000, 5000]] }] });
  await page.locator('.wires .done').waitFor({ state: 'attached' });
});

test('the strip tells the counts also while there is no document', async () => {
  const page = await (await openContext()).newPage();
  // Set before the page is opened, since the document is asked for while it loads; an empty body
  // cannot be read as a PDF.
  await page.route('**/doc/**', (route) => route.fulfill({ body: '' }));
  await page.goto(`/viewer/submittal/index.html?room=${randomUUID()}&guides=off`);
  await page.getByText('This document is unavailable.').waitFor();
  await page.tap('[data-do="wired"]');
  await page.getByText('wires done in this submittal').waitFor();
});
