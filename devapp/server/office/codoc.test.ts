/*
 * Runs the live document service through the app's own calls, with several windows in one sample
 * room. `openLive` opens a window, learns the document's id from its configuration, reads the
 * revision and starts watching, so the tests can then sync, post or save as that person. Saves go
 * through `app_save` instead, and their effect on the document is read back with `sync`,
 * `versions` and `open`. Two tests hold the clock themselves and move it by hand, because saving
 * and the typing colleague depend on time.
 */
import { expect, it, vi } from 'vitest';
import type { CodocPosts, CodocQueries } from '../../../viewer/codoc/service.ts';
import type { OfficeConfig } from '../../../viewer/office/actions.ts';
import { SAMPLE_PROJECT as pid } from '../../sample/office/paths.ts';
import { openRoom } from '../../testing/room.ts';

type Room = Awaited<ReturnType<typeof openRoom>>;

/** A window on a sample live document. */
async function openLive(room: Room, live: string, address: Record<string, string> = {}, onPush = () => {}) {
  const app = room.open('office', { src: 'live', live, ...address }, onPush);
  const { codocId: id = 0 } = (await app.config()) as OfficeConfig;
  const get = async <Name extends keyof CodocQueries>(name: Name, query = '') =>
    (await app.call('codoc', {
      m: 'GET',
      path: `codoc/${name}?id=${id}${query}`,
    })) as CodocQueries[Name]['answer'];
  const post = async <Name extends keyof CodocPosts>(name: Name, body: object) =>
    (await app.call('codoc', {
      m: 'POST',
      path: `codoc/${name}`,
      body: { id, ...body },
    })) as CodocPosts[Name]['answer'];
  // Read once and never advanced: each `sync` of this window asks for what happened since it was
  // opened, so ops it has had already come again.
  const { rev } = await get('open');
  await app.call('co_open', { id });
  // The client is named after the role, so `save` below can give the same names: engineer for
  // Lina, manager for Samir.
  const sync = (ops: object[] = [], client = address.role ?? 'manager') =>
    post('sync', { client, rev, ops: JSON.stringify(ops), caret: '' });
  return { app, id, get, post, sync };
}

it('saves a live document for everybody, one person at a time, and never over what others did to the file', async () => {
  let now = Date.now();
  const room = await openRoom({ now: () => now });
  const lina = await openLive(room, 'prices', { role: 'engineer' });
  const samir = await openLive(room, 'prices');
  const place = { pid, dir: 'Prices', name: 'Price list.xlsx', plabel: '' };
  const bytes = new TextEncoder().encode('new');
  // `more` is spread last, so a test can override any field, even take `codoc_id` away with
  // undefined.
  const save = ({ app, id }: typeof lina, more: object = {}) => {
    app.slots.file = bytes;
    const live = { codoc_id: id, client: app === lina.app ? 'engineer' : 'manager', rev: 4 };
    return app.call('app_save', {
      ...place,
      stamp: '',
      keep_copy: 0,
      replace: 0,
      keepwork: 1,
      ...live,
      ...more,
    });
  };

  // Both are sent at once. Lina's comes first and holds the document, so Samir is told who is
  // saving. Size 3 is the three bytes of "new".
  expect(await Promise.all([save(lina), save(samir)])).toMatchObject([
    { saved: true, codoc: { name: 'Lina Farouk', rev: 4, stamp: { size: 3 } } },
    { code: 'busy', by: 'Lina Farouk' },
  ]);
  // His screen has not heard of her save, but the document has.
  const { codoc } = await save(samir, { stamp: JSON.stringify({ size: 1, modified: 'long ago' }) });
  // Lina's window hears of Samir's save by its next sync, without having saved again.
  expect((await lina.sync()).info!.saved).toEqual(codoc);
  expect((await lina.get('versions')).versions[0]).toMatchObject({ why: 'save', name: 'Samir Haddad' });

  // Without a `codoc_id` the save comes from outside the live document, and even `replace` does
  // not get it past a file that is being edited live.
  const outside = { codoc_id: undefined, replace: 1 };
  expect(await save(samir, outside)).toMatchObject({ code: 'live', by: 'Lina Farouk' });
  now += 60_000;
  samir.app.slots.file = new TextEncoder().encode('somebody else');
  await samir.app.call('folder_put', { pid, path: 'Prices/Price list.xlsx' });
  // Size 13 is "somebody else", put into the folder past the live document. Lina is stopped until
  // she asks to replace it.
  expect(await save(lina)).toMatchObject({ code: 'changed', now: { size: 13 } });
  expect(await save(lina, { replace: 1 })).toMatchObject({ saved: true, changed_over: true });

  expect(await save(lina, { name: 'Parts.csv' })).toMatchObject({ code: 'exists' });
  // Saving under a free name moves the live document along: its name and source are the new file's
  // from here on.
  expect(await save(lina, { name: 'New list.xlsx' })).toMatchObject({ saved: true });
  expect((await samir.get('open')).doc).toMatchObject({
    name: 'New list.xlsx',
    src: { rel: 'Prices/New list.xlsx' },
  });
  // The same kind of save that was refused as `live` above now passes, since the old file no
  // longer belongs to a live document.
  expect(await save(samir, { ...outside, stamp: '' })).toMatchObject({ saved: true });
  expect(await save(await openLive(room, 'prices', { role: 'technician' }))).toMatchObject({
    code: 'no_upload',
  });
});

it('opens the live document of a file or letter that is shared already, also for somebody new', async () => {
  const room = await openRoom();
  const samir = await openLive(room, 'offer');
  const { doc, state } = await samir.get('open');
  const daniel = await openLive(room, 'letter', { who: 'Daniel Reyes' });
  const share = (src: unknown) =>
    daniel.post('create', {
      kind: 'word',
      name: 'X',
      state: JSON.stringify(state),
      src: JSON.stringify(src),
      members: '[]',
    });
  expect(await share(doc.src)).toMatchObject({ code: 'live_exists', copies: 1 });

  const openScreen = vi.spyOn(daniel.app.device, 'openScreen');
  await daniel.app.call('open_live', { pid, path: 'Offers/Offer P-26118.docx', name: '', how: 'join' });
  // The screen gets Samir's document id, not the path: the file leads to the document already
  // shared.
  expect(openScreen).toHaveBeenCalledWith({ screen: 'office', query: { src: 'live', codoc: samir.id } });
  expect((await samir.get('log', '&limit=1')).entries).toMatchObject([
    { what: 'joined', name: 'Daniel Reyes' },
  ]);

  const letter = await openLive(room, 'letter');
  expect(await share((await letter.get('open')).doc.src)).toMatchObject({
    code: 'exists',
    by: 'Samir Haddad',
  });
  // Cancelling the letter ends its live document. The window learns it from an event among the ops
  // and from the status.
  await samir.app.call('letters', { m: 'POST', path: 'letters/cancel', body: { letter_id: 4 } });
  const { ops, info } = await letter.sync();
  expect([ops, info]).toMatchObject([
    [{ o: 'evt', what: 'cancelled', ref: 'VG/26/0412' }],
    { status: 'ended' },
  ]);
});

it('tells the other windows on a document of every change', async () => {
  const room = await openRoom();
  const [mine, theirs, elsewhere] = [vi.fn(), vi.fn(), vi.fn()];
  const samir = await openLive(room, 'offer', {}, mine);
  const lina = await openLive(room, 'offer', { role: 'engineer' }, theirs);
  const other = await openLive(room, 'prices', {}, elsewhere);
  await samir.sync([{ o: 'del', id: 'b6', c: 'c1' }]);
  // Syncs without ops leave the revision alone, so they must tell nobody. Lina's two would show up
  // as further calls if they did.
  for (const window of [samir, lina, lina, other]) await window.sync();
  expect(theirs.mock.calls).toEqual([['codoc', { id: samir.id }]]);
  // The window that made the change is not told of it, nor is one on another document.
  expect([mine, elsewhere].map((push) => push.mock.calls)).toEqual([[], []]);
});

it('a colleague types, stays in her paragraph for some seconds, and takes it back', async () => {
  let now = Date.now();
  const room = await openRoom({ now: () => now });
  const samir = await openLive(room, 'offer', { colleague: 'on' });
  const text = async () => JSON.stringify((await samir.get('open')).state);
  const before = await text();
  const seen = new Set<string>();
  // The colleague moves only when Samir's window syncs, by the time given then, so each round adds
  // a second and syncs.
  for (let second = 0; second < 14; second++) {
    now += 1000;
    const { leases, presence } = await samir.sync();
    seen.add(`${Object.keys(leases!).length} held, ${presence!.length} here`);
    // Round 8 is nine seconds in, as the clock moves before each sync.
    if (second === 8) expect(await text()).toContain('The busbars are tinned copper.');
  }
  // A set with one entry means that all 14 rounds looked alike: one paragraph held, Samir and the
  // colleague present.
  expect([...seen]).toEqual(['1 held, 2 here']);
  // Only the blocks in `b` are compared; the state also keeps who changed them, which taking the
  // text back need not restore.
  expect((await samir.get('open')).state).toMatchObject({ b: JSON.parse(before).b });
});
