// Answers that cross taps and each other, against the stand-in's own server and offline queue.
import { afterEach, describe, expect, it, vi } from 'vitest';
import { giveStore } from '../../../devapp/testing/install-screen.ts';
import { openRoom } from '../../../devapp/testing/room.ts';
import { sleep, startWiring, type WiringScreen } from '../../../devapp/testing/wiring-screen.ts';

/**
 * Must match the `every` of the poll in refresh.ts: the tests advance the clock by it to make one
 * refresh fall due.
 */
const REFRESH = 8000;
/**
 * The 20 ms let pending answers settle and stay far below both the refresh and the 4.2 s for which
 * refusals are remembered. Works on fake timers only, so `atWork` has to come first.
 */
const wait = (ms = 20) => vi.advanceTimersByTimeAsync(ms);

afterEach(() => {
  // Has to run while the fake clock is still installed; the poll of the test's screen would
  // otherwise stay on it.
  vi.clearAllTimers();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** A technician on an open wire, and a manager who changes wires behind his back. */
async function atWork(address = {}) {
  const room = await openRoom();
  vi.useFakeTimers();
  const manager = room.open('wiring', { role: 'manager', ...address });
  const me = await startWiring(room.open('wiring', { role: 'technician', ...address }));
  const { k, n } = me.cur()!;
  return {
    me,
    manager,
    k,
    n,
    // `expect` is the opposite of `done`: a Done (1) goes out with 0, an Undo (0) with 1.
    managerSets: (done: 0 | 1, key = k) => manager.call('done', { k: key, done, expect: done ? 0 : 1 }),
    told: () => me.toasts.map(({ text }) => text),
    // A tap that steps on leaves another wire current, so a test that wants to undo the same wire
    // selects it again first. The wire must still be in the list.
    backToIt: () => me.select(me.F.index.get(k)!),
    /** The phone ends the app, and the page is opened again. */
    reopen() {
      // Clearing the timers stops the old page's poll. The line set next never calls `send` and
      // never answers, so nothing that the old page still does can reach the server or change its
      // rows.
      vi.clearAllTimers();
      me.line = () => new Promise(() => {});
      return startWiring(room.open('wiring', { role: 'technician', ...address }));
    },
  };
}

describe('panels wired together', () => {
  it('show a colleague’s Done on one of them that an own tap has followed', async () => {
    const { me, manager } = await atWork({ loc: 'MCC-1' });
    me.F.grp = ['MCC-2'];
    await me.refreshPanels();
    await wait();
    const theirs = me.F.rows.findLast((row) => !row.d && !me.twinOf('MCC-2', row)!.d)!;
    await manager.call('done', { k: me.twinOf('MCC-2', theirs)!.k, done: 1, expect: 0 });
    me.mark(true, true);
    await wait();
    await wait(REFRESH);
    expect(me.twinOf('MCC-2', theirs)!.d).toBe(1);

    // Lets every call through and only records it. Each of the two rounds below contains one
    // refresh, whose `mergeRows` asks for 'wires' once; a third such call would be an extra read.
    const reads = vi.fn((_, send) => send());
    me.line = reads;
    for (const all of [true, false]) {
      me.mark(true, all);
      await wait(REFRESH);
    }
    // Own taps alone are no reason to read it again.
    expect(reads.mock.calls.filter(([action]) => action === 'wires')).toHaveLength(2);
  });
});

describe('a tap', () => {
  it('shows at once, steps on, and counts once while the server counts it too', async () => {
    const { me, k } = await atWork();
    const { done } = me.panelCounts();
    // `hold` keeps back the answer to a call of that action until the returned function is called.
    // An object passed to that function changes what the screen gets.
    const verdict = me.hold('done');
    me.mark(true, false);
    expect([me.rowOf(k)?.d, me.panelCounts().done, me.unsent]).toEqual([1, done + 1, true]);
    // This refresh runs while the wire is in `F.busy`, so `sift` keeps the row as the screen has
    // it, and the total must stay at one more, not two.
    await wait(REFRESH);
    expect(me.cur()).toMatchObject({ d: 0 });
    expect(me.panelCounts().done).toBe(done + 1);
    await verdict();
    expect([me.panelCounts().done, me.unsent]).toEqual([done + 1, false]);
  });

  it('is not undone by a list that was asked for before it and answered after its verdict', async () => {
    const { me, k, managerSets } = await atWork();
    // The two changes leave the wire open but put it among the rows changed since the last read.
    // Without them the answer to `mergeRows` need not contain this wire, and that half of the loop
    // would prove nothing.
    await managerSets(1);
    await managerSets(0);
    for (const read of [me.mergeRows, me.loadRows]) {
      const list = me.hold('wires');
      void read();
      await wait();
      me.select(me.F.index.get(k)!);
      // The first round finds the wire open and marks it done; the second finds it done and undoes
      // it. Each time the late list carries the opposite state.
      const wanted = me.cur()!.d ? 0 : 1;
      me.mark(wanted === 1, false);
      // Once the verdict is in, `F.busy` no longer protects the row. What does is `changedAt`,
      // which is later than the moment the list was asked for.
      await wait();
      await list();
      expect(me.rowOf(k)?.d).toBe(wanted);
    }
  });

  it('does not hide what a colleague did to its wire while it travelled', async () => {
    const { me, k, managerSets } = await atWork();
    const verdict = me.hold('done');
    me.mark(true, false);
    await wait();
    await managerSets(0);
    await wait(REFRESH);
    await verdict();
    expect(me.rowOf(k)?.d).toBe(1);
    // The refresh during the tap kept the row and therefore did not advance `F.wrev`. This one
    // asks from the same old revision, gets the colleague's Undo again, and now nothing holds it
    // back.
    await wait(REFRESH);
    expect(me.rowOf(k)?.d).toBe(0);
  });

  it('that is refused takes the Undo behind it along, and is named once', async () => {
    const { me, k, n, told, backToIt } = await atWork();
    let sent = 0;
    // Counts every call whatever its action, which works because the short wait ends before the
    // next refresh. One call for two taps shows that the Undo was never sent.
    me.line = async () => {
      sent++;
      return { ok: false, error: 'No.' };
    };
    me.mark(true, false);
    backToIt();
    me.mark(false, true);
    await wait();
    expect([sent, me.rowOf(k)?.d, told()]).toEqual([1, 0, [`Wire ${n} was not saved: No.`]]);
  });

  it('whose answer is lost is named, and comes back done without counting as a colleague’s', async () => {
    const { me, k, told } = await atWork();
    me.app.trouble = 'lost';
    me.mark(true, false);
    await wait();
    expect(me.rowOf(k)?.d).toBe(0);
    me.app.trouble = '';
    await wait(REFRESH);
    // The Done comes back under this user's own id, which `mergeRows` leaves out when it counts
    // the work of others. So `F.others` stays 0 and the only toast is the one about the lost
    // answer.
    expect([me.rowOf(k)?.d, me.F.others, told().length]).toEqual([1, 0, 1]);
  });

  it('that a colleague was ahead of leaves the user on the wire that they have reached', async () => {
    const { me, k, managerSets } = await atWork();
    await managerSets(1);
    const list = me.hold('wires');
    me.mark(true, false);
    await wait();
    me.go(1, true);
    const reached = me.cur()!.k;
    const shown = vi.fn();
    me.on('wireShown', shown);
    await list();
    expect([me.cur()?.k, me.rowOf(k)?.by]).toEqual([reached, 'Samir Haddad']);
    // With the same wire still current and its drawn fields unchanged, the new rows must arrive
    // through `rowsChanged`; going through `select` would emit 'wireShown'.
    expect(shown).not.toHaveBeenCalled();
  });

  it('refused after "100% wired" takes that message away and shows the wire', async () => {
    const { me } = await atWork({ wires: 3 });
    while (me.panelCounts().open > 1) {
      me.mark(true, false);
      await wait();
    }
    const { k } = me.cur()!;
    const verdict = me.hold('done');
    me.mark(true, false);
    await wait();
    expect(me.F.notice).toBe('finished');
    await verdict({ ok: false, row: undefined });
    // `go` tries as many steps as there are wires, so the last one lands where it began: with 3
    // wires and position 2, (2 + 3 + 3) % 3 is 2. That is how the only open wire is found again.
    expect([me.F.notice, me.cur()?.k, me.cur()?.d]).toEqual(['', k, 0]);
  });

  it('is named together with those refused just before it', async () => {
    const { me, n, told } = await atWork();
    const verdicts = [me.hold('done'), me.hold('done')];
    me.mark(true, false);
    await wait();
    const second = me.cur()!.n;
    me.mark(true, false);
    // `names` is a Set and lists wires in the order of their refusals, so the expected text needs
    // the first wire's refusal to arrive first. The second toast turns plural because the first
    // name is not forgotten yet.
    for (const verdict of verdicts.reverse()) await verdict({ ok: false, error: 'No.' });
    expect(told().at(-1)).toBe(`Wires ${n}, ${second} were not saved: No.`);
  });
});

/** Plays an app that keeps the taps, shows nothing of them in its lists, and tells only how many wait. */
function bareQueue(screen: WiringScreen) {
  // An object, not a number, so that a test can lower `n` later and the line sees it. Lowering it
  // means that taps have left the phone; as they never reach the server, they look refused.
  const queue = { n: 0 };
  screen.line = async (action, send) => {
    if (action === 'done') return { ok: true, queued: true, n: ++queue.n };
    return action === 'pending' ? { ok: true, n: queue.n } : send();
  };
  return queue;
}

describe('without network', () => {
  it('a Done and its Undo wait, keep the counts right, and settle when they are sent', async () => {
    const { me, k, told, backToIt } = await atWork();
    const counts = me.panelCounts();
    me.app.trouble = 'offline';
    me.mark(true, false);
    await wait();
    backToIt();
    me.mark(false, true);
    await wait(2 * REFRESH);
    expect([me.rowOf(k)?.pend, me.F.pending, me.panelCounts(), me.unsent]).toEqual([1, 2, counts, true]);
    me.app.trouble = '';
    await wait(REFRESH);
    expect([me.rowOf(k)?.pend, me.rowOf(k)?.d, me.F.pending, me.unsent]).toEqual([0, 0, 0, false]);
    // `tapQueued` speaks only when nothing was waiting before, so the Undo adds no second toast.
    // 'Everything is sent.' belongs to `flush`, which is not called here.
    expect(told()).toEqual(['Saved on the phone — it is sent when the network is back.']);
  });

  it('a Done that the server refuses later comes back and is named, while a younger one still waits', async () => {
    const { me, k, n, told } = await atWork();
    const queue = bareQueue(me);
    me.mark(true, false);
    await wait();
    const younger = me.cur()!.k;
    me.mark(true, false);
    await wait(REFRESH);
    expect(me.rowOf(k)).toMatchObject({ d: 1, pend: 1 });
    // The count falls from 2 to 1. `leftThePhone` sorts the youngest first and skips one, which
    // leaves the older tap as sent; the server has its wire open, so it is refused. The younger
    // one is still unsettled and is kept.
    queue.n = 1;
    await wait(REFRESH);
    expect(me.rowOf(k)).toMatchObject({ d: 0, pend: 0 });
    expect(me.rowOf(younger)).toMatchObject({ d: 1, pend: 1 });
    expect(told().at(-1)).toBe(`Wire ${n} was not saved: It could not be saved.`);
  });

  it('an Undo that waits behind its Done is not taken for sent because the server still has the wire open', async () => {
    const { me, k, n, told, backToIt, managerSets } = await atWork();
    const queue = bareQueue(me);
    me.mark(true, false);
    await wait();
    backToIt();
    me.mark(false, true);
    await wait();
    await me.loadRows();
    expect(me.rowOf(k)).toMatchObject({ d: 0, pend: 1 });
    // Makes the server's state (1) differ from the Undo's (0). Had the wire stayed open there,
    // both would agree once the queue is empty, and nothing would be named.
    await managerSets(1);
    queue.n = 0;
    await wait(REFRESH);
    expect([me.rowOf(k)?.d, told().at(-1)]).toEqual([1, `Wire ${n} was not saved: It could not be saved.`]);
  });

  describe('the list in use loses the wire of a Done that waits', () => {
    async function lost() {
      const { me, manager, told } = await atWork({ loc: 'MCC-1' });
      const open = me.F.rows.find(({ f = '', t = '', d }) => !d && /-Q12\b/.test(f + t))!;
      const queue = bareQueue(me);
      const tap = async () => {
        me.select(me.F.index.get(open.k)!);
        me.mark(true, false);
        await wait();
      };
      const choose = async (runw: number) => {
        await manager.call('source', { aid: 0, run3d: 0, runw });
        await wait(2 * REFRESH);
      };
      return {
        me,
        k: open.k,
        queue,
        tap,
        choose,
        told,
        refused: `Wire ${open.n} was not saved: It could not be saved.`,
      };
    }
    // The list of October does not have -Q12.
    const OCTOBER = 851;

    it('so it is named as soon as it has left the phone', async () => {
      const { me, k, queue, tap, choose, told, refused } = await lost();
      await tap();
      await choose(OCTOBER);
      expect([me.rowOf(k), told()]).toEqual([null, expect.not.arrayContaining([refused])]);
      queue.n = 0;
      await wait(2 * REFRESH);
      // Exactly once over two refreshes: the `loadRows` that names the tap also takes it out of
      // `F.unlisted`.
      expect(told().filter((text) => text === refused)).toHaveLength(1);
    });

    it('while the tap is on its way to the queue', async () => {
      const { me, queue, tap, choose, told, refused } = await lost();
      // Keeps the line of `bareQueue`, so that a delayed Done still ends in that queue. The list
      // changes while the row is busy and not yet marked as waiting.
      const { line } = me;
      let arrive = () => {};
      me.line = async (action, send) => {
        if (action === 'done') await new Promise<void>((go) => (arrive = go));
        return line(action, send);
      };
      await tap();
      await choose(OCTOBER);
      arrive();
      await wait(REFRESH);
      expect(told()).not.toContain(refused);
      queue.n = 0;
      await wait(2 * REFRESH);
      expect(told()).toContain(refused);
    });

    it('and has it again, still done and waiting', async () => {
      const { me, k, queue, tap, choose, told, refused } = await lost();
      await tap();
      await choose(OCTOBER);
      await choose(880);
      // The new list has the wire open, but `heldOf` finds the waiting row in `F.unlisted`, and
      // its state is copied over the server's.
      expect(me.rowOf(k)).toMatchObject({ d: 1, pend: 1 });
      queue.n = 0;
      await wait(2 * REFRESH);
      expect([me.rowOf(k)?.d, told().at(-1)]).toEqual([0, refused]);
    });
  });

  it.each([
    [
      'named when its wire has left the list',
      851,
      0,
      ': No answer came from the server. Check what was done before you try again.',
    ],
    ['named when a colleague has marked its wire', 0, 1, ' was not saved: marked by someone else'],
    ['not named when it was saved', 0, 0, ''],
  ])(
    'a Done that waited as the phone ended the app is, at the next opening, %s',
    async (_, runw, marked, why) => {
      giveStore();
      const { me, manager, managerSets, reopen } = await atWork({ loc: 'MCC-1' });
      const open = me.F.rows.find(({ f = '', t = '', d }) => !d && /-Q12\b/.test(f + t))!;
      me.app.trouble = 'offline';
      me.select(me.F.index.get(open.k)!);
      me.mark(true, false);
      await wait();
      if (runw) await manager.call('source', { aid: 0, run3d: 0, runw });
      if (marked) await managerSets(1, open.k);
      const told = [];
      // The first opening settles the recalled tap and stores the waiting wires without it, so the
      // second has nothing to tell.
      for (const _ of [1, 2]) {
        const { toasts } = await reopen();
        await wait(2 * REFRESH);
        told.push(toasts.map(({ text }) => text));
      }
      expect(told).toEqual([why ? [`Wire ${open.n}${why}`] : [], []]);
    },
  );

  it('a count from before a tap does not give that tap up', async () => {
    const { me, k } = await atWork();
    me.app.trouble = 'offline';
    const count = me.hold('pending');
    await wait(REFRESH);
    me.mark(true, false);
    await wait();
    // The count was asked for before the tap was queued, so `takeCount` leaves `F.pending` alone,
    // and `leftThePhone` passes over rows changed after the asking.
    await count();
    expect([me.F.pending, me.rowOf(k)?.pend, me.leftThePhone()]).toEqual([1, 1, []]);
  });

  it('sending by hand keeps the count when it fails, and says so', async () => {
    const { me, k } = await atWork({ queue: 'manual' });
    me.app.trouble = 'offline';
    me.mark(true, false);
    await wait();
    const outcomes = [];
    for (const trouble of ['offline', 'fail', ''] as const) {
      me.app.trouble = trouble;
      await me.flush();
      outcomes.push([me.F.pending, me.rowOf(k)?.pend, me.toasts.at(-1)]);
    }
    expect(outcomes).toEqual([
      [1, 1, { text: 'Still no network.', kind: 'warn' }],
      [1, 1, { text: 'The server could not do this.', kind: 'warn' }],
      [0, 0, { text: 'Everything is sent.', kind: 'ok' }],
    ]);
  });
});

describe('the list', () => {
  it('tells how many wires others have done', async () => {
    const { me, k, managerSets, told } = await atWork();
    await managerSets(1);
    await wait(REFRESH);
    await managerSets(1, me.F.rows.find(({ d }) => !d)!.k);
    await wait(REFRESH);
    expect(told()).toEqual([
      '1 wire done by others since you opened',
      '2 wires done by others since you opened',
    ]);
    // Merged rows never move the user: the wire stays current although a colleague has finished
    // it.
    expect(me.cur()).toMatchObject({ k, d: 1 });
  });

  it('takes the later of two whole reads, whichever answers first', async () => {
    const { me, k, managerSets } = await atWork();
    const older = me.hold('wires');
    void me.loadRows();
    await wait();
    await managerSets(1);
    await me.loadRows();
    await older();
    expect(me.rowOf(k)?.d).toBe(1);
  });

  it('arrives after a switch of the source although every read takes longer than a refresh', async () => {
    const { me } = await atWork();
    // A read takes 20 s and a refresh comes every 8 s, so newer reads are under way when the first
    // answers. It is still taken, because only a list that has arrived voids older ones.
    me.line = (action, send) => (action === 'wires' ? sleep(2.5 * REFRESH).then(send) : send());
    void me.sourceSwitched();
    await wait(3 * REFRESH);
    expect(me.F.stale).toBe('');
  });

  it('stays in use when reading it again fails, and is read at the next refresh', async () => {
    const { me, k } = await atWork();
    me.app.trouble = 'fail';
    await me.loadRows();
    expect([me.F.notice, me.cur()?.k]).toEqual(['', k]);
    me.app.trouble = '';
    const read = vi.fn();
    me.on('listRead', read);
    await wait(2 * REFRESH);
    // The first refresh reads the whole list and clears `F.stale`; the second then merges only.
    expect(read).toHaveBeenCalledOnce();
  });

  it.each([
    ['submittal', { submittal: { archiver_id: 999 } }],
    ['wire list', { src: { run: { at: 'tomorrow' } } }],
  ])('forgets what it knew when a refresh names another %s, and drops older answers', async (_, changed) => {
    const { me, k } = await atWork();
    const heard: string[] = [];
    for (const event of ['sourceChanged', 'wireShown'] as const) me.on(event, () => heard.push(event));
    me.F.paths.set(1, { list: [], busy: false, again: false });
    me.F.endPages.set(`${k}|f`, { st: 'none' });
    const panels = me.hold('panels');
    await wait(REFRESH);
    // Set only now because a refresh awaits `mergeRows` before it asks for the panels: an earlier
    // hold would have caught that read, and the panels would not have been asked for.
    const older = me.hold('wires');
    void me.mergeRows();
    await panels(changed);
    await older({ rows: [{ ...me.cur(), n: 'old' }] });
    expect(heard).toEqual(['sourceChanged', 'wireShown']);
    expect([me.F.paths.size, me.F.endPages.size, me.cur()?.k]).toEqual([0, 0, k]);
    expect(me.cur()?.n).not.toBe('old');
  });

  it('without the wire that was open says so, takes no Done before that was read, and returns to it', async () => {
    const { me, manager } = await atWork({ loc: 'MCC-1' });
    const open = me.F.rows.find(({ f = '', t = '', d }) => !d && /-Q12\b/.test(f + t))!;
    me.select(me.F.index.get(open.k)!);
    const choose = async (runw: number) => {
      await manager.call('source', { aid: 0, run3d: 0, runw });
      await wait(2 * REFRESH);
    };
    // The list of October does not have -Q12.
    await choose(851);
    const shown = me.cur()!.k;
    expect([me.F.gone?.k, shown]).toEqual([open.k, expect.not.stringMatching(open.k)]);
    // While `F.gone` is set the tap must change nothing, since the user may not have noticed that
    // another wire is shown.
    me.mark(true, false);
    expect([me.cur()!.k, me.rowOf(shown)!.d]).toEqual([shown, 0]);
    await choose(880);
    expect([me.F.gone, me.cur()!.k]).toEqual([null, open.k]);
  });

  it('reads rows of any shape', async () => {
    const { me } = await atWork();
    const list = me.hold('wires');
    void me.loadRows();
    await list({
      rows: [
        null,
        7,
        { n: 'no key' },
        { k: 5, n: 10, d: '1', pp: '3', fn: 'x' },
        { k: 5 },
        { k: 'b', n: 9, pp: -1 },
      ],
      path_order: 'none',
    });
    // Entries without a key are dropped and the first of two equal keys wins. Numbers sort by
    // value, 9 before 10, although they become text.
    expect(me.F.rows).toMatchObject([
      { k: 'b', n: '9', pp: 0, d: 0 },
      { k: '5', n: '10', pp: 3, d: 1, fn: [] },
    ]);
    expect(me.cur()?.k).toBe('b');
  });
});
