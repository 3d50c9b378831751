import type { Measurement } from './measure.ts';
import type {} from './sheets.ts';

/** One board of 500 parts beside ten of 50. At 1 or below, the time grows no faster than the board. */
export const growth: Measurement = {
  name: 'drawing-growth',
  unit: 'ms',
  path: '/bench/sheets.html',
  async run(page) {
    await page.waitForFunction(() => window.timeSheets);
    return page.evaluate(() => {
      // Neither side pays for compiling the code.
      window.timeSheets(100, 5);
      return { ours: window.timeSheets(500, 1), other: window.timeSheets(50, 10) };
    });
  },
};
