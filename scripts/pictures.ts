// Photographs every screen as it is now, for the README: `npm run pictures`.
import { mkdirSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { launch } from '../devapp/testing/browser.ts';
import { startServer } from '../devapp/testing/serve.ts';

const FOLDER = 'docs/pictures';

interface Picture {
  screen: string;
  query?: Record<string, string>;
  /** Settles when the page shows what it is for. */
  ready(page: Page): Promise<unknown>;
}

const seen = (selector: string) => (page: Page) => page.locator(selector).first().waitFor();
const tap = (page: Page, text: string) => page.getByText(text, { exact: true }).first().tap();

const PICTURES: Picture[] = [
  { screen: 'submittal', query: { startPage: '5' }, ready: seen('canvas') },
  { screen: 'layout3d', ready: seen('canvas') },
  {
    screen: 'install',
    async ready(page) {
      await page.getByText('Same as drawing').waitFor();
      // A sheet that has just opened takes no tap.
      await page.waitForTimeout(500);
      await tap(page, 'OK');
    },
  },
  { screen: 'wiring', ready: seen('img, canvas') },
  {
    screen: 'pdraw',
    async ready(page) {
      await seen('.pdr-canvas [data-pid]')(page);
      await tap(page, 'Got it');
      await tap(page, 'Inside');
    },
  },
  { screen: 'office', query: { src: 'live', live: 'offer', colleague: 'on' }, ready: seen('#co .avatar') },
];

/** Pages, models and colleagues go on arriving after the first of them is there. */
const SETTLE_MS = 6000;

/** Takes them one after the other: 3D is drawn without a graphics card. */
export async function takePictures(): Promise<void> {
  mkdirSync(FOLDER, { recursive: true });
  const server = await startServer();
  const browser = await launch();
  try {
    for (const { screen, query, ready } of PICTURES) {
      const context = await browser.newContext({
        baseURL: server.address,
        viewport: { width: 390, height: 760 },
        hasTouch: true,
        isMobile: true,
      });
      const page = await context.newPage();
      const address = new URLSearchParams({
        room: `pictures of ${screen}`,
        guides: 'off',
        colleague: 'off',
        ...query,
      });
      await page.goto(`/viewer/${screen}/index.html?${address}`);
      await ready(page);
      await page.waitForTimeout(SETTLE_MS);
      await page.screenshot({ path: `${FOLDER}/${screen}.jpg`, quality: 78 });
      await context.close();
    }
  } finally {
    await browser.close();
    await server.close();
  }
}
