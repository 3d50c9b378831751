// The spreadsheet grid on a price list of 1,000 rows, beside Univer's phone interface; on 10,000 rows beside 1,000; and
// undoing a deletion beside the deletion itself.
// Both grids are built as for production. Their formulas run in workers, which the browser does not slow.
import type { Page } from 'playwright-core';
import { builtPage } from './built-page.ts';
import { at60Hz, metricsOf } from './fingers.ts';
import { QUANTITY, TOTAL } from './grids/contestant.ts';
import type { Measurement, Unslowed } from './measure.ts';

type Side = 'ours' | 'other';

const openPage: (page: Page, side: Side) => Promise<void> = builtPage('grids');

/** From asking for the grid's script to the frame after its first cells. */
const showList = (page: Page, rows: number) =>
  page.evaluate(async (count) => {
    const list = window.priceList(count);
    const begun = performance.now();
    await (await window.loadGrid()).show(list);
    await new Promise((settle) => requestAnimationFrame(() => setTimeout(settle)));
    return performance.now() - begun;
  }, rows);

/** A finger drags the list up for 1.5 s. Answers the median time between frames, and the main thread's work for one. */
async function scroll(page: Page): Promise<{ frame: number; work: number }> {
  const devtools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: y ? [{ x: 200, y }] : [] });
  const before = await metricsOf(devtools);
  const frames = await page.evaluateHandle(() => {
    const times: number[] = [];
    window.until(() => times.push(performance.now()) < 0);
    return times;
  });
  for (let stroke = 0; stroke < 3; stroke++) {
    await touch('touchStart', 700);
    await at60Hz(30, (step) => touch('touchMove', 684 - step * 16));
    await touch('touchEnd');
  }
  const times = await frames.jsonValue();
  const work = ((await metricsOf(devtools)).TaskDuration - before.TaskDuration) * 1000;
  if ((await page.evaluate(() => window.contestant.scrolled())) < 700)
    throw new Error('The grid did not scroll');
  const gaps = times
    .slice(1)
    .map((time, i) => time - times[i])
    .sort((a, b) => a - b);
  return { frame: gaps[gaps.length >> 1], work: work / times.length };
}

/** From a quantity's change to the frame after the total's; the mean for some rows. */
const edit = (page: Page, rows = [5, 8, 11]) =>
  page.evaluate(
    async ({ rows, quantity, totalColumn }) => {
      const total = () => Number(window.contestant.cell(0, totalColumn).v);
      const begun = performance.now();
      for (const r of rows) {
        const before = total();
        window.contestant.type(r, quantity, 100);
        await window.until(() => total() > before + 1);
        await new Promise((settle) => requestAnimationFrame(() => setTimeout(settle)));
      }
      return (performance.now() - begun) / rows.length;
    },
    { rows, quantity: QUANTITY, totalColumn: TOTAL },
  );

/** To the frame after the row is there and the formulas have followed. */
const insertRow = (page: Page) =>
  page.evaluate(async (totalColumn) => {
    const formula = () => window.contestant.cell(0, totalColumn).f;
    const [before, begun] = [formula(), performance.now()];
    window.contestant.insertRow(5);
    await window.until(() => formula() !== before);
    await new Promise((settle) => requestAnimationFrame(() => setTimeout(settle)));
    return performance.now() - begun;
  }, TOTAL);

/** Opens the list at full speed, lets the grid come to rest, and times the work. */
async function timed(
  page: Page,
  unslowed: Unslowed,
  side: Side,
  rows: number,
  work: (page: Page) => Promise<number>,
) {
  await unslowed(async () => {
    await openPage(page, side);
    await showList(page, rows);
    await page.evaluate(() => window.contestant.settled());
    // A first edit waits for the formulas' worker to start and to compute the whole list.
    await edit(page, [2]);
  });
  return work(page);
}

function compared(
  name: string,
  work: (page: Page) => Promise<number>,
  other: Side,
  rows = 1000,
): Measurement {
  return {
    name,
    unit: 'ms',
    path: '/bench/bare-picture.html',
    run: async (page, unslowed) => ({
      ours: await timed(page, unslowed, 'ours', rows, work),
      other: await timed(page, unslowed, other, 1000, work),
    }),
  };
}

export const firstCells: Measurement = {
  name: 'sheet-first-cells',
  unit: 'ms',
  path: '/bench/bare-picture.html',
  async run(page) {
    const time = (side: Side) => openPage(page, side).then(() => showList(page, 1000));
    return { ours: await time('ours'), other: await time('other') };
  },
};
export const scrolling = compared('sheet-scroll', async (page) => (await scroll(page)).frame, 'other');
export const editing = compared('sheet-edit', edit, 'other');
export const inserting = compared('sheet-insert-row', insertRow, 'other');

/** As when filtered rows are deleted: 500 gaps in 1,000 rows. */
export const undoing: Measurement = {
  name: 'sheet-undo-deleted-rows',
  unit: 'ms',
  path: '/bench/bare-picture.html',
  run: async (page, unslowed) => {
    let times = { deleted: 0, undone: 0 };
    await timed(page, unslowed, 'ours', 1000, async () => {
      times = await page.evaluate(() => window.contestant.deleteAndUndo!());
      return times.undone;
    });
    return { ours: times.undone, other: times.deleted };
  },
};

// Frames come no faster than the screen's, which would hide any growth: the work for one is compared instead.
export const longScrolling = compared(
  'sheet-10000-rows-scroll',
  async (page) => (await scroll(page)).work,
  'ours',
  10_000,
);
export const longEditing = compared('sheet-10000-rows-edit', edit, 'ours', 10_000);
