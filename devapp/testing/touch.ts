// For tests: fingers on a page.
import type { Page } from 'playwright-core';

type Place = readonly [x: number, y: number];

/** Where a finger hits an element. */
export async function middleOf(page: Page, selector: string): Promise<[x: number, y: number]> {
  const { x, y, width, height } = (await page.locator(selector).first().boundingBox())!;
  return [x + width / 2, y + height / 2];
}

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
 * Taps one place after the other, each so many ms after the first. The touches carry their own times, so they are that
 * quick for the page however busy the machine is.
 */
export async function tapInRhythm(page: Page, ...taps: (readonly [x: number, y: number, ms: number])[]) {
  const devtools = await page.context().newCDPSession(page);
  const begun = Date.now();
  for (const [x, y, ms] of taps)
    for (const [type, lasts] of [
      ['touchStart', 0],
      ['touchEnd', 40],
    ] as const)
      await devtools.send('Input.dispatchTouchEvent', {
        type,
        touchPoints: type === 'touchStart' ? [{ x, y }] : [],
        timestamp: (begun + ms + lasts) / 1000,
      });
  await devtools.detach();
}

/** Taps one place twice. */
export const doubleTap = (page: Page, [x, y]: Place, apart = 140): Promise<void> =>
  tapInRhythm(page, [x, y, 0], [x, y, apart]);

/** Moves a finger so far in 50 ms and lifts it at that speed, however busy the machine is. */
export async function flick(page: Page, [x, y]: Place, [dx, dy]: Place): Promise<void> {
  const devtools = await page.context().newCDPSession(page);
  const begun = Date.now();
  const types = ['touchStart', ...Array(5).fill('touchMove'), 'touchEnd'];
  for (const [step, type] of types.entries())
    await devtools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [{ x: x + (dx * step) / 5, y: y + (dy * step) / 5 }],
      timestamp: (begun + 10 * step) / 1000,
    });
  await devtools.detach();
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
