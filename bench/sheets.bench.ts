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
      const round = () => [window.timeSheets(500, 1), window.timeSheets(50, 10)];
      // The first rounds compile the code and grow the heap, which the side that runs first would pay for.
      const rounds = Array.from({ length: 6 }, round).slice(2);
      const mean = (side: number) => rounds.reduce((sum, times) => sum + times[side], 0) / rounds.length;
      return { ours: mean(0), other: mean(1) };
    });
  },
};
