import { expect, it } from 'vitest';
import { type OfficePageOptions, openOfficePage, untilSettled } from '../../../devapp/testing/office-page.ts';

/** The sample live offer. */
const OFFER = { id: 501 };

async function open(options: OfficePageOptions) {
  const screen = await openOfficePage({ size: 'small', ...options });
  const { page, live, calls } = screen;
  const sheet = page.locator('#sheet');
  return {
    ...screen,
    sheet,
    tap: (command: string) => page.locator(`[data-a=${command}]`).last().tap(),
    answer: (button: 'yes' | 'no') => sheet.locator(`[data-${button}]`).tap(),
    choice: (name: string) => sheet.locator(`select[aria-label="${name}"]`),
    sees: (where: string, words: string | RegExp) =>
      expect.poll(() => page.locator(where).textContent()).toMatch(words),
    /** Who is in the document besides its owner, by name. */
    async roles(id: number) {
      const { people, members } = await live.get('people', { id });
      const role = new Map(members.map((member) => [member.eid, member.role]));
      return Object.fromEntries(
        people.flatMap(({ eid, name }) => (role.has(eid) ? [[name, role.get(eid)]] : [])),
      );
    },
    /** The bodies that were sent to one path. */
    async sentTo(path: string) {
      const requests = (await calls('codoc')).map(({ ask }) => ask as { path: string; body: object });
      return requests.filter((request) => request.path === `codoc/${path}`).map(({ body }) => body);
    },
  };
}

it('shares a document that was only looked at', async () => {
  const { page, sheet, tap, answer, choice, sees, hold, answered, release, roles, sentTo, live, errors } =
    await open({});
  await hold('convert');
  await tap('menu');
  await tap('colive');
  await release('convert', { ok: true, html: '<p>Price</p><p>Delivery</p>' });
  await sees('#sheet', 'Share live — ');
  await answer('yes');
  await sees('#sheet [data-er]', 'Choose at least one person.');
  await sheet.locator('textarea').fill('Please check the prices.');
  await choice('Omar Nasser').selectOption('view');
  await sheet.locator('.search').fill('  LINA ');
  await expect.poll(() => sheet.locator('.entry').count()).toBe(1);
  await choice('Lina Farouk').selectOption('edit');
  await hold('codoc', { path: 'codoc/create' });
  await answer('yes');
  await answered('codoc');
  // A tablet's keyboard reaches the editor behind the busy layer.
  await page.frameLocator('.oframe').frameLocator('iframe').locator('body').focus();
  await page.keyboard.type('typed meanwhile ');
  await release('codoc');
  await sees('#toast', /Shared live with .*Lina Farouk.*, .*Omar Nasser.*everyone here sees your changes/);
  await sees('#co .live', 'Live');
  await expect
    .poll(async () => JSON.stringify((await live.get('open', { id: 501 })).state))
    .toContain('typed meanwhile');
  expect(await roles(501)).toEqual({ 'Lina Farouk': 'edit', 'Omar Nasser': 'view' });
  expect(await sentTo('create')).toMatchObject([
    { note: 'Please check the prices.', src: expect.stringMatching(/"stamp":\{"size":\d+/) },
  ]);

  expect(errors).toEqual([]);
});

it('shares a workbook in View with what was typed and never saved; shared already, the live one opens', async () => {
  const { page, tap, answer, choice, sees, hold, release, live, calls } = await open({ doc: 'prices' });
  await tap('edit');
  await untilSettled(page);
  await page.locator('.sheet-grid').tap({ position: { x: 120, y: 200 } });
  await page.keyboard.type('typed and not saved');
  await tap('view');
  await untilSettled(page);
  const share = async () => {
    await tap('menu');
    await tap('colive');
    await choice('Lina Farouk').selectOption('edit');
    await answer('yes');
  };
  await hold('codoc', { path: 'codoc/create' });
  await share();
  await release('codoc', { ok: false, code: 'network' });
  await sees('#toast', 'No answer came from the server. Check what was done');
  expect(JSON.stringify((await live.get('open', { id: 501 })).state)).toContain('typed and not saved');
  await untilSettled(page);
  await share();
  await expect.poll(() => calls('open_live')).toMatchObject([{ ask: { how: 'exists', copies: 1 } }]);
  expect(await page.locator('#co').isVisible()).toBe(false);
});

it('asks before a new document is shared a second time, when the answer to the first was lost', async () => {
  const { page, tap, answer, choice, sees, hold, release, sentTo } = await open({ query: { src: 'new' } });
  const share = async () => {
    await tap('menu');
    await tap('colive');
  };
  await share();
  await choice('Lina Farouk').selectOption('edit');
  await hold('codoc', { path: 'codoc/create' });
  await answer('yes');
  await release('codoc', { ok: false, code: 'timeout' });
  await sees('#toast', 'No answer came from the server. Check what was done');
  await untilSettled(page);
  await share();
  await sees('#sheet', 'It may be shared already');
  await answer('no');
  expect(await page.locator('#sheet').isVisible()).toBe(false);
  await share();
  await answer('yes');
  await choice('Lina Farouk').selectOption('edit');
  await answer('yes');
  await sees('#co .live', 'Live');
  expect(await sentTo('create')).toHaveLength(2);
});

it('the owner changes the people and ends the sharing, and is not told that it failed when nobody knows', async () => {
  const { page, sheet, tap, answer, choice, sees, hold, release, roles, sentTo } = await open({
    query: { src: 'live', live: 'offer' },
  });
  await tap('people');
  await answer('yes');
  expect(await sentTo('members')).toEqual([]);
  await tap('people');
  await choice('Omar Nasser').selectOption('');
  await choice('Daniel Reyes').selectOption('view');
  await answer('yes');
  await sees('#toast', 'The people were saved.');
  const left = { 'Lina Farouk': 'edit', 'Huda Mansour': 'edit', 'Daniel Reyes': 'view' };
  expect(await roles(OFFER.id)).toEqual(left);

  await tap('people');
  await hold('codoc', { path: 'codoc/end' });
  await sheet.getByText('End sharing').tap();
  await answer('yes');
  await release('codoc', { ok: false, code: 'network' });
  await sees('#toast', 'No answer came from the server. Check what was done');
  await sees('#co .live', 'Ended');
  await untilSettled(page);
  await tap('people');
  expect(await sheet.getByText('End sharing').isDisabled()).toBe(true);
  expect(await sentTo('end')).toHaveLength(1);
});

it('a member sees who is in it, and leaves only when what was typed last has been sent', async () => {
  const { page, sheet, tap, answer, sees, hold, answered, release, roles, sentTo } = await open({
    role: 'engineer',
    query: { src: 'live', live: 'offer' },
  });
  await tap('people');
  await sees('#sheet', /Samir Haddad.*Can edit.*Omar Nasser.*Can view/s);
  expect(await sheet.locator('select, textarea').count()).toBe(0);
  await answer('yes');

  await page.frameLocator('.oframe').frameLocator('iframe').getByText('Dear Sir').tap();
  await hold('codoc', { path: 'codoc/sync' });
  await page.keyboard.type('LAST');
  await answered('codoc');
  await tap('people');
  await sheet.getByText('Leave').tap();
  await answer('yes');
  await sees('#busyt', 'Saving…');
  expect(await sentTo('leave')).toEqual([]);
  await release('codoc');
  await sees('#toast', 'You left the document.');
  expect(await roles(OFFER.id)).not.toHaveProperty('Lina Farouk');
  await expect.poll(() => page.url()).toBe('about:blank');
});
