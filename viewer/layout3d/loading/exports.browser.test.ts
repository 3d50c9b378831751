import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { type OpenOptions, openScreen } from '../../../devapp/testing/open.ts';

const POLL_MS = 15_000;

/** Opens a project without any 3D. `wait` lets the page's next look at the list come at once. */
async function openEmpty(options: OpenOptions = {}) {
  const screen = await openScreen('layout3d', {
    ...options,
    query: { exports: 'none', ...options.query },
  });
  const { page } = screen;
  await page.getByText('No 3D layout for this project yet').waitFor();
  await page.clock.install();
  const ask = page.getByRole('button', { name: 'Request 3D from EPLAN' });
  return { ...screen, ask };
}

/** Lets the robot finish, then the page look at the list. */
async function poll(page: Page, robotMs = 2500) {
  await new Promise((done) => setTimeout(done, robotMs));
  await page.clock.fastForward(POLL_MS);
}

it('forgets a request that failed, and stops asking', async () => {
  const { page, ask, calls, errors } = await openEmpty({ query: { robot: 'fails' } });
  await ask.dblclick();
  await page.getByText('waiting for the robot').waitFor();
  expect(await calls('l3d_request')).toHaveLength(1);
  expect(await ask.count()).toBe(0);
  await poll(page);
  await page.getByText('The last request failed: \u2068EPLAN could not open the project.').first().waitFor();
  await ask.waitFor();
  const asked = (await calls('l3d_list')).length;
  await page.clock.fastForward(3 * POLL_MS);
  await page.waitForTimeout(300);
  expect(await calls('l3d_list')).toHaveLength(asked);
  expect(errors).toEqual([]);
});

it('opens the export that was asked for as soon as it is there', async () => {
  const { page, ask } = await openEmpty({ query: { robot: 2 } });
  await ask.tap();
  await page.getByText('waiting for the robot').waitFor();
  await poll(page);
  await page.getByText('3D layout ready').waitFor();
  await page.locator('#sub', { hasText: 'MDB' }).waitFor();
});

it('tells customers nothing of requests', async () => {
  const { page, ask } = await openEmpty({ role: 'customer' });
  await page.getByText('Varo has not shared a 3D view of this project yet.').waitFor();
  expect(await ask.count()).toBe(0);
});

it('closes the info sheet by Back before the app leaves the page', async () => {
  const { page } = await openEmpty();
  const back = () => page.evaluate(() => window.__varoBack!());
  await page.getByRole('button', { name: 'Where this 3D comes from' }).tap();
  await page.getByRole('dialog').waitFor();
  expect([await back(), await page.getByRole('dialog').count(), await back()]).toEqual([true, 0, false]);
});

it('opens an older export from the history', async () => {
  const { page } = await openScreen('layout3d');
  await page.getByRole('button', { name: 'Rev C' }).tap();
  await page.getByRole('dialog').getByRole('button', { name: 'Rev B' }).tap();
  await page.getByRole('button', { name: 'Rev B' }).waitFor();
  expect(await page.getByRole('dialog').count()).toBe(0);
});
