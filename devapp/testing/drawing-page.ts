// Opens the drawing page for a browser test and reaches into it.
import type { Page } from 'playwright-core';
import { watchOpening } from './drawing-global.ts';
import { openGated } from './gate.ts';
import type { OpenOptions } from './open.ts';

export interface DrawingPageOptions extends OpenOptions {
  /** A sample panel's name; the small DB unless given. */
  panel?: string;
  /** Further options of the window, which the app's host does not give. */
  open?: object;
}

/** Settles when a panel is drawn and nothing is under way. */
export const untilDrawn = (page: Page) =>
  page.waitForFunction(() => Boolean(window.drawing?.els.bar) && !drawing.busy, null, { polling: 25 });

/** The page with its panel drawn and the touch hint dismissed. All calls are the action `api`: hold them by `{ path }`. */
export async function openDrawingPage({ panel = 'DB-GF', open = {}, ...options }: DrawingPageOptions = {}) {
  const screen = await openGated('pdraw', {
    ...options,
    query: { panel, ...options.query },
    async prepare(page) {
      await page.addInitScript(watchOpening, open);
      await options.prepare?.(page);
    },
  });
  const { page } = screen;
  await untilDrawn(page);
  return {
    ...screen,
    showTab: (tab: string) => page.locator(`[data-pdtab="${tab}"]`).tap(),
    /** Taps a button of the window by its command, through the More sheet where the phone layer has put it there. */
    async command(name: string) {
      const button = page.locator(`[data-pd="${name}"]:visible`).first();
      if (await button.count()) return button.tap();
      await page.locator('.pdh-more').tap();
      await page.locator(`[data-more="${name}"]`).tap();
    },
    /** The middle of a part of the open view, on the screen. */
    pointOf: (pid: string) =>
      page
        .locator(`.pdr-canvas [data-pid="${pid}"]`)
        .first()
        .evaluate((part) => {
          const { left, top, width, height } = part.getBoundingClientRect();
          return { x: left + width / 2, y: top + height / 2 };
        }),
  };
}
