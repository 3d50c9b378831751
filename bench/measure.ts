import type { Page } from 'playwright-core';

/** Runs what is not measured, such as opening a document, at full speed. */
export type Unslowed = (work: () => Promise<void>) => Promise<void>;

/** One side-by-side comparison in a real browser. */
export interface Measurement {
  /** Words joined by "-"; `npm run bench WORD` runs those whose name holds the word. */
  name: string;
  unit: string;
  /** Path of the page that it runs in: a screen inside the app, or a page of bench/. */
  path: string;
  /**
   * Measures both sides in the open page. `other` is what a user would otherwise have. Smaller is better. Runs three
   * times; the middle value of each side counts.
   */
  run(page: Page, unslowed: Unslowed): Promise<{ ours: number; other: number }>;
}

declare global {
  interface Window {
    /** The longest time in ms that the page could not react while the work ran. */
    longestBlock(work: () => unknown): Promise<number>;
  }
}

/** Gives the page `longestBlock`. */
export function addProbes() {
  window.longestBlock = async (work) => {
    const { port1, port2 } = new MessageChannel();
    let longest = 0;
    let last = performance.now();
    const tick = () => {
      const now = performance.now();
      longest = Math.max(longest, now - last);
      last = now;
    };
    port1.onmessage = () => {
      tick();
      port2.postMessage(null);
    };
    port2.postMessage(null);
    await work();
    await new Promise((settle) => setTimeout(settle));
    tick();
    port1.close();
    return longest;
  };
}
