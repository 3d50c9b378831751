/*
 * Runs `createPoll` on a fake clock, with a fresh `Page` as the global `document` for each test. A
 * poll has to be started after that setup, since `start` takes its timer and its visibility
 * listener from these globals. The last test needs neither: it checks `latest` alone.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { latest } from './latest.ts';
import { createPoll } from './poll.ts';

class Page extends EventTarget {
  hidden = false;
  show(shown: boolean) {
    // Set before the event goes out: the poll's listener reads `hidden` during the dispatch.
    this.hidden = !shown;
    this.dispatchEvent(new Event('visibilitychange'));
  }
}
let page: Page;

beforeEach(() => {
  vi.useFakeTimers();
  page = new Page();
  vi.stubGlobal('document', page);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('asks at its interval and leaves out the moments to skip', async () => {
  let busy = false;
  const ask = vi.fn(async () => {});
  const poll = createPoll({ every: 1000, ask, skip: () => busy });
  poll.start();
  await vi.advanceTimersByTimeAsync(2500);
  expect(ask).toHaveBeenCalledTimes(2);
  busy = true;
  await vi.advanceTimersByTimeAsync(1000);
  expect(ask).toHaveBeenCalledTimes(2);
  busy = false;
  poll.stop();
  await vi.advanceTimersByTimeAsync(5000);
  expect(ask).toHaveBeenCalledTimes(2);
});

it('never asks a second question before the answer to the first', async () => {
  let answer = () => {};
  const ask = vi.fn(() => new Promise<void>((resolve) => (answer = resolve)));
  const poll = createPoll({ every: 1000, ask });
  poll.start();
  // Ticks fall at 1000, 2000 and 3000 ms. The first one asks; its promise stays pending, so the
  // later two and `now` are turned away.
  await vi.advanceTimersByTimeAsync(3500);
  poll.now();
  expect(ask).toHaveBeenCalledTimes(1);
  answer();
  await vi.advanceTimersByTimeAsync(1000);
  expect(ask).toHaveBeenCalledTimes(2);
});

it.each([
  ['ask', 1, 1],
  ['ask if due', 0, 1],
  ['wait', 0, 0],
] as const)('rests while hidden; shown again it will "%s"', async (whenShown, afterGlance, afterRest) => {
  const ask = vi.fn(async () => {});
  createPoll({ every: 1000, ask, whenShown }).start();
  page.show(false);
  page.show(true);
  expect(ask).toHaveBeenCalledTimes(afterGlance);
  page.show(false);
  // Nine ticks pass unasked but leave a question due. In the glance above no time passed, so 'ask
  // if due' had nothing to ask.
  await vi.advanceTimersByTimeAsync(9000);
  expect(ask).toHaveBeenCalledTimes(afterGlance);
  page.show(true);
  expect(ask).toHaveBeenCalledTimes(afterGlance + afterRest);
});

it('voids what a later start or a drop overtook', () => {
  const loads = latest();
  const first = loads.begin();
  const second = loads.begin();
  expect([first(), second()]).toEqual([false, true]);
  loads.drop();
  expect(second()).toBe(false);
});
