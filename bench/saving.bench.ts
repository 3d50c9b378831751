// Saving a workbook of 200,000 cells after one change. Ours finds the change, unpacks the file and patches it; the workbook
// library only writes what it has in memory.
import { builtPage } from './built-page.ts';
import type { Measurement } from './measure.ts';

type Side = 'ours' | 'other';

declare global {
  interface Window {
    saver: { open(side: Side, rows: number): Promise<void>; time(): Promise<number>; check(): Promise<void> };
  }
}

const openPage = builtPage('saving');

export const saving: Measurement = {
  name: 'sheet-save',
  unit: 'ms',
  path: '/bench/bare-picture.html',
  async run(page, unslowed) {
    const time = async (side: Side) => {
      await unslowed(() => page.evaluate((one) => window.saver.open(one, 10_000), side));
      const taken = await page.evaluate(() => window.saver.time());
      await unslowed(() => page.evaluate(() => window.saver.check()));
      return taken;
    };
    await unslowed(() => openPage(page));
    return { ours: await time('ours'), other: await time('other') };
  },
};
