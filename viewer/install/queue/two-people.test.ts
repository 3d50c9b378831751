// Two people tap on the same panels for hours while the network does its worst. After each hundred taps comes a calm
// minute; then both screens show what the server has, and each tap was stored or named as refused.
import { afterEach, expect, it, vi } from 'vitest';
import { type InstallScreen, type Line, openInstall, pass } from '../../../devapp/testing/install-screen.ts';
import { openRoom } from '../../../devapp/testing/room.ts';
import { tagOf } from '../base/names.ts';
import type { InstallRow } from '../record.ts';

interface Tap {
  eid: number;
  k: string;
  on: boolean;
}

/** Every tap that reached the server, also from the app's offline queue, and whether it left the row as asked. */
const arrived = vi.hoisted(() => [] as (Tap & { stored: boolean })[]);

vi.mock('../../../devapp/server/done-list.ts', async (original) => {
  const real = await original<typeof import('../../../devapp/server/done-list.ts')>();
  const applyTap: typeof real.applyTap = (list, tap, ctx) => {
    const answer = real.applyTap(list, tap, ctx);
    const { eid } = ctx.person;
    const stored = answer.row?.d === tap.done && (!tap.done || answer.row.be === eid);
    arrived.push({ eid, k: tap.k, on: tap.done === 1, stored });
    return answer;
  };
  // The stand-in asks each of its files for these, and a mock throws at a name that it does not have.
  return { ...real, applyTap, actions: undefined, everyConfig: undefined, ownScreenOnly: undefined };
});

afterEach(() => void vi.useRealTimers());

const ROUNDS = 100;
const TAPS_A_ROUND = 100;
const PANELS = ['MCC-1', 'MCC-2', 'MDB'];

/** Numbers from 0 to 1, the same for the same seed. */
function seeded(seed: number) {
  return () => {
    seed = (Math.imul(seed, 1664525) + 1013904223) >>> 0;
    return seed / 2 ** 32;
  };
}

const sleep = (ms: number) => (ms > 0 ? new Promise((go) => setTimeout(go, ms)) : undefined);
const stateOf = ({ k, d, be, pend }: InstallRow) => `${k} ${d} by ${be || 0}${pend ? ' waits' : ''}`;

it('stores or names each of 10,000 taps, and ends with what the server has', {
  timeout: 300_000,
}, async () => {
  vi.useFakeTimers();
  const random = seeded(Number(process.env.SEED ?? 1));
  const chance = (share: number) => random() < share;
  const oneOf = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)];
  const met = { lost: 0, late: 0, doubled: 0, refused: 0, queued: 0, many: 0, named: 0 };
  function meets(what: keyof typeof met, now: boolean) {
    if (now) met[what]++;
    return now;
  }
  let calm = false;
  let taps: (Tap & { tag: string })[] = [];
  const wronglyRefused: string[] = [];

  function joinIn(screen: InstallScreen) {
    const { F, C } = screen;
    let refusedOnTheWay = false;
    const delay = () => (!calm && meets('late', chance(0.15)) ? random() * 3000 : 0);
    const line: Line = async (action, _ask, send) => {
      await sleep(delay());
      const luck = calm || screen.phone.trouble ? 1 : random();
      if (action.startsWith('done')) {
        meets('many', action === 'done_many');
        refusedOnTheWay = meets('refused', luck < 0.02);
        if (refusedOnTheWay) return { ok: false, code: 'locked', status: 423 };
      }
      if (luck < 0.05) return send('fail');
      if (meets('lost', luck < 0.12)) return send('lost');
      if (meets('doubled', luck < 0.17)) await send();
      const answer = await send();
      meets('queued', !!answer.queued);
      await sleep(delay());
      return answer;
    };
    screen.line = line;
    screen.on('tapped', (row, on) => taps.push({ eid: C.eid, k: row.k, on, tag: tagOf(row) }));
    screen.on('refused', (k) => {
      const last = arrived.findLast((tap) => tap.eid === C.eid && tap.k === k);
      if (last?.stored && !refusedOnTheWay) wronglyRefused.push(k);
    });

    /** One thing that a person, or that person's phone, does. */
    return function act() {
      if (chance(0.03)) screen.phone.trouble = 'offline';
      if (screen.phone.trouble && chance(0.12)) void screen.phone.reconnect();
      if (F.failure) return void screen.restart();
      if (!F.loaded) return;
      if (chance(0.02)) return void screen.start(oneOf(PANELS), '');
      if (chance(0.02)) return screen.chooseGroup(PANELS.filter((loc) => loc !== F.loc && chance(0.4)));
      if (chance(0.02)) return void screen.flush();
      if (chance(0.15)) return screen.onPush('live', {});
      // Both keep to a few items, so that they get in each other's way.
      if (chance(0.6)) screen.goK(oneOf(F.rows.slice(-24)).k);
      const target = screen.undoTarget();
      if (target && (screen.cur()!.d || chance(0.25))) screen.undo(target.k);
      else screen.mark(true, chance(0.3));
    };
  }

  const room = await openRoom();
  const server = room.open('install', { role: 'manager', who: 'Observer' });
  const screens = [
    await openInstall(room, { role: 'technician', loc: 'MCC-1' }),
    await openInstall(room, { role: 'manager', loc: 'MCC-1', queue: 'manual' }),
  ];
  const people = screens.map(joinIn);

  for (let round = 0; round < ROUNDS; round++) {
    calm = false;
    taps = [];
    arrived.length = 0;
    for (const screen of screens) Object.assign(screen, { named: [], toasts: [] });
    while (taps.length < TAPS_A_ROUND) {
      oneOf(people)();
      await pass(chance(0.3) ? 0 : random() * 1500);
    }

    calm = true;
    for (const { phone, F, restart } of screens) {
      await phone.reconnect();
      await phone.call('flush', {});
      await pass(3000);
      if (!F.loaded) await restart();
    }
    await pass(60_000);
    for (const { F, dirty } of screens) {
      const { rows = [] } = await server.call('items', { loc: F.loc });
      expect({ round, rows: F.rows.map(stateOf) }).toEqual({ round, rows: rows.map(stateOf) });
      expect([F.Q.length, F.pend.size, F.pending, F.waiting.size, dirty]).toEqual([0, 0, 0, 0, false]);
    }

    while (screens.some(({ F }) => F.refusals.length > 0)) await pass(4200);
    const stored = arrived.filter((tap) => tap.stored);
    const lost = taps.filter(({ eid, k, on, tag }) => {
      const index = stored.findIndex((tap) => tap.eid === eid && tap.k === k && tap.on === on);
      if (index >= 0) return !stored.splice(index, 1);
      met.named++;
      const { named } = screens.find(({ C }) => C.eid === eid)!;
      const names = named.flatMap(
        (text) => /^(?:Item (.*) was not saved|(.*?)): /.exec(text)?.slice(1) ?? [],
      );
      return !names.some(
        (list) => list === k || list?.split(', ').some((name) => name.split(' · ').at(-1) === tag),
      );
    });
    expect({ round, lost, wronglyRefused }).toEqual({ round, lost: [], wronglyRefused: [] });
  }
  for (const [what, times] of Object.entries(met)) expect(times, what).toBeGreaterThan(100);
});
