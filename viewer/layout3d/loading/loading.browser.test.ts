import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openScreen } from '../../../devapp/testing/open.ts';

/** Opens the page and waits until its first panel stands on the stage. */
async function openModel() {
  const screen = await openScreen('layout3d');
  await standing(screen.page, 'MDB');
  return screen;
}

/** That panel is chosen, and nothing covers the stage. */
async function standing(page: Page, panel: string) {
  await page.locator('#sub', { hasText: panel }).waitFor();
  await page.locator('#msg').waitFor({ state: 'hidden' });
}

// Without waiting for frames, which take their time where 3D is drawn without a graphics card.
const choose = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).dispatchEvent('click');

/** A picture of an empty stage takes next to nothing. */
const drawn = async (page: Page) => (await page.locator('#stage').screenshot()).length > 30_000;

it('shows only the panel that was chosen last', async () => {
  const { page, calls, errors } = await openModel();
  // The first model comes only when the second one stands.
  const slow = /52082/;
  let release = () => {};
  const released = new Promise<void>((done) => (release = done));
  await page.route(slow, (route) => released.then(() => route.continue()));
  const asked = page.waitForRequest(slow);
  await choose(page, 'MCC-2');
  await asked;
  await choose(page, 'MCC-1');
  await standing(page, 'MCC-1');
  const came = page.waitForResponse(slow);
  release();
  await (await came).finished();
  await page.waitForTimeout(200);
  await standing(page, 'MCC-1');
  expect(await page.locator('#info').textContent()).toMatch(/MCC-1\s*Parts/);

  // What was shown before comes from memory.
  await choose(page, /^MDB/);
  await standing(page, 'MDB');
  expect((await calls('l3d_glb')).map(({ ask }) => (ask as { export_id: number }).export_id)).toEqual([
    52080, 52082, 52081,
  ]);
  expect(errors).toEqual([]);
});

it('comes back after the graphics context was lost, as often as that happens', async () => {
  const { page, calls, errors } = await openModel();
  const lose = () =>
    page.evaluate(() => {
      const lost = document
        .querySelector('canvas')!
        .getContext('webgl2')!
        .getExtension('WEBGL_lose_context')!;
      lost.loseContext();
      return new Promise((done) => setTimeout(done, 100));
    });
  for (let time = 1; time <= 2; time++) {
    await lose();
    await page.getByRole('button', { name: 'The 3D view was reset — tap to reload' }).tap();
    await standing(page, 'MDB');
    expect(await drawn(page)).toBe(true);
  }
  expect(await calls('l3d_glb')).toHaveLength(1);
  expect(errors).toEqual([]);
});
