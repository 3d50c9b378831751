import type { Page } from 'playwright-core';
import type { Measurement } from './measure.ts';

// Wire one by one. A panel of 3,000 wires should feel like one of 30.

const screen = (wires: number) =>
  `/viewer/wiring/index.html?room=bench-${wires}-${Date.now()}&role=technician&guides=off&colleague=off&wires=${wires}`;

const STEPS = 9;

/** The middle time from a press on Done until the frame with the next wire's boxes is drawn. */
async function stepTime(page: Page, wires: number): Promise<number> {
  await page.goto(screen(wires));
  await page.locator('#svg rect').first().waitFor({ timeout: 120_000 });
  // The next pages are fetched ahead.
  await page.waitForTimeout(3000);
  const times: number[] = [];
  for (let step = 0; step < STEPS; step++) {
    times.push(
      await page.evaluate(async () => {
        const afterFrame = (settle: (value: unknown) => void) => {
          const { port1, port2 } = new MessageChannel();
          port1.onmessage = settle;
          port2.postMessage(null);
        };
        await new Promise((settle) => requestAnimationFrame(() => afterFrame(settle)));
        const start = performance.now();
        document.querySelector<HTMLElement>('[data-done]')!.click();
        // The step is made in an animation frame, and every showing makes its boxes anew.
        const boxes = document.getElementById('svg')!;
        const before = boxes.querySelector('rect');
        await new Promise((settle) => {
          const watcher = new MutationObserver(() => {
            if ([before, null].includes(boxes.querySelector('rect'))) return;
            watcher.disconnect();
            afterFrame(settle);
          });
          watcher.observe(boxes, { childList: true });
        });
        return performance.now() - start;
      }),
    );
    // The flight to the wire ends and the server answers.
    await page.waitForTimeout(1000);
  }
  return times.sort((a, b) => a - b)[Math.floor(STEPS / 2)];
}

export const step: Measurement = {
  name: 'wire-step',
  unit: 'ms',
  path: '/bench/bridge.html',
  run: async (page) => ({ ours: await stepTime(page, 3000), other: await stepTime(page, 30) }),
};
