// For tests: fingers on a page.
import type { Page } from 'playwright-core';

type Place = readonly [x: number, y: number];

/** Where a finger hits an element. */
export async function middleOf(page: Page, selector: string): Promise<[x: number, y: number]> {
  const { x, y, width, height } = (await page.locator(selector).first().boundingBox())!;
  return [x + width / 2, y + height / 2];
}

/** Until the page has painted all that it has changed so far. */
export const untilPainted = (page: Page): Promise<unknown> =>
  page.evaluate(() => new Promise((seen) => requestAnimationFrame(() => requestAnimationFrame(seen))));

/** Draws one finger along these places of the page, as fast as the page takes it. */
export async function swipe(page: Page, places: readonly Place[], stepsBetween = 5): Promise<void> {
  const devtools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', at?: Place) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: at ? [{ x: at[0], y: at[1] }] : [] });
  await touch('touchStart', places[0]);
  for (const [i, [x, y]] of places.slice(1).entries()) {
    const [x0, y0] = places[i];
    for (let step = 1; step <= stepsBetween; step++)
      await touch('touchMove', [
        x0 + ((x - x0) * step) / stepsBetween,
        y0 + ((y - y0) * step) / stepsBetween,
      ]);
  }
  await touch('touchEnd');
  await devtools.detach();
}

/**
 * A finger whose touches carry their own times, in ms from its making. So they are that quick for the page, however busy
 * the machine is.
 */
export async function timedFinger(page: Page) {
  const devtools = await page.context().newCDPSession(page);
  const begun = Date.now();
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', ms: number, places: readonly Place[]) =>
    devtools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: places.map(([x, y]) => ({ x, y })),
      timestamp: (begun + ms) / 1000,
    });
  const finger = {
    down: (place: Place, ms: number) => send('touchStart', ms, [place]),
    move: (place: Place, ms: number) => send('touchMove', ms, [place]),
    up: (ms: number) => send('touchEnd', ms, []),
    async tap(place: Place, ms: number) {
      await finger.down(place, ms);
      await finger.up(ms + 40);
    },
  };
  return finger;
}

/** Taps one place after the other, each so many ms after the first. */
export async function tapInRhythm(page: Page, ...taps: (readonly [x: number, y: number, ms: number])[]) {
  const finger = await timedFinger(page);
  for (const [x, y, ms] of taps) await finger.tap([x, y], ms);
}

/** Taps one place twice. */
export const doubleTap = (page: Page, [x, y]: Place, apart = 140): Promise<void> =>
  tapInRhythm(page, [x, y, 0], [x, y, apart]);

/** Moves a finger so far in 50 ms and lifts it at that speed, however busy the machine is. */
export async function flick(page: Page, [x, y]: Place, [dx, dy]: Place): Promise<void> {
  const finger = await timedFinger(page);
  await finger.down([x, y], 0);
  for (let step = 1; step <= 5; step++)
    await finger.move([x + (dx * step) / 5, y + (dy * step) / 5], 10 * step);
  await finger.up(60);
}

/** Fingers that stay down between calls. Each call names the places of all that are down. */
export async function fingersOn(page: Page) {
  const devtools = await page.context().newCDPSession(page);
  const send = async (
    type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel',
    places: readonly Place[],
  ) => {
    await devtools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: places.map(([x, y], id) => ({ id, x, y })),
    });
    await page.evaluate(() => new Promise(requestAnimationFrame));
  };
  return {
    down: (...places: Place[]) => send('touchStart', places),
    move: (...places: Place[]) => send('touchMove', places),
    up: () => send('touchEnd', []),
    cancel: () => send('touchCancel', []),
  };
}
