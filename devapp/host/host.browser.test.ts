import { expect, it } from 'vitest';
import { openScreen } from '../testing/open.ts';

/** Any page inside the app will do. */
const open = () => openScreen('../devapp/notes');

const ask = () => window.VaroBridge.call('sources');

it.each([
  ['offline', { ok: false, code: 'offline', status: 0 }],
  ['fail', { ok: false, code: 'error', status: 500 }],
  ['html', { ok: false, error: expect.stringContaining('<h1>502') }],
  ['twice', { ok: true, can_pin: true }],
] as const)('answers a page while this goes wrong: %s', async (trouble, answer) => {
  const { page, suffer, errors } = await open();
  await suffer(trouble);
  expect(await page.evaluate(ask)).toMatchObject(answer);
  // Asking again on the same page shows that one bad answer does not leave the bridge stuck.
  await suffer('');
  expect(await page.evaluate(ask)).toMatchObject({ ok: true });
  expect(errors).toEqual([]);
});

it('answers calls out of order when answers come late', async () => {
  const { page, suffer } = await open();
  await suffer('late');
  const order = await page.evaluate(async () => {
    const answered: number[] = [];
    // All four calls start before any is awaited, and each notes its number on being answered, so
    // `answered` holds the order of arrival, such as 2, 1, 4, 3.
    const sent = [1, 2, 3, 4].map((n) =>
      window.VaroBridge.call('sources', { n }).then(() => answered.push(n)),
    );
    await Promise.all(sent);
    return answered;
  });
  expect(order).toHaveLength(4);
  expect(order).not.toEqual([1, 2, 3, 4]);
});

it('gives two windows of one room the same state, and another room its own', async () => {
  const name = (screen: Awaited<ReturnType<typeof open>>) =>
    screen.page.evaluate(async () => {
      const answer = await window.VaroBridge.call<{ pinned: { by?: string } | null }>('sources');
      // Null stands for a failed call as well as for nothing pinned.
      return (answer.ok && answer.pinned?.by) || null;
    });
  const manager = await open();
  await manager.page.evaluate(async () => {
    const { subs } = (await window.VaroBridge.call('sources')) as {
      subs: { archiver_id: number; def?: boolean }[];
    };
    // Throws when every entry is a default one.
    const aid = subs.find((sub) => !sub.def)!.archiver_id;
    await window.VaroBridge.call('source', { aid, run3d: 0, runw: 0 });
  });
  // Only the room is handed over, so the name read here must come from the state kept for it.
  const technician = await openScreen('../devapp/notes', { room: manager.room, role: 'technician' });
  expect(await name(technician)).toBe('Samir Haddad');
  expect(await name(await open())).toBeNull();
});
