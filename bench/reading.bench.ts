import type { Page } from 'playwright-core';
import type { Measurement } from './measure.ts';
import { type Figures, read } from './reading.ts';

// A set of 300 pages on a phone, in our screen and in the ready-made viewer that comes with the PDF library.

/** One session gives all figures. Each measurement takes its own from those that another one has run already. */
const figures = ['sharp', 'white', 'memory', 'block'] as const;
type Figure = (typeof figures)[number];
const left = new Map(figures.map((figure) => [figure, [] as { ours: number; other: number }[]]));

let sessions = 0;

async function session(page: Page): Promise<void> {
  // Whoever comes first in a fresh browser pays for its start.
  const order = ['ours', 'other'] as const;
  const found = {} as Record<(typeof order)[number], Figures>;
  for (const side of sessions++ % 2 ? order : order.toReversed()) found[side] = await read(page, side);
  const { ours, other } = found;
  for (const figure of figures) left.get(figure)!.push({ ours: ours[figure], other: other[figure] });
}

const reading = (name: string, unit: string, figure: Figure): Measurement => ({
  name: `reading-${name}`,
  unit,
  path: '/viewer/submittal/index.html',
  async run(page) {
    if (!left.get(figure)!.length) await session(page);
    return left.get(figure)!.shift()!;
  },
});

/** From asking for the page until the first page of the set is sharp. */
export const sharp = reading('first-sharp-page', 'ms', 'sharp');
/** How much of the screen shows nothing during a fling of 8,000 px a second for 8 s, over the same pages. */
export const white = reading('white-in-a-fling', 'percent', 'white');
/** Pixels of all canvases and previews together at their peak: opening, the fling, then looking at details of some pages. */
export const memory = reading('canvas-memory', 'megapixels', 'memory');
/** The longest time that the page could not react to a finger, from opening to the end. */
export const block = reading('longest-block', 'ms', 'block');
