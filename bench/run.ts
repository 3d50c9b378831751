// Runs the measurements in a real browser, at full speed and with the main thread slowed as on an old phone.
import type { Browser } from 'playwright-core';
import { launch } from '../devapp/testing/browser.ts';
import { startServer } from '../devapp/testing/serve.ts';
import { addProbes, type Measurement } from './measure.ts';

/**
 * Every export of a *.bench.ts module is taken for a measurement, so those modules must export
 * nothing else. One server and one browser serve the whole run, while each single run gets its own
 * context. Each measurement runs three times at each speed, one run after another, so that they do
 * not compete for the processor.
 */
const files = import.meta.glob<Record<string, Measurement>>('./*.bench.ts', { eager: true });

const SPEEDS = [
  { slower: 1, suffix: '' },
  { slower: 6, suffix: '-slow-phone' },
];

/**
 * Sorts the array in place, so callers pass a fresh one. Of 9, 4 and 7 it gives 7.
 */
const middle = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)];

async function once(browser: Browser, address: string, measurement: Measurement, slower: number) {
  const context = await browser.newContext({
    baseURL: address,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
  });
  try {
    const page = await context.newPage();
    // Must come before the navigation, since an init script only reaches documents loaded after
    // it.
    await page.addInitScript(addProbes);
    await page.goto(measurement.path);
    const devtools = await context.newCDPSession(page);
    const slow = (rate: number) => devtools.send('Emulation.setCPUThrottlingRate', { rate });
    await slow(slower);
    // Awaited here, or the context would close while the measurement still runs.
    return await measurement.run(page, async (work) => {
      await slow(1);
      await work();
      await slow(slower);
    });
  } finally {
    await context.close();
  }
}

/** Prints one line for each measurement and speed whose name holds one of the words; all without words. */
export async function bench(words: readonly string[]): Promise<void> {
  const wanted = Object.values(files)
    .flatMap((file) => Object.values(file))
    .filter(({ name }) => words.length === 0 || words.some((word) => name.includes(word)));
  if (wanted.length === 0) throw new Error(`No measurement is named like ${words.join(' or ')}`);
  const server = await startServer();
  const browser = await launch();
  try {
    for (const measurement of wanted) {
      for (const { slower, suffix } of SPEEDS) {
        const runs = [];
        for (let run = 0; run < 3; run++) {
          runs.push(await once(browser, server.address, measurement, slower));
        }
        // Each side has its own middle, so the two figures may come from different runs. A ratio
        // below 1 means ours is smaller: 5 against 10 prints 0.500.
        const ours = middle(runs.map((run) => run.ours));
        const other = middle(runs.map((run) => run.other));
        const figures = `ratio=${(ours / other).toFixed(3)} ours=${ours.toFixed(1)} other=${other.toFixed(1)}`;
        console.log(`${measurement.name}${suffix} ${figures} unit=${measurement.unit}`);
      }
    }
  } finally {
    await browser.close();
    await server.close();
  }
}
