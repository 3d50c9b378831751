// Models that cannot be had.
import { expect, it } from 'vitest';
import { openScreen } from '../../../devapp/testing/open.ts';

it.each([
  ['elsewhere', 'The 3D file could not be downloaded.'],
  ['missing', 'The 3D file could not be downloaded.'],
  ['tiny', 'The 3D file could not be downloaded.'],
  ['broken', 'The 3D file could not be read.'],
  ['converting', 'The 3D is taking too long to prepare — try again later.'],
])('tells why, with a way to try again: %s', async (model, text) => {
  const { page, calls } = await openScreen('layout3d', { query: { model } });
  const elsewhere: string[] = [];
  page.on('request', (request) => request.url().includes('models.example') && elsewhere.push(request.url()));
  await page.getByText(text).waitFor();
  await page.getByRole('button', { name: 'Try again' }).tap();
  await expect.poll(async () => (await calls('l3d_glb')).length).toBe(2);
  await page.getByText(text).waitFor();
  expect(elsewhere).toEqual([]);
});

it('reads the list again when a panel is gone, and opens the next', async () => {
  const { page } = await openScreen('layout3d', { query: { model: 'gone' } });
  await page.getByRole('button', { name: 'MDB · no 3D' }).waitFor();
  await page.locator('#sub', { hasText: 'MCC-1' }).waitFor();
});

it('shows staff what the server says of a panel that failed', async () => {
  const { page } = await openScreen('layout3d', { size: 'tablet' });
  await page.getByRole('button', { name: 'SMDB-1' }).tap();
  await page.getByText('EPLAN exported no bodies for this panel.').waitFor();
  await page.getByText('empty layout space').waitFor();
});
