// Install one by one: what a tap on Installed costs on a very large panel, and whether a long shift fills the memory.
import type { Page } from 'playwright-core';
import type { Measurement } from './measure.ts';

let rooms = 0;

/** Opens a panel of so many open items, in a room where nothing has been installed yet. */
async function openPanel(page: Page, items: number): Promise<void> {
  const address = `room=bench-install-${rooms++}&role=technician&guides=off&colleague=off&plates=off`;
  await page.goto(`/viewer/install/index.html?${address}&items=${items}`);
  await page.locator('[data-done="one"]').waitFor();
  await page.waitForTimeout(1000);
}

/**
 * Runs in the page: taps Installed so many times, and answers the ms that each took until its frame was painted. The
 * idle wait for that frame is left out, since it would make any two figures look alike.
 */
async function install({ taps, rest }: { taps: number; rest: number }): Promise<number[]> {
  const shown = () => ['#head .place', '#pos'].map((part) => document.querySelector(part)!.innerHTML);
  const times: number[] = [];
  for (let tap = 0; tap < taps; tap++) {
    const before = shown();
    // Asked for before the tap, so that it runs before the screen's own work of that frame.
    const frame = new Promise<number>((painted) =>
      requestAnimationFrame(() => {
        const start = performance.now();
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = () => {
          painted(performance.now() - start);
          port1.close();
        };
        port2.postMessage(null);
      }),
    );
    const start = performance.now();
    document.querySelector<HTMLElement>('[data-done="one"]')!.click();
    const handled = performance.now() - start;
    times.push(handled + (await frame));
    if (shown().some((now, part) => now === before[part]))
      throw new Error("No next item in the tap's own frame");
    do await new Promise((go) => setTimeout(go, rest));
    while (document.querySelector('.sending'));
  }
  return times;
}

async function tapTime(page: Page, items: number): Promise<number> {
  await openPanel(page, items);
  const times = await page.evaluate(install, { taps: 17, rest: 400 });
  // The first taps run code that is not compiled yet.
  return times.slice(4).sort((a, b) => a - b)[6];
}

/** From Installed to the next item painted: 2,000 items beside 20. */
export const tap: Measurement = {
  name: 'install-tap',
  unit: 'ms',
  path: '/bench/bridge.html',
  run: async (page) => ({ other: await tapTime(page, 20), ours: await tapTime(page, 2000) }),
};

/** The script's memory after 300 items beside that after 50, with Position and the drawing both in sight. */
export const memory: Measurement = {
  name: 'install-memory',
  unit: 'MB',
  path: '/bench/bridge.html',
  async run(page) {
    await openPanel(page, 400);
    await page.locator('[data-tab="both"]').tap();
    const devtools = await page.context().newCDPSession(page);
    async function after(steps: number) {
      // Every tenth item stays long enough for its details to be read.
      for (let step = 0; step < steps; step += 10) {
        await page.evaluate(install, { taps: 9, rest: 10 });
        await page.evaluate(install, { taps: 1, rest: 300 });
      }
      await page.waitForTimeout(1000);
      await devtools.send('HeapProfiler.collectGarbage');
      return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1e6;
    }
    return { other: await after(50), ours: await after(250) };
  },
};
