/*
 * Taps Installed and Undo on an install screen opened against a test room, and checks what the
 * user sees, what is sent and what the server ends with. Each test starts with a new room and
 * screen on a fake clock. The tests make trouble by replacing screen.line, which sits between page
 * and server, by holding an answer, or by setting phone.trouble. They then move time on with
 * pass() and compare rows, queue, counts and the messages collected in screen.named. The trouble
 * has to be in place before the tap, because mark() starts sending at once.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import {
  giveStore,
  holdAnswer,
  type InstallScreen,
  killScreen,
  openInstall,
  pass,
  recordCalls,
  type TestRoom,
} from '../../../devapp/testing/install-screen.ts';
import { openRoom } from '../../../devapp/testing/room.ts';
import { tagOf } from '../base/names.ts';

/**
 * The room outlives a screen: reopen() replaces only the screen, so what the server and the phone
 * hold carries over to the next opening.
 */
let room: TestRoom;
let screen: InstallScreen;
/** The item that is current at the start, and its name. */
let k: string;
let tag: string;

beforeEach(async () => {
  // The fake clock comes before the opening, so that timers started while the screen opens are
  // under the test's control too.
  vi.useFakeTimers();
  giveStore();
  room = await openRoom();
  screen = await openInstall(room, { loc: 'MCC-1' });
  k = screen.cur()!.k;
  tag = tagOf(screen.cur()!);
});
afterEach(() => void vi.useRealTimers());

const colleague = () => room.open('install', { role: 'technician', who: 'Karim' });
/**
 * Asks through a colleague's app, because the screen's own rows show a tap before the server has
 * it.
 */
const onServer = async (key: string) => (await colleague().call('item', { k: key })).row!;
/**
 * Looks the row up at each call: a tap writes a new row object, so one fetched earlier would still
 * show the old state. The default key is also read at each call and follows a k that a nested
 * beforeEach changes.
 */
const shown = (key = k) => screen.F.byK.get(key)!;
/**
 * The prefix takes in done_many as well, so a tap for several panels cannot slip past the
 * comparison.
 */
const taps = (calls: ReturnType<typeof recordCalls>) => calls.filter(([action]) => action.startsWith('done'));

/** The server acts on the next call, and its answer is lost. */
function loseNextAnswer() {
  // The replacement puts the old line back before it sends, so just one call loses its answer,
  // whatever its action, and the retry goes the normal way.
  const { line } = screen;
  screen.line = (_action, _ask, send) => {
    screen.line = line;
    return send('lost');
  };
}

it('shows a tap and the next open item at once, and sends an Installed and its Undo in order', async () => {
  const calls = recordCalls(screen);
  const { done } = screen.counts();
  const release = holdAnswer(screen, 'done');
  screen.mark(true, false);
  expect([shown().d, screen.counts().done, screen.cur()!.d, screen.dirty]).toEqual([1, done + 1, 0, true]);

  // The current item is open by now, so undoTarget() falls back to the user's last installed item,
  // which is k.
  screen.undo(screen.undoTarget()!.k);
  expect(screen.cur()!.k).toBe(k);
  // This hold has to stand before the first answer is released, since the queue sends the Undo as
  // soon as the Installed is settled.
  const releaseUndo = holdAnswer(screen, 'done');
  await release();
  // The answer to the Installed says 1, but the Undo still queued owns the row, so it stays at 0
  // and counts as being saved.
  expect([shown().d, screen.saving(shown())]).toEqual([0, true]);
  await releaseUndo();
  expect([screen.saving(shown()), screen.dirty]).toEqual([false, false]);
  expect(taps(calls)).toEqual([
    ['done', { k, done: 1, expect: 0 }],
    ['done', { k, done: 0, expect: 1 }],
  ]);
});

// The delay is 2 to the power of the failed tries, capped at 30 s: the sixth would be 32 and
// becomes 30.
it('tries again after 1, 2, 4, 8, 16, 30 and 30 s, and starts over at Wait', async () => {
  const times: number[] = [];
  screen.line = (action, _ask, send) => {
    if (action === 'done') times.push(Date.now());
    return send('fail');
  };
  screen.mark(true, false);
  // The tries fall at 0, 1, 3, 7, 15, 31, 61 and 91 s. At 92 s the next is not due before 121 s,
  // so the try at 92 s comes from retryNow(), and the one at 93 s from the delay that is back at 1
  // s.
  await pass(92_000);
  screen.retryNow();
  await pass(1000);
  // slice(1) shifts the list by one, so times[i] is the try before time.
  expect(times.slice(1).map((time, i) => (time - times[i]) / 1000)).toEqual([1, 2, 4, 8, 16, 30, 30, 1, 1]);
});

it('tells an answer without a verdict from a refusal', () => {
  const failed = (fields: object) => ({ ok: false, ...fields });
  // A 503 belongs here even though it carries a code: the tap stays in the queue and is tried
  // again.
  const noVerdict = [
    null,
    ...[{}, { code: 'cancelled' }, { code: 'network' }, { status: 0 }, { code: 'crashed', status: 503 }].map(
      failed,
    ),
  ];
  const verdicts = [{ ok: true }, ...[{ status: 409 }, { row: {} }, { code: 'no_app' }].map(failed)];
  // Comparing the whole filtered list checks both directions: an answer wrongly retried would be
  // extra, and one wrongly taken as final would be absent.
  expect([...noVerdict, ...verdicts].filter(screen.qRetry)).toEqual(noVerdict);
});

describe('a refusal', () => {
  it("drops the item's other taps, names it, and lets the next item's tap through", async () => {
    // This screen still shows the item as open, so its tap goes out with expect: 0 and meets a row
    // that is already 1.
    await colleague().call('done', { k, done: 1, expect: 0 });
    const calls = recordCalls(screen);
    screen.mark(true, false);
    const next = screen.cur()!.k;
    screen.mark(true, false);
    // The queue now holds k, next, k. The refusal of the first takes the third with it, so the
    // server is asked about k only once.
    screen.undo(k);
    await pass(5000);
    expect(taps(calls).map(([, ask]) => ask.k)).toEqual([k, next]);
    // The Undo brought the screen back to k, which is now Karim's. A current item installed by
    // someone else offers no Undo, although the next item is this user's own.
    expect([shown().by, screen.undoTarget()]).toEqual(['Karim', null]);
    expect(screen.named).toEqual([`Item ${tag} was not saved: Somebody else has just changed this.`]);
  });

  it('puts the counts back and names the item after the user has changed the panel', async () => {
    const before = screen.F.panels.map(({ done }) => done);
    screen.chooseGroup(['MCC-2']);
    await pass();
    screen.line = async (action, _ask, send) =>
      action === 'done_many' ? { ok: false, status: 423 } : send();
    const release = holdAnswer(screen, 'done_many');
    screen.mark(true, true);
    await screen.start('MDB', '');
    // Shows that the tap did move the counts and that they survive the change of panel; otherwise
    // the comparison after the refusal would prove nothing.
    expect(screen.F.panels.map(({ done }) => done)).not.toEqual(before);
    await release();
    await pass(5000);
    expect(screen.F.panels.map(({ done }) => done)).toEqual(before);
    expect([screen.F.byK.has(k), screen.named]).toEqual([
      false,
      [`Item ${tag} was not saved: It could not be saved.`],
    ]);
  });

  it('is named in its turn however many come at once, and not while the page is hidden', async () => {
    screen.line = async (action, _ask, send) => (action === 'done' ? { ok: false, status: 423 } : send());
    screen.F.hidden = true;
    for (let tap = 0; tap < 5; tap++) screen.mark(true, false);
    // The names are read before any time passes, because a refused tap leaves the queue.
    const names = new Set(screen.F.Q.map((tap) => tap.tag));
    await pass(20_000);
    expect(screen.named).toEqual([]);
    screen.F.hidden = false;
    // Setting the flag by hand tells nobody, so the test asks for the kept refusals itself.
    screen.showRefusals();
    await pass(20_000);
    expect(screen.named).toEqual(
      [...names].map((name) => `Item ${name} was not saved: It could not be saved.`),
    );
  });

  it('that only answers a retry counts as saved', async () => {
    loseNextAnswer();
    screen.mark(true, false);
    // The retry comes after 1 s and asks with expect: 0 although the first try already made the
    // row 1. That mismatch is the user's own doing and must not be named.
    await pass(2000);
    expect(screen.isMine(shown())).toBe(true);
    loseNextAnswer();
    screen.undo(k);
    await pass(10_000);
    expect([shown().d, screen.F.Q, screen.named]).toEqual([0, [], []]);
  });
});

describe('panels together', () => {
  beforeEach(async () => {
    // Moves to the last open item, which has a twin on MCC-2 and none on MDB, and sets k and tag
    // anew to match.
    screen.goK(screen.F.rows.findLast((row) => !row.d)!.k);
    k = screen.cur()!.k;
    tag = tagOf(screen.cur()!);
    screen.chooseGroup(['MCC-2', 'MDB']);
    await pass();
  });

  it('sends Installed here to one panel, and every Undo to all', async () => {
    const calls = recordCalls(screen);
    // Without `all`, an Installed goes out as a plain done even while a group is chosen; an Undo
    // takes the group regardless.
    screen.mark(true, false);
    expect(screen.twinOf('MCC-2', shown())!.d).toBe(0);
    screen.undo(k);
    await pass();
    expect(taps(calls)).toEqual([
      ['done', { k, done: 1, expect: 0 }],
      ['done_many', { k, done: 0, expect: 1, locs: ['MCC-2', 'MDB'] }],
    ]);
  });

  it.each([false, true])('names a panel that lacks the item; first answer lost: %s', async (lost) => {
    if (lost) loseNextAnswer();
    screen.mark(true, true);
    expect(screen.twinOf('MCC-2', shown())!.d).toBe(1);
    // Leaves room for the lost case, where the retry follows after 1 s and finds MCC-2 already
    // marked. Only MDB may be named then.
    await pass(6000);
    expect(screen.named).toEqual([`${tag} — Not marked on: MDB (the item is not on it)`]);
    const twin = screen.twinOf('MCC-2', shown())!;
    expect([shown().d, twin.d, (await onServer(twin.k)).d]).toEqual([1, 1, 1]);
  });
});

describe('without network', () => {
  beforeEach(async () => {
    screen.phone.trouble = 'offline';
    screen.mark(true, false);
    await pass();
  });

  it('the app keeps the tap until a flush gets through; a flush that fails keeps the count', async () => {
    // The app has taken the tap over, so the page's queue is empty and the screen is not dirty,
    // although the server has nothing yet.
    expect([shown().pend, screen.F.pending, screen.dirty]).toEqual([1, 1, false]);
    for (const trouble of ['offline', 'fail', ''] as const) {
      // Checked before each flush, so the second and third rounds prove that the flush that failed
      // before them kept the tap.
      expect(screen.F.pending).toBe(1);
      screen.phone.trouble = trouble;
      await screen.flush();
    }
    await pass();
    expect(screen.toasts).toEqual([
      'Saved on the phone — it is sent when the network is back.',
      'Still no network.',
      'The server could not do this.',
      'Everything is sent.',
    ]);
    expect([shown().pend, shown().d, screen.F.pending]).toEqual([0, 1, 0]);
  });

  it('the app keeps a tap for several panels as one for each, also when the page ends', async () => {
    screen.phone.trouble = '';
    screen.goK(screen.F.rows.findLast((row) => !row.d)!.k);
    screen.chooseGroup(['MCC-2', 'MDB']);
    await pass();
    screen.phone.trouble = 'offline';
    const installed = screen.cur()!;
    const twin = screen.twinOf('MCC-2', installed)!;
    screen.mark(true, true);
    const next = screen.cur()!.k;
    screen.mark(true, false);
    await pass(5000);
    // The three are the item, its twin on MCC-2 and the next item. MDB adds none, since the item
    // is not on it.
    expect([screen.F.Q, screen.dirty, screen.F.pending]).toEqual([[], false, 3]);
    expect([shown(installed.k).pend, screen.twinOf('MCC-2', installed)!.pend]).toEqual([1, 1]);
    expect(screen.named).toEqual([`${tagOf(installed)} — Not marked on: MDB (the item is not on it)`]);

    // From here on the page gets no answer to anything, as if it had ended, so the app has to
    // deliver the three by itself.
    screen.line = () => new Promise(() => {});
    await screen.phone.reconnect();
    for (const key of [installed.k, twin.k, next]) expect((await onServer(key)).d, key).toBe(1);
  });

  it('also when the user has gone on to another panel; a twin that is refused is named with its panel', async () => {
    screen.phone.trouble = '';
    screen.goK(screen.F.rows.findLast((row) => !row.d)!.k);
    screen.chooseGroup(['MCC-2', 'MDB']);
    await pass();
    screen.phone.trouble = 'offline';
    const installed = screen.cur()!;
    const twin = screen.twinOf('MCC-2', installed)!;
    const release = holdAnswer(screen, 'done_many');
    screen.mark(true, true);
    // The tap is split only when its answer comes, with MCC-2 open by then. The split has to use
    // the twins noted at the time of the tap.
    await screen.start('MCC-2', '');
    await release();
    await screen.start('MCC-1', '');
    expect([screen.F.Q, shown(installed.k).pend]).toEqual([[], 1]);

    await colleague().call('done', { k: twin.k, done: 1, expect: 0 });
    await screen.phone.reconnect();
    await pass(20_000);
    expect(screen.named).toContain(
      `Item MCC-2 · ${tagOf(twin)} was not saved: It waited on the phone and was refused when it was sent.`,
    );
  });

  it('a tap for panels that were never read waits, and lets those on other items pass', async () => {
    // The phone is offline, so the rows of MCC-2 cannot be read and the tap cannot be split into
    // one for each panel.
    screen.chooseGroup(['MCC-2']);
    await pass();
    const all = screen.cur()!.k;
    screen.mark(true, true);
    await pass();
    const others = [1, 2].map(() => {
      const { k: other } = screen.cur()!;
      screen.mark(true, false);
      return other;
    });
    screen.undo(all);
    await pass(500);
    // The Undo waits behind the Installed of the same item, while the two taps on other items have
    // gone past both.
    expect(screen.F.Q.map((tap) => tap.k)).toEqual([all, all]);
    expect(others.map((key) => shown(key).pend)).toEqual([1, 1]);
    await screen.phone.reconnect();
    // Longer than the longest delay of 30 s, so the waiting tap gets its next try within it.
    await pass(60_000);
    expect([screen.F.Q, screen.named, (await onServer(all)).d]).toEqual([[], [], 0]);
    for (const key of others) expect((await onServer(key)).d).toBe(1);
  });

  it('an Undo does not overtake the Installed that waits in the app', async () => {
    // Another room plays the server behind an app that sends a new tap at once, past its queue.
    const direct = await openRoom().then((other) => other.open('install', { role: 'technician' }));
    const order: string[] = [];
    // A flush puts the waiting Installed on the other room's server. If the Undo went first, the
    // Installed would arrive after it and the item would end as installed.
    screen.line = async (action, ask, send) => {
      if (action === 'flush') await direct.call('done', { k, done: 1, expect: 0 });
      if (action === 'flush' || action === 'done') order.push(action);
      return action === 'done' ? { ...(await direct.call('done', ask as never)) } : send();
    };
    screen.phone.trouble = '';
    screen.undo(k);
    await pass();
    expect([order, (await direct.call('item', { k })).row!.d]).toEqual([['flush', 'done'], 0]);
  });

  it.each([
    ['a conflict', 'MCC-1', true],
    ['the falling count alone', 'MCC-1', false],
    ['the falling count, on another panel by now', 'MCC-2', false],
  ])('a tap that is refused later is named after %s', async (_, loc, hearsPushes) => {
    await colleague().call('done', { k, done: 1, expect: 0 });
    if (loc !== screen.F.loc) {
      // The other panel was on the phone already.
      const other = room.open('install', { role: 'technician', queue: 'manual' });
      await other.call('items', { loc });
      await screen.start(loc, '');
    }
    // Leaves the refused item, so that the check at the end can tell whether the refusal moves the
    // user.
    screen.go(1, false);
    const current = screen.cur()!.k;
    screen.hearsPushes = hearsPushes;
    await screen.phone.reconnect();
    // Without pushes only the poll every 30 s can bring the news, hence 35 s.
    await pass(hearsPushes ? 5000 : 35_000);
    expect(screen.named).toContain(
      `Item ${tag} was not saved: It waited on the phone and was refused when it was sent.`,
    );
    expect([screen.cur()!.k, screen.F.waiting.size, screen.F.rows.some(screen.saving)]).toEqual([
      current,
      0,
      false,
    ]);
  });
});

describe('taps with which the phone ended the app', () => {
  /** The phone ends the app, and the page is opened anew. */
  async function reopen(loc = 'MCC-1', address = {}) {
    killScreen(screen);
    screen = await openInstall(room, { loc, ...address });
    // Gives the new page time to compare the remembered taps with the server before its messages
    // are read.
    await pass(20_000);
    return screen.named;
  }
  const notSaved = (...tags: string[]) =>
    `Item ${tags.join(', ')} was not saved: No answer came from the server. Check what was done before you try again.`;

  it.each([
    ['MCC-1', ''],
    ['MDB', 'MCC-1 · '],
  ])('are named at the next opening, also at %s, and only once', async (loc, panel) => {
    // The server has the first, whose answer does not come.
    holdAnswer(screen, 'done');
    // One call travels at a time, so only the first tap reaches the server; the other three never
    // leave the queue and are the ones named.
    const tags = [1, 2, 3, 4].map(() => {
      const item = screen.cur()!;
      screen.mark(true, false);
      return tagOf(item);
    });
    await pass(5000);
    // The second opening begins after the first has finished and has to stay silent, since naming
    // a tap uses it up.
    expect([await reopen(loc), await reopen(loc)]).toEqual([
      [notSaved(...tags.slice(1).map((one) => panel + one))],
      [],
    ]);
  });

  it('are named with their twins, but not when the user has given them up', async () => {
    screen.goK(screen.F.rows.findLast((row) => !row.d)!.k);
    const item = tagOf(screen.cur()!);
    const markAll = async () => {
      screen.chooseGroup(['MCC-2']);
      await pass();
      // Set only after the twins have been read, because this line lets nothing through in either
      // direction.
      screen.line = () => new Promise(() => {});
      screen.mark(true, true);
      await pass();
    };
    await markAll();
    expect(await reopen()).toEqual([notSaved(item), notSaved(`MCC-2 · ${item}`)]);
    await markAll();
    // Emptying the queue also stores the empty list, so the next opening finds nothing to name.
    screen.dropQueue();
    expect(await reopen()).toEqual([]);
  });

  it('one whose request reaches the server only after the opening is not named', async () => {
    let arrive = () => {};
    const arrival = new Promise<void>((go) => (arrive = go));
    // The request waits for arrive() and its answer is thrown away, so it outlives the page that
    // sent it.
    screen.line = async (_action, _ask, send) => {
      await arrival;
      void send();
      return new Promise(() => {});
    };
    screen.mark(true, false);
    await pass();
    killScreen(screen);
    screen = await openInstall(room, { loc: 'MCC-1' });
    await pass(3000);
    // Three seconds after the opening the server still lacks the tap. Naming it already here would
    // be wrong, since it arrives a moment later.
    expect(shown().d).toBe(0);
    arrive();
    await pass(20_000);
    expect([shown().d, screen.named]).toEqual([1, []]);
  });

  it('one that was refused while the page was hidden is named too', async () => {
    await colleague().call('done', { k, done: 1, expect: 0 });
    // While hidden, the page keeps the refusal instead of showing it, and the refusal has to
    // survive the end of the page.
    screen.F.hidden = true;
    screen.mark(true, false);
    await pass(5000);
    const refusal = `Item ${tag} was not saved: Somebody else has just changed this.`;
    expect([await reopen(), await reopen()]).toEqual([[refusal], []]);
  });

  it('an Undo is named whose Installed still waits in the app', async () => {
    screen.phone.trouble = 'offline';
    screen.mark(true, false);
    await pass();
    screen.line = () => new Promise(() => {});
    screen.undo(k);
    await pass();
    // With the manual queue the Installed is still waiting after the opening, so the row shows 1
    // with pend, and only the Undo, which the app never received, is named.
    expect(await reopen('MCC-1', { queue: 'manual' })).toEqual([notSaved(tag)]);
    expect(shown()).toMatchObject({ d: 1, pend: 1 });
  });
});
