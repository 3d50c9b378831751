// A frame of a pinch on a workshop screen's page, beside the same picture under a bare transform, which is a floor.
import type { Page } from 'playwright-core';
import { at60Hz, metricsOf } from './fingers.ts';
import type { Measurement } from './measure.ts';

const FRAMES = 150;

/** The main thread's ms for each frame of a pinch by two real fingers about a point. */
async function pinch(page: Page, x: number, y: number): Promise<number> {
  const devtools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove', frame: number) => {
    const reach = 70 + 35 * Math.sin(frame / 6);
    const touchPoints = [-1, 1].map((side, id) => ({ id, x: x + side * reach, y: y + 10 * side }));
    return devtools.send('Input.dispatchTouchEvent', { type, touchPoints });
  };
  const moves = (first: number) => at60Hz(FRAMES, (frame) => touch('touchMove', first + frame));
  await touch('touchStart', 0);
  // The first frames run code that is not compiled yet.
  await moves(1);
  const before = await metricsOf(devtools);
  await moves(FRAMES + 1);
  const after = await metricsOf(devtools);
  await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  // Each frame in which the picture moved has one style calculation, so a side that drops frames gains nothing.
  return (
    (1000 * (after.TaskDuration - before.TaskDuration)) / (after.RecalcStyleCount - before.RecalcStyleCount)
  );
}

async function bothPinches(page: Page) {
  await page.locator('#svg rect').first().waitFor({ timeout: 120_000 });
  // The flight and the pulse end, and the sharper copy comes.
  await page.waitForTimeout(4000);
  const { x, y, width, height } = (await page.locator('#view').boundingBox())!;
  const middle = [x + width / 2 - 20, y + height / 2] as const;
  const picture = (await page.locator('#img').getAttribute('src'))!;
  const place = () => page.locator('#stage').getAttribute('style');
  const atRest = await place();
  const ours = await pinch(page, ...middle);
  if ((await place()) === atRest) throw new Error('The pinch did not move the page');
  await page.goto(`/bench/bare-picture.html?${new URLSearchParams({ picture })}`);
  return { ours, other: await pinch(page, ...middle) };
}

const address = 'room=bench-pinch&role=technician&guides=off&colleague=off';

export const install: Measurement = {
  name: 'install-pinch',
  unit: 'ms',
  path: `/viewer/install/index.html?${address}&plates=off&loc=MDB&k=MDB/F2`,
  async run(page) {
    await page.locator('[data-tab="draw"]').tap();
    return bothPinches(page);
  },
};

/** With 200 done wires on the page. */
export const wire: Measurement = {
  name: 'wire-pinch',
  unit: 'ms',
  path: `/viewer/wiring/index.html?${address}&wires=3000&traced=200`,
  async run(page) {
    await page.locator('#dn .done').nth(199).waitFor({ state: 'attached', timeout: 120_000 });
    return bothPinches(page);
  },
};
