// How soon a calculator's result follows a key press, against a plain field that only shows the character.
import type { Page } from 'playwright-core';
import type { Measurement } from './measure.ts';

/** After a first digit. Every key changes the value, and all values are ordinary ones. */
const KEYS = ['2', '5', 'Backspace', '7', 'Backspace', 'Backspace', '8', '3', 'Backspace', '6', 'Backspace'];

/**
 * The time in ms from a key press to the end of the first frame in which all of `watched` have changed: the middle of
 * several. The field stands at the top of the screen, so that the results below it are painted.
 */
async function keyToPaint(page: Page, selector: string, watched: readonly string[]): Promise<number> {
  const field = page.locator(selector).first();
  await field.fill('1');
  const times = await field.evaluateHandle((element, selectors) => {
    scrollBy(0, element.getBoundingClientRect().top - 120);
    const painted: number[] = [];
    const read = () =>
      selectors.map((one) => {
        const shown = document.querySelector(one)!;
        return shown instanceof HTMLInputElement ? shown.value : shown.textContent;
      });
    element.addEventListener('keydown', ({ timeStamp }) => {
      const before = read();
      const frame = () => {
        if (read().some((text, i) => text === before[i])) requestAnimationFrame(frame);
        // A timer set while a frame begins runs when the frame has been painted.
        else setTimeout(() => painted.push(performance.now() - timeStamp));
      };
      requestAnimationFrame(frame);
    });
    return painted;
  }, watched);
  for (const [i, key] of KEYS.entries()) {
    await page.waitForTimeout(200);
    await page.keyboard.press(key);
    await page.waitForFunction(([painted, count]) => painted.length === count, [times, i + 1] as const);
  }
  const sorted = (await times.jsonValue()).sort((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)];
}

/** `results` are a card and a table's cell. Charts follow by their own timer, 50 ms later, and are not timed. */
const result = (name: string, field: string, results: readonly string[]): Measurement => ({
  name: `calculators-result-${name}`,
  unit: 'ms',
  path: `/engineering-tools/${name}-calculator.html`,
  async run(page) {
    await page.evaluate(() => {
      document.querySelector('main')!.insertAdjacentHTML('beforebegin', '<input id="plain" type="number">');
    });
    const other = await keyToPaint(page, '#plain', ['#plain']);
    await page.locator('.btn-calc').click();
    return { ours: await keyToPaint(page, field, results), other };
  },
});

export const voltageDrop = result('voltage-drop', '#length', ['#dropValue', '#alternatives tr']);
export const loadSchedule = result('load-schedule', '[data-field=kw]', [
  '#load1 [data-result]',
  '#incomerValue',
  '#summary .totals',
]);
