import type { Page } from 'playwright-core';
import type { Measurement } from './measure.ts';

const KEYS = [...'123456789'];

/** How long a key press takes until its character is painted, in ms: the middle of several. */
async function keyToPaint(page: Page, selector: string): Promise<number> {
  const field = page.locator(selector).first();
  await field.fill('');
  const times = await field.evaluateHandle((element) => {
    const painted: number[] = [];
    element.addEventListener('keydown', ({ timeStamp }) => {
      // A timer set while a frame begins runs when the frame has been painted.
      requestAnimationFrame(() => setTimeout(() => painted.push(performance.now() - timeStamp)));
    });
    return painted;
  });
  for (const i of KEYS.keys()) {
    await page.keyboard.press(KEYS[i]);
    await page.waitForFunction(([painted, count]) => painted.length === count, [times, i + 1] as const);
    await page.waitForTimeout(150);
  }
  const sorted = (await times.jsonValue()).sort((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)];
}

/** A key press in a calculator whose results all follow it, against one in a plain field that nothing follows. */
const typing = (name: string, calculator: string, field: string): Measurement => ({
  name: `calculators-${name}`,
  unit: 'ms',
  path: `/engineering-tools/${calculator}.html`,
  async run(page) {
    await page.evaluate(() => {
      document.querySelector('main')!.insertAdjacentHTML('beforebegin', '<input id="plain">');
    });
    const other = await keyToPaint(page, '#plain');
    await page.locator('.btn-calc').click();
    return { ours: await keyToPaint(page, field), other };
  },
});

export const voltageDrop = typing('typing-voltage-drop', 'voltage-drop-calculator', '#length');
export const loadSchedule = typing('typing-load-schedule', 'load-schedule-calculator', '[data-field=kw]');
