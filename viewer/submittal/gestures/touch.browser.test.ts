/*
 * Drives the viewer in a browser with touches sent over the DevTools protocol and with
 * Playwright's mouse, then measures where the paper went. The pinch and double tap tests compare
 * the place under the fingers before and after, as fractions of page 2, so that the numbers hold
 * at every zoom. The others watch the scroll position and the laid out width.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openScreen } from '../../../devapp/testing/open.ts';
import { marking } from '../../../devapp/testing/submittal-marking.ts';

type Place = readonly [x: number, y: number];

/**
 * A finger's id is its position in the list, so a gesture must name its fingers in the same order
 * in each call. A `touchEnd` without places lifts them all.
 */
async function fingers(page: Page) {
  const devtools = await page.context().newCDPSession(page);
  return (type: 'touchStart' | 'touchMove' | 'touchEnd', ...places: Place[]) =>
    devtools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: places.map(([x, y], id) => ({ x, y, id })),
    });
}

/** Where a point of the screen lies on page 2, as fractions of it, and how wide that page is. */
const under = (page: Page, [x, y]: Place) =>
  page.locator('.pdf-page[data-n="2"]').evaluate(
    (el, [x, y]) => {
      // This box includes the transform of a running pinch, so it can be measured before the
      // fingers lift.
      const { left, top, width, height } = el.getBoundingClientRect();
      return { x: (x - left) / width, y: (y - top) / height, width };
    },
    [x, y],
  );

async function open() {
  const { page, errors } = await openScreen('submittal', { query: { startPage: 2 } });
  await page.locator('.pdf-page[data-n="2"].drawn').waitFor();
  return { page, errors, touch: await fingers(page) };
}

test('two fingers hold on to the paper, up to ten times its size', async () => {
  const { page, errors, touch } = await open();
  const before = await under(page, [200, 300]);
  await touch('touchStart', [180, 300], [220, 300]);
  // The last step has the fingers at 130 and 270, 340 px down: 140 px apart instead of 40, which
  // is 3.5 times, with the middle moved from 300 to 340.
  for (let i = 1; i <= 5; i++)
    await touch('touchMove', [180 - 10 * i, 300 + 8 * i], [220 + 10 * i, 300 + 8 * i]);
  const pinched = await under(page, [200, 340]);
  expect(pinched.width / before.width).toBeCloseTo(3.5, 1);
  expect(pinched.x).toBeCloseTo(before.x, 2);
  expect(pinched.y).toBeCloseTo(before.y, 2);
  await touch('touchEnd');
  const after = await under(page, [200, 340]);
  // A precision of −1 allows a difference of less than 5 px, since lifting the fingers replaces
  // the transform with a new layout.
  expect(after.width).toBeCloseTo(pinched.width, -1);
  expect(after.x).toBeCloseTo(before.x, 2);
  expect(after.y).toBeCloseTo(before.y, 2);

  // Fingers that come down while the paper still moves would scroll.
  await page.waitForTimeout(100);
  await touch('touchStart', [190, 300], [210, 300]);
  // From 20 to 360 px apart is 18 times, on top of the 3.5 reached before; the limit of 10 leaves
  // 10 · 374 = 3740.
  await touch('touchMove', [20, 300], [380, 300]);
  await touch('touchEnd');
  expect((await under(page, [0, 0])).width).toBe(3740);
  expect(errors).toEqual([]);
});

test('a double tap looks closer and back; a finger that scrolls or comes alone does not', async () => {
  const { page } = await open();
  const width = async () => (await under(page, [0, 0])).width;
  const at: Place = [100, 300];
  const devtools = await page.context().newCDPSession(page);
  // The taps carry their own times, 150 ms apart, however long this machine takes from one to the next.
  const taps = async (...places: Place[]) => {
    await page.waitForTimeout(600);
    // The first tap is dated 200 ms back, so the second, 150 ms later, is not in the future. With
    // the pause above, it comes at least 450 ms after the last tap of the previous call, too late
    // to pair with it within 330 ms.
    const first = Date.now() / 1000 - 0.2;
    for (const [i, [x, y]] of places.entries()) {
      const timestamp = first + 0.15 * i;
      await devtools.send('Input.dispatchTouchEvent', {
        type: 'touchStart',
        touchPoints: [{ x, y }],
        timestamp,
      });
      await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp });
    }
  };
  // These two lie 50 px apart, more than the 34 that a double tap allows.
  await taps(at, [150, 300]);
  expect(await width()).toBe(374);
  const before = await under(page, at);
  await taps(at, at);
  expect(await width()).toBe(748);
  const after = await under(page, at);
  expect(after.x).toBeCloseTo(before.x, 1);
  expect(after.y).toBeCloseTo(before.y, 1);
  await taps(at, at);
  expect(await width()).toBe(374);
});

test('a mouse throws the paper, which glides on and stops under the next press', async () => {
  const { page } = await open();
  const top = () => page.locator('.viewer').evaluate((viewer) => viewer.scrollTop);
  // On a busy machine the button may come up too late after the last move: then nothing was thrown.
  const glided = async () => {
    await page.mouse.move(200, 600);
    await page.mouse.down();
    // Read after the press, which has stopped any glide left from an earlier try.
    const start = await top();
    await page.mouse.move(200, 400, { steps: 4 });
    await page.mouse.up();
    await page.waitForTimeout(100);
    return (await top()) - start;
  };
  // The drag itself scrolls 200 px, so more than 205 needs some gliding after the release.
  await expect.poll(glided).toBeGreaterThan(205);
  await page.mouse.down();
  const held = await top();
  await page.waitForTimeout(200);
  expect(await top()).toBe(held);
});

test('a pinch goes on and ends when the mark under its fingers is painted anew', async () => {
  const page = await marking('box');
  const touch = await fingers(page);
  await touch('touchStart', [60, 150]);
  await touch('touchMove', [330, 300]);
  await touch('touchEnd');
  await page.locator('.sheet textarea').waitFor();
  const back = () => page.evaluate(() => window.__varoBack!());
  // The sheet, the tool, marking. The mark is still selected.
  for (let i = 0; i < 3; i++) await back();
  await page.locator('.sheet').waitFor({ state: 'hidden' });

  await touch('touchStart', [170, 220], [220, 220]);
  await touch('touchMove', [150, 220], [240, 220]);
  // Going back in the middle of the pinch has the mark repainted, so the element that the touches
  // report to is gone from the page.
  expect(await back()).toBe(true);
  await touch('touchMove', [120, 220], [270, 220]);
  await touch('touchEnd');
  // `clientWidth` ignores transforms, so it changes only once the pinch has ended and the page is
  // laid out anew. The fingers went from 50 to 150 px apart, hence 3.
  await expect.poll(() => page.locator('.pdf-page').evaluate((el) => el.clientWidth)).toBe(3 * 374);
});
