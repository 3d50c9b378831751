/*
 * Runs one story against the symbol routes of a single room. Each step builds on the version that
 * the step before left, so their order matters. `post` boils an answer down to true or its refusal
 * code, and `listed` reads back what was stored.
 */
import { expect, test } from 'vitest';
import type { SymbolsAnswer } from '../../../viewer/pdraw/actions.ts';
import { openRoom } from '../../testing/room.ts';

test('the library refuses what would spoil it, and goes back to earlier versions', async () => {
  const room = await openRoom();
  const post = async (path: string, body: object, role = 'engineer') => {
    const ask = { path: `/paneldraw/${path}`, method: 'POST', body: JSON.stringify(body) };
    const answer = await room.open('pdraw', { role }).call('api', ask);
    return answer.ok || answer.code;
  };
  const listed = async () => {
    const answer = await room.open('pdraw').call('api', { path: '/paneldraw/symbols', method: 'GET' });
    return (answer as unknown as SymbolsAnswer).symbols;
  };
  // A copy of the starting state: `save` goes on sending its `ver`, which is why 'Late' is stale
  // once 'One' is in.
  const [first, second] = structuredClone(await listed());
  const save = (change: object, role?: string) =>
    post('symbol-save', { ...first, geom: '{"prims":[]}', ...change }, role);

  expect(await save({}, 'technician')).toBe('forbidden');
  expect(await save({ key: ' ' })).toBe('bad_key');
  expect(await save({ key: second.key })).toBe('duplicate');
  expect(await save({ name: 'One' })).toBe(true);
  expect(await save({ name: 'Late' })).toBe('stale');
  await save({ name: 'Two', ver: 2 });
  await post('symbol-reset', { undo: 1, id: first.id });
  // 'One' made version 2 and 'Two' version 3; the undo brings back the content of 2 as version 4.
  expect((await listed())[0]).toMatchObject({ name: 'One', ver: 4, edited: true, can_undo: false });
  await post('symbol-reset', { key: first.key, brand: '' });
  expect((await listed())[0]).toMatchObject({ ...first, ver: 5, edited: false });
  await post('symbol-delete', { id: first.id, restore: 0 });
  expect((await listed())[0].key).toBe(second.key);
});
