// What only a browser shows of the app around the workshop screens: the roads between screens, and its pushes.
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openScreen } from '../testing/open.ts';

/** Sends an action that opens another screen, and gives that screen with the action's later answer. */
async function road(page: Page, action: string, ask: object) {
  // The wait for the popup starts before the call, since a popup that opened earlier would be
  // missed. The call's answer is not awaited here but handed on inside an object, because it may
  // come only after the other screen closes.
  const opened = page.waitForEvent('popup');
  const answer = page.evaluate(([name, data]) => window.VaroBridge.call(name, data), [action, ask] as const);
  return { other: await opened, answer };
}

test('a note written on the Notes screen is stored, and the screen below hears of it', async () => {
  const { page, errors } = await openScreen('install', { role: 'technician' });
  await page.waitForSelector('[data-done]');
  const place = { loc: 'MDB', panel: 'MDB', k: 'MDB/F2', tag: '-F2', aid: 4117, pp: 8, px: -1, py: -1 };
  const { other, answer } = await road(page, 'wsn_open', place);
  await other.getByLabel('Add a note').fill('Moved 6 mm to the left');
  await other.getByRole('button', { name: 'Add' }).tap();
  await other.locator('li', { hasText: 'Moved 6 mm' }).waitFor();
  // Closing comes before awaiting the answer, which tells the screen below that something changed.
  await other.close();
  expect(await answer).toMatchObject({ changed: true });

  const widths = await page.evaluate(async () => {
    const { notes } = (await window.VaroBridge.call('item', { k: 'MDB/F2' })) as never as {
      notes: { files: { thumb: string }[] }[];
    };
    // With `aid` 0 the server takes the submittal in use. `hi` 1 doubles the longer side from 2000
    // to 4000 px, the second width expected below.
    const { url } = await window.VaroBridge.call<{ url: string }>('page', { pp: 8, hi: 1, aid: 0 });
    const widthOf = async (src = '') => {
      const picture = Object.assign(new Image(), { src });
      // Decoding rejects when a picture cannot be loaded, so a broken address fails the test here.
      await picture.decode();
      return picture.naturalWidth;
    };
    return [await widthOf(notes[1].files[0].thumb), await widthOf(url)];
  });
  expect(widths).toEqual([212, 4000]);
  expect(errors).toEqual([]);
});

test('the app sends its offline queue by itself when the network is back', async () => {
  const { page, suffer } = await openScreen('install', { role: 'technician', query: { plates: 'off' } });
  await page.waitForSelector('[data-done]');
  // From here the tap goes into the phone's queue. The address has no `queue=manual`, so the
  // return of the network sends it without a tap on the flush button.
  await suffer('offline');
  await page.locator('[data-done]').tap();
  const waiting = page.locator('[data-a=flush]').first();
  await waiting.waitFor();
  await suffer('');
  await waiting.waitFor({ state: 'detached' });
  // The stored row is asked for once the button has gone. The name is that of the role's usual
  // person, as the address names nobody else.
  const answer = await page.evaluate(() => window.VaroBridge.call('item', { k: 'MDB/F1' }));
  expect(answer).toMatchObject({ row: { d: 1, by: 'Omar Nasser' } });
});

test.each([
  ['install', '-F1'],
  ['wiring', '221 · -H1 · -WB1'],
])(
  '%s: a page without a picture is read in the submittal, where what is drawn there is found',
  async (screen, found) => {
    const { page } = await openScreen(screen, {
      role: 'technician',
      size: 'tablet',
      query: { plates: 'off' },
      // Only this page's picture calls are cut off, so the submittal in the popup can still load
      // its own.
      prepare: (page) => page.route(/\/app\/call\?.*action=page&/, (call) => call.abort()),
    });
    const opened = page.waitForEvent('popup');
    await page.locator('[data-a=pdf]').tap();
    const other = await opened;
    // The mark is awaited first because the input's value below is read once, without retrying.
    await other.locator('.marks rect[stroke="#e53935"]').first().waitFor();
    expect(await other.locator('.find-bar input').inputValue()).toBe(found);
  },
);
