// The rules of the server and the app that Install and Wire lean on.
import { describe, expect, test } from 'vitest';
import type { BridgeResult } from '../../viewer/bridge/contract.ts';
import { HOSTILE_RAN, partsOf, project } from '../sample/index.ts';
import { openRoom } from '../testing/room.ts';
import type { Push } from './offline.ts';

/**
 * Narrows an answer to its success shape. The cast alone checks nothing at run time, so the
 * matcher before it is what stops a test at the refused call instead of at some undefined field
 * later. Required only drops the optional marks from the type; a key that the answer left out is
 * still undefined.
 */
function good<Answer extends object>(answer: BridgeResult<Answer>): Required<Answer> {
  expect(answer).toMatchObject({ ok: true });
  return answer as Required<Answer>;
}

/**
 * The expect field is the state that the sender believes the row to have. Sent to a row that is
 * already done, this tap is therefore out of date.
 */
const on = (k: string) => ({ k, done: 1, expect: 0 }) as const;
const off = (k: string) => ({ k, done: 0, expect: 1 }) as const;

/** Two technicians and a manager on Install. */
async function workshop(address: Record<string, string> = {}) {
  const room = await openRoom();
  const pushes: Push[] = [];
  // Only this screen takes the address parameters and a push listener. The pushes are kept as name
  // and payload in order of arrival, because tests below compare the whole sequence.
  const omar = room.open('install', { role: 'technician', ...address }, (...push) => pushes.push(push));
  const ali = room.open('install', { role: 'technician', who: 'Ali' });
  const manager = room.open('install');
  // Reads through the manager's screen, so that a test of the first technician's queue sees the
  // stored row and not one with waiting taps laid over it.
  const rowOf = async (k: string) => good(await manager.call('item', { k })).row;
  return { room, omar, ali, manager, pushes, rowOf };
}

describe('items', () => {
  test('are parts of the 3D model, add up to their surface, and are boxed on their pages', async () => {
    const { omar } = await workshop();
    for (const panel of project.panels) {
      const { rows, surfaces } = good(await omar.call('items', { loc: panel.loc }));
      const parts = new Map(partsOf(panel).map((part) => [part.id, part]));
      for (const { k, sf, box, dist, size, nodes, tag, pp } of rows) {
        const { w, h } = surfaces.find(({ id }) => id === sf)!;
        // The gap on the left, the width and the gap on the right must fill the surface: 100 + 50
        // + 650 fits a width of 800. The key as second argument names the item when the sum fails.
        expect(dist!.l! + size![0] + dist!.r!, k).toBeCloseTo(w);
        expect(dist!.t! + size![1] + dist!.b!, k).toBeCloseTo(h);
        // Precision 0 lets the two differ by less than half a unit. The first node stands for the
        // item in the model.
        expect(parts.get(nodes![0])!.box.x, k).toBeCloseTo(box!.u0, 0);
        if (!pp?.length) continue;
        expect(parts.get(nodes![0])!.tag).toBe(tag);
        const { hits, words } = good(await omar.call('page', { pp: pp[0], k, hi: 0, aid: 0 }));
        // A hit has coordinates but no text, so the word at the same x and y is looked up and must
        // read as the tag.
        expect(words.find(([, x, y]) => x === hits[0][0] && y === hits[0][1])![0]).toBe(tag);
      }
    }
  });

  test('a poll brings what changed since its revision, also the colleague’s work', async () => {
    const { omar, ali } = await workshop({ colleague: 'on' });
    const { rev, rows } = good(await omar.call('items', { loc: 'MDB' }));
    // The revision was taken before this mark, so both this mark and the colleague's come after it
    // and belong in the poll.
    await ali.call('done', on('MDB/F1'));
    const poll = good(await omar.call('items', { loc: 'MDB', since: rev }));
    // The colleague takes the last row of the list as first read. toEqual also rules out further
    // rows in the answer.
    expect(poll.rows.map(({ k, by }) => [k, by])).toEqual([
      ['MDB/F1', 'Ali'],
      [rows.at(-1)!.k, 'Youssef Karam'],
    ]);
    // Asking again from the poll's own revision brings nothing, so a change is not delivered
    // twice.
    expect(good(await omar.call('items', { loc: 'MDB', since: poll.rev })).rows).toEqual([]);
  });

  test('a tap is refused with the row when the state differs or the mark is somebody else’s', async () => {
    const { room, omar, ali, manager } = await workshop();
    await ali.call('done', on('MDB/F1'));
    const row = { d: 1, by: 'Ali' };
    // The first tap expects 0 where the row has 1, so the state refuses it. The second expects 1,
    // which is right, so only the owner of the mark can refuse it. Both answers carry the current
    // row.
    expect(await omar.call('done', on('MDB/F1'))).toMatchObject({ code: 'changed_meanwhile', row });
    expect(await omar.call('done', off('MDB/F1'))).toMatchObject({ code: 'not_yours', row });
    const customer = room.open('install', { role: 'customer' });
    // Nobody has touched this row here, so the refusal can only come from the role.
    expect(await customer.call('done', on('MDB/K9'))).toMatchObject({ code: 'forbidden' });
    expect(await manager.call('done', off('MDB/F1'))).toMatchObject({ ok: true, row: { d: 0, by: '' } });
  });

  test('a tap on several panels tells of each', async () => {
    const { omar, ali } = await workshop();
    const locs = ['MCC-2', 'MDB'];
    // The tapped row is on MCC-1, and each named panel is searched for its counterpart: MCC-2 has
    // a K11, MDB has none. The answer as a whole is still ok, so a caller has to look at each
    // item.
    expect(good(await omar.call('done_many', { ...on('MCC-1/K11'), locs })).items).toMatchObject([
      { loc: 'MCC-2', ok: true, row: { k: 'MCC-2/K11', d: 1 }, panel: { done: 7 } },
      { loc: 'MDB', ok: false, code: 'no_twin' },
    ]);
    await ali.call('done', on('MCC-2/K12'));
    // A twin that somebody else has marked is reported as not_yours here, while the same tap on a
    // single row gives changed_meanwhile.
    const { items } = good(await omar.call('done_many', { ...on('MCC-1/K12'), locs }));
    expect(items[0]).toMatchObject({ ok: false, code: 'not_yours', row: { by: 'Ali' } });
  });
});

describe('without network', () => {
  test('taps wait on the rows that the phone has had, and are sent in order', async () => {
    const { omar, ali, pushes, rowOf } = await workshop();
    // These two reads decide what the phone can answer later without network: the list of MDB and
    // page 8. F3 is marked while still online, so it must not show as waiting.
    await omar.call('items', { loc: 'MDB' });
    await omar.call('page', { pp: 8, k: 'MDB/F1', hi: 0, aid: 4117 });
    await omar.call('done', on('MDB/F3'));
    omar.trouble = 'offline';
    // Switching K9 on and off again keeps two entries instead of cancelling them. With F1 before
    // and F2 after, that makes the 4 below.
    for (const tap of [on('MDB/F1'), on('MDB/K9'), off('MDB/K9')]) await omar.call('done', tap);
    expect(await omar.call('done', on('MDB/F2'))).toEqual({ ok: true, queued: true, n: 4 });
    // Without network a flush sends nothing, so the count stays at 4.
    expect(await omar.call('flush', {})).toEqual({ ok: true, n: 4 });
    expect(await omar.config()).toMatchObject({ pending: 4 });
    // The remembered list comes back with the waiting taps laid over it. K9 is at 0 again but
    // still counts as pending, because its taps have not been sent.
    const { rows } = good(await omar.call('items', { loc: 'MDB' }));
    expect(rows.slice(19, 23).map(({ tag, d, pend }) => [tag, d, pend])).toEqual([
      ['-F1', 1, 1],
      ['-K9', 0, 1],
      ['-F2', 1, 1],
      ['-F3', 1, undefined],
    ]);
    // Page 8 was fetched for F1, yet it also answers for another item on it.
    expect(await omar.call('page', { pp: 8, k: 'MDB/K9', hi: 0, aid: 4117 })).toMatchObject({ tag: '-K9' });
    // Page 9 and the list of MCC-1 were never fetched, and a tap on several panels is refused
    // instead of queued.
    const unavailable = await Promise.all([
      omar.call('page', { pp: 9, hi: 0, aid: 4117 }),
      omar.call('items', { loc: 'MCC-1' }),
      omar.call('done_many', { ...on('MCC-1/K11'), locs: ['MCC-2'] }),
    ]);
    for (const answer of unavailable) expect(answer).toMatchObject({ code: 'offline' });

    // This mark lands while the first technician's tap on F2 still waits with expect 0, so that
    // tap must lose when it is sent.
    await ali.call('done', on('MDB/F2'));
    await omar.reconnect();
    // The conflict is told before the count. The count reaches 0, so the lost tap has left the
    // queue as well and is not tried again.
    expect(pushes).toEqual([
      ['conflict', { msg: '-F2: Somebody else has just changed this.' }],
      ['pending', { n: 0 }],
      ['live', {}],
    ]);
    const after = await Promise.all(['MDB/F1', 'MDB/K9', 'MDB/F2'].map(rowOf));
    expect(after.map(({ by }) => by)).toEqual(['Omar Nasser', '', 'Ali']);
  });

  test('a waiting Undo does not take back the mark that its own tap lost to', async () => {
    const { ali, manager, rowOf } = await workshop();
    // The third argument sets the trouble for one call. A manager is needed here: a technician's
    // Undo would be refused for the owner anyway, which would hide the case.
    for (const tap of [on('MDB/F1'), off('MDB/F1')]) await manager.call('done', tap, 'offline');
    // The waiting first tap now fails, as it expects 0. The Undo behind it expects 1, which the
    // row has by now, so the state and the manager's rights alone would let it through.
    await ali.call('done', on('MDB/F1'));
    await manager.reconnect();
    expect(await rowOf('MDB/F1')).toMatchObject({ by: 'Ali' });
  });

  test('a tap whose answer was lost is stored, and its repeat from the queue is no conflict', async () => {
    const { omar, pushes, rowOf } = await workshop();
    // With a lost answer the server does the work and the caller sees a timeout, as the next line
    // proves.
    expect(await omar.call('done', on('MDB/F1'), 'lost')).toMatchObject({ code: 'timeout' });
    expect(await rowOf('MDB/F1')).toMatchObject({ d: 1 });
    // The repeat expects 0 while the row has 1, but the mark is the sender's own. So no conflict
    // may be among the pushes.
    await omar.call('done', on('MDB/F1'), 'offline');
    await omar.reconnect();
    expect(pushes.map(([name]) => name)).toEqual(['pending', 'live']);
  });

  test('a new tap does not overtake those that wait', async () => {
    const { omar } = await workshop({ queue: 'manual' });
    await omar.call('done', on('MDB/F1'), 'offline');
    expect(await omar.call('pending', {})).toMatchObject({ n: 1 });
    // This tap expects 1, which is true only after the waiting tap has been sent. An ok answer
    // therefore shows the order.
    expect(await omar.call('done', off('MDB/F1'))).toMatchObject({ ok: true, row: { d: 0 } });
  });
});

describe('wires', () => {
  const WIRE = 'MDB-X4.3-X4.8';

  test('one that is done on the 3D card, offline, is done on Wire and in the Submittal', async () => {
    const room = await openRoom();
    const [card, wiring, submittal] = [room.open('layout3d'), room.open('wiring'), room.open('submittal')];
    // One revision serves for both polls below, because Wire and the Submittal read the same list.
    const { rev } = good(await wiring.call('wires', { loc: 'MDB', since: 0, bg: 0 }));
    expect(await card.call('wiring_done', on(WIRE), 'offline')).toMatchObject({ queued: true });
    // The tap from the 3D card counts among the waiting ones of Wire, but not of Install.
    expect(await wiring.call('pending', {}, 'offline')).toMatchObject({ n: 1 });
    expect(await room.open('install').call('pending', {}, 'offline')).toMatchObject({ n: 0 });
    const { rows } = good(await wiring.call('wires', { loc: 'MDB', since: rev, bg: 1 }));
    expect(rows).toMatchObject([{ k: WIRE, d: 1 }]);
    const stats = await submittal.call('page_stats', {
      project_id: 26118,
      archiver_id: 4117,
      since_rev: rev,
    });
    expect(stats).toMatchObject({ same: 1, changed: [{ k: WIRE, d: 1 }] });
  });

  test('an end on another page is found at the third question, and joins that page’s paths', async () => {
    const wiring = (await openRoom()).open('wiring');
    const ask = { k: 'MDB-F1.2-H1.X1', end: 'f' } as const;
    const listed = async () =>
      good(await wiring.call('paths', { pp: 8 })).paths.filter(({ k }) => k === ask.k);
    // Each question raises a count for this wire and end. 1 and 2 are below the 3 needed, so the
    // answer stays partial; the third looks up the page. The paths read the same count, so the
    // line appears only then.
    for (const _ of [1, 2]) expect(await wiring.call('end_page', ask)).toMatchObject({ partial: true });
    expect(await listed()).toEqual([]);
    expect(await wiring.call('end_page', ask)).toEqual({ ok: true, found: true, pp: 8, pg: 'MDB/5' });
    expect(await listed()).toMatchObject([{ e: 'f' }]);
  });

  test('the 3D page gets the handed wires, and Wire the last one shown', async () => {
    const room = await openRoom();
    const wiring = room.open('wiring');
    const request = { exportId: 52080, loc: 'MDB', k: WIRE, rows: [{ k: WIRE, n: '', f: 'a', t: 'b' }] };
    // The server waits for this function before it reads the wire to return. What the 3D page does
    // in here thus decides the answer; without the wait it would be the wire first handed over.
    wiring.device.openScreen = async ({ query }) => {
      const layout = room.open('layout3d', query);
      expect(await layout.config()).toMatchObject({ route: request });
      await layout.call('route_k', { k: 'another' });
    };
    expect(await wiring.call('route3d', request)).toEqual({ ok: true, k: 'another' });
  });

  test('a route update goes through its phases within a minute', async () => {
    // The clock is a variable, so the minute passes without waiting.
    let now = 0;
    const wiring = (await openRoom({ now: () => now })).open('wiring');
    const { task_id } = good(await wiring.call('rr_refresh', { loc: 'MDB' }));
    // A second request during a running update starts no other one.
    expect(await wiring.call('rr_refresh', { loc: 'MDB' })).toMatchObject({ created: false, reroute: true });
    const statuses = [];
    // The loop declares no variable of its own but assigns to the clock, so each status is read at
    // 5, 20 and 60 seconds.
    for (now of [5000, 20_000, 60_000]) statuses.push(await wiring.call('rr_status', {}));
    expect(statuses).toMatchObject([{ phase: 'asking' }, { phase: 'working' }, { done_task_id: task_id }]);
    const { routes } = good(await wiring.call('wires', { loc: 'MDB', bg: 0 }));
    expect(routes.refreshed).toMatchObject({ ok: true });
  });
});

test('another source changes what both screens read, and loses no mark for good', async () => {
  const { room, omar, manager, rowOf } = await workshop();
  const wiring = room.open('wiring');
  const { rev } = good(await omar.call('items', { loc: 'MCC-1' }));
  // The sum of marks over all panels, taken before the change, is what the carried and lost marks
  // must add up to.
  const installed = good(await omar.call('panels', { bg: 0 })).panels.reduce(
    (sum, { done }) => sum + done,
    0,
  );
  const chosen = await manager.call('source', { aid: 4130, run3d: 0, runw: 851 });
  expect(chosen).toEqual({ ok: true, carried: installed - 1, lost: 1 });
  // A revision from before the change cannot be answered with differences, so the whole list
  // comes.
  expect(await omar.call('items', { loc: 'MCC-1', since: rev })).toMatchObject({ full: true });
  expect(await omar.call('item', { k: 'MCC-1/Q11' })).toMatchObject({ code: 'not_found' });
  expect(await omar.call('page', { pp: 8, hi: 0, aid: 0 })).toMatchObject({ archiver_id: 4130 });
  const { submittal, src } = good(await wiring.call('panels', { bg: 0 }));
  expect(submittal).toEqual({ archiver_id: 4130 });
  expect(src!.lost).toBeGreaterThan(0);

  // Zeros go back to the first source. The mark on Q11 returns although its row was gone in
  // between, so marks must outlive the rows they belong to.
  await manager.call('source', { aid: 0, run3d: 0, runw: 0 });
  expect(await rowOf('MCC-1/Q11')).toMatchObject({ d: 1 });
  expect(good(await wiring.call('panels', { bg: 0 })).src).toMatchObject({ lost: 0 });
});

test('a note is stored once, shows on its row, and is deleted by its author or a manager', async () => {
  const { omar, ali, manager, rowOf } = await workshop();
  const ask = {
    k: 'MDB/F1',
    text: 'Cracked',
    issue: 1,
    aid: 0,
    pp: 0,
    px: -1,
    py: -1,
    cguid: 'wsn-1',
  } as const;
  // The note is stored but its answer is lost. The repeat has the same cguid, by which it is
  // recognised, so the count stays at 1.
  await omar.call('note', ask, 'lost');
  const { note, notes } = good(await omar.call('note', ask));
  expect(notes).toBe(1);
  expect(await rowOf('MDB/F1')).toMatchObject({ notes: 1, issue: 1 });
  expect(await ali.call('note_delete', { id: note.id })).toMatchObject({ code: 'not_yours' });
  await manager.call('note_delete', { id: note.id });
  expect(await rowOf('MDB/F1')).toMatchObject({ notes: 0, issue: 0 });
});

test('an address asks for as many rows as a measurement needs', async () => {
  const room = await openRoom();
  const { rows } = good(await room.open('install', { items: 2000 }).call('items', { loc: 'MDB' }));
  // Counting distinct keys also catches generated rows that share one.
  expect(new Set(rows.map(({ k }) => k)).size).toBe(2000);
  const wiring = room.open('wiring', { wires: 3000, traced: 200 });
  const wires = good(await wiring.call('wires', { loc: 'MDB', bg: 0 }));
  expect(new Set(wires.path_order).size).toBe(3000);
  // No wire is named in the address, so the configuration gives the first row of the panel, and
  // its page is the one to measure.
  const { k } = (await wiring.config()) as { k: string };
  const { pp } = wires.rows.find((row) => row.k === k)!;
  const traced = new Set(
    good(await wiring.call('paths', { pp: pp! })).paths.flatMap((one) => (one.ok ? one.k : [])),
  );
  expect(wires.rows.filter((row) => row.d && traced.has(row.k))).toHaveLength(200);
});

test('the hostile twin’s items, notes and wires still belong together', async () => {
  const room = await openRoom({ sample: 'hostile' });
  const install = room.open('install');
  // The panel's key is taken from the answer, and the item's key is built from it, so the two must
  // still fit together in this sample.
  const [{ loc }] = good(await install.call('panels', { bg: 0 })).panels;
  const { row, notes } = good(await install.call('item', { k: `${loc}/F2` }));
  expect(JSON.stringify(notes)).toContain(HOSTILE_RAN);
  expect(good(await install.call('page', { pp: row.pp![0], k: row.k, hi: 0, aid: 0 })).hits).not.toEqual([]);
  const { counts } = good(await room.open('wiring').call('wsn_counts', { loc }));
  expect(Object.values(counts)).toEqual([1]);
});
