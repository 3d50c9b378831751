/*
 * Drives a whole install screen against a test room under fake time. Each test gets a fresh room
 * and a screen open at panel MCC-1, and a second client with the manager role plays the colleague.
 * Answers can be held and released later, which makes reads and taps cross in a chosen order. The
 * expectations read the screen's state `F`, its toasts and its events.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { NEWER_SUBMITTAL } from '../../../devapp/server/source-choice.ts';
import {
  holdAnswer,
  type InstallScreen,
  openInstall,
  pass,
  recordCalls,
  type TestRoom,
} from '../../../devapp/testing/install-screen.ts';
import { openRoom } from '../../../devapp/testing/room.ts';
import { readRows } from './answers.ts';

let room: TestRoom;
let screen: InstallScreen;

beforeEach(async () => {
  // Comes before the screen is opened, so that timers set while it opens are already the fake
  // ones.
  vi.useFakeTimers();
  room = await openRoom();
  screen = await openInstall(room, { loc: 'MCC-1' });
});
afterEach(() => void vi.useRealTimers());

const manager = () => room.open('install', { role: 'manager' });
const installed = (k: string) => screen.F.byK.get(k)!.d;

describe('polls', () => {
  it("bring a colleague's change from before the user's own tap, and count only that", async () => {
    // Taken from the end of the list, away from the current row on which `mark` lands; the user's
    // own tap must not raise the count above 1.
    const { k } = screen.F.rows.findLast((row) => !row.d)!;
    await manager().call('done', { k, done: 1, expect: 0 });
    screen.mark(true, false);
    await pass(30_000);
    expect([installed(k), screen.toasts]).toEqual([1, ['Installed by others just now: 1']]);
  });

  it.each(['items', 'item'])(
    '%s, asked before a tap and answered after its verdict, undoes nothing',
    async (action) => {
      const { k } = screen.cur()!;
      // The note gives the poll a change of this row to bring, still as not installed.
      await manager().call('note', { k, text: 'Look', issue: 0, aid: 0, pp: 0, px: -1, py: -1, cguid: 'a' });
      const release = holdAnswer(screen, action);
      void (action === 'item' ? screen.loadDet(k) : screen.poll(true));
      await pass();
      screen.mark(true, false);
      await release();
      expect([installed(k), screen.F.Q]).toEqual([1, []]);
    },
  );

  it('fetch a row again that they had to pass over while its tap travelled', async () => {
    const { k } = screen.cur()!;
    const release = holdAnswer(screen, 'done');
    screen.mark(true, false);
    await pass();
    await manager().call('done', { k, done: 0, expect: 1 });
    // The tap is still queued, so this poll passes over the row and `applyItems` leaves `F.rev`
    // where it was. If the revision moved on, the poll after the verdict would no longer be given
    // the colleague's 0.
    await screen.poll(true);
    await release();
    expect(installed(k)).toBe(1);
    await screen.poll(true);
    expect(installed(k)).toBe(0);
  });

  it("bring the other panels' counts and what the source strip tells", async () => {
    const told: unknown[] = [];
    screen.on('panelsLoaded', (src) => told.push(src?.sub?.client));
    const { done } = screen.panelOf('MDB')!;
    const { rows = [] } = await manager().call('items', { loc: 'MDB' });
    await manager().call('done', { k: rows.find(({ d }) => !d)!.k, done: 1, expect: 0 });
    await pass(30_000);
    expect([screen.panelOf('MDB')!.done, told]).toEqual([done + 1, ['approved']]);
  });

  it('wait while the page is hidden, and go one at a time', async () => {
    await pass(1000);
    const calls = recordCalls(screen);
    screen.F.hidden = true;
    await pass(60_000);
    holdAnswer(screen, 'items');
    // The first push starts a poll that hangs on the held answer, the second only sets
    // `pollAgain`, and `constructor` is not an own key of the handlers. So one `items` and one
    // `pending` go out.
    for (const push of ['live', 'live', 'constructor']) screen.onPush(push, '{}');
    expect(calls).toEqual([
      ['items', { loc: 'MCC-1', since: screen.F.rev, bg: 1 }],
      ['pending', {}],
    ]);
  });
});

describe('opening a panel', () => {
  it('takes the first that is not complete when the one asked for is unknown', async () => {
    await screen.start('nowhere', '');
    expect(screen.F.loc).toBe(screen.F.panels.find(({ complete }) => !complete)!.loc);
  });

  it('drops what was asked before, also after A → B → A, and keeps a tap whose verdict came meanwhile', async () => {
    const { k } = screen.cur()!;
    const releaseOld = holdAnswer(screen, 'items');
    // Aims at the last row, so its late answer would move the user off `k` if `openings` did not
    // void it.
    void screen.start('MCC-1', screen.F.rows.at(-1)!.k);
    await pass();
    await screen.start('MCC-1', k);
    screen.phone.trouble = 'fail';
    screen.mark(true, false);
    await pass();
    screen.phone.trouble = '';
    await screen.start('MDB', '');
    const releaseNew = holdAnswer(screen, 'items');
    void screen.start('MCC-1', k);
    // The verdict comes here, while an answer asked before it is held; `newerThan` then lays the
    // screen's own row over the one in that answer.
    await pass(1000);
    expect(screen.F.Q).toEqual([]);
    await releaseNew();
    await releaseOld();
    expect([screen.cur()!.k, installed(k)]).toEqual([k, 1]);
  });

  it('tells why it failed, and Try again opens what was asked for', async () => {
    screen.phone.trouble = 'fail';
    await screen.start('MDB', 'MDB/F1');
    expect(screen.F.failure).toEqual({ text: 'The server could not do this.', retry: true });
    screen.phone.trouble = '';
    // Nothing was loaded, so `placeNow` gives back `wanted`, the place of the failed opening.
    await screen.restart();
    expect([screen.F.failure, screen.cur()!.k]).toEqual([null, 'MDB/F1']);
  });
});

it.each(['the strip', 'a poll', 'a whole read'])(
  'another source, told by %s, sets the submittal',
  async (by) => {
    const changed = vi.fn();
    screen.on('sourceChanged', changed);
    // Moves off the row the screen opened at, so that ending at `k` shows that the place was kept.
    screen.go(1, false);
    const { k } = screen.cur()!;
    expect(screen.F.aid).not.toBe(NEWER_SUBMITTAL);
    await manager().call('source', { aid: NEWER_SUBMITTAL, run3d: 0, runw: 0 });
    if (by === 'the strip') void screen.switchSource();
    else screen.onPush(by === 'a poll' ? 'live' : 'conflict', {});
    await pass();
    // One event only: `forgetSource` empties `source`, so the panels answer of the reopening has
    // nothing to differ from.
    expect([screen.F.aid, screen.cur()!.k, changed.mock.calls.length]).toEqual([NEWER_SUBMITTAL, k, 1]);
  },
);

it.each([
  // The run of October has only the first two panels, and not -Q12.
  ['its panel', 'MCC-2', '', { panel: 'MCC-2' }],
  ['its item', 'MCC-1', 'MCC-1/Q12', { item: '-Q12' }],
])(
  'another source without %s is told, and nothing is marked before that was read',
  async (_, loc, k, gone) => {
    await screen.start(loc, k);
    const before = screen.cur()!.k;
    const choose = async (run3d: number) => {
      await manager().call('source', { aid: 0, run3d, runw: 0 });
      screen.onPush('live', {});
      await pass();
    };
    await choose(846);
    // While `F.gone` is set, `placeNow` returns `wanted`, so a further whole read neither clears
    // the notice nor forgets the place to go back to.
    await screen.pollWhole();
    expect(screen.F.gone).toEqual(gone);
    screen.mark(true, false);
    expect(screen.F.Q).toEqual([]);

    await choose(871);
    expect([screen.F.gone, screen.cur()!.k]).toEqual([null, before]);
  },
);

it('a panel that another source no longer has is told when it is chosen, or when the page is opened at it', async () => {
  await manager().call('source', { aid: 0, run3d: 846, runw: 0 });
  await screen.start('MCC-2', '');
  expect(screen.F.gone).toEqual({ panel: 'MCC-2' });

  const opened = await openInstall(room, { loc: 'MCC-2', k: 'MCC-2/Q1' });
  expect([opened.F.loc, opened.F.gone]).toEqual(['MDB', { panel: 'MCC-2' }]);
  opened.mark(true, false);
  expect(opened.F.Q).toEqual([]);
  // An item alone may have gone: the screen is opened at the next one.
  expect((await openInstall(room, { loc: 'MCC-1', k: 'MCC-1/Q12' })).F.gone).toBeNull();
  expect((await openInstall(room)).F.gone).toBeNull();
});

// x is installed, o is open.
it.each([
  ['oxo', 0, 'all', false, 1, false, 2],
  ['oxo', 0, 'all', true, 1, false, 1],
  ['oxo', 0, 'all', true, 1, true, 2],
  ['oxo', 0, 'open', true, -1, false, 2],
  ['oxo', 2, 'done', false, 1, false, 1],
  ['oxx', 0, 'all', false, 1, false, 0],
  ['ooo', 1, 'done', false, 1, false, 'No item in this filter.'],
  ['xxx', 1, 'all', false, 1, false, 'finished'],
  ['xxx', 1, 'done', false, 1, true, 'finished'],
] as const)(
  '%s at %i, filter %s, include %s: go(%i, %s) gives %s',
  (items, i, flt, inc, way, openOnly, result) => {
    screen.setRows([...items].map((item, index) => ({ k: `${index}`, d: item === 'x' ? 1 : 0 })));
    Object.assign(screen.F, { i, flt, inc });
    // Puts the finish among the toasts, so that one expression reads every outcome: a notice, the
    // finish, or else the new index.
    screen.on('finished', () => screen.toasts.push('finished'));
    screen.go(way, openOnly);
    expect(screen.toasts[0] ?? screen.F.i).toBe(result);
  },
);

it('reads odd rows leniently', () => {
  const odd = { k: 7, d: '0', pn: 'A1', pp: ['3', null], dist: { l: '12.5', r: null }, size: 'x', tag: {} };
  const rows = readRows([
    null,
    'text',
    {},
    odd,
    { k: 'hole', punch: { shape: 'circle', w: 0, h: 2, c: {} } },
  ]);
  // The lengths must match too, so this also shows that null, the text and the row without a key
  // are dropped. A punch of width 0 goes, but its row stays.
  expect(rows).toMatchObject([
    { k: '7', d: 0, pn: ['A1'], pp: [3], dist: { l: 12.5, r: undefined }, size: [], tag: '' },
    { k: 'hole', punch: undefined },
  ]);
});
