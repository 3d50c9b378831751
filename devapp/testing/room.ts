// The stand-in without browser and HTTP: the real services and the app's offline queue, for tests in Node.js.
//
//   const room = await openRoom();
//   const omar = room.open('install', { role: 'technician' }, (name, data) => screen.push(name, data));
//   omar.trouble = 'offline';
//   await omar.call('done', { k: 'MDB/F1', done: 1, expect: 0 });   // { ok: true, queued: true, n: 1 }
//   await omar.reconnect();                                        // the queue is sent, the pushes come
import { beforeAll } from 'vitest';
import type { BridgeResult } from '../../viewer/bridge/contract.ts';
import type { InstallActions } from '../../viewer/install/actions.ts';
import type { Layout3dActions } from '../../viewer/layout3d/actions.ts';
import type { OfficeActions } from '../../viewer/office/actions.ts';
import type { DrawingActions } from '../../viewer/pdraw/actions.ts';
import type { SubmittalActions } from '../../viewer/submittal/actions.ts';
import type { WiringActions } from '../../viewer/wiring/actions.ts';
import type { SourceActions } from '../../viewer/wsrc/record.ts';
import type { ServerActions } from '../server/office/codoc.ts';
import type { ComputerActions } from '../server/office/folders.ts';
import { answerCall, networkBack, type Push, takePushes } from '../server/offline.ts';
import { personOf } from '../server/people.ts';
import { LiveRoom } from '../server/rooms.ts';
import { configuration, loadServices } from '../server/services.ts';
import { deliver, type Trouble } from '../server/troubles.ts';
import type { Context, Device, FileKind, Room } from '../server/types.ts';

interface ScreenActions {
  install: InstallActions & SourceActions;
  wiring: WiringActions & SourceActions;
  layout3d: Layout3dActions;
  submittal: SubmittalActions;
  pdraw: DrawingActions;
  office: OfficeActions & ComputerActions & ServerActions;
}

type Field<Action, Name extends string> = Action extends Record<Name, infer Value> ? Value : never;

/** A screen on somebody's phone. One person's screens share that person's offline queue. */
export interface ScreenInRoom<Actions> {
  /** What goes wrong with every call from now on. */
  trouble: Trouble | '';
  /** What the app does outside the page; a test may replace a member. */
  device: Device;
  config(): Promise<object>;
  /** The byte values that travel with every call from now on, by their slots' names. */
  slots: Record<string, Uint8Array>;
  /** The bytes at an address of the app's local origin; undefined where it has none. */
  read(address: string | undefined): Promise<Uint8Array | undefined>;
  /**
   * `trouble` holds for this call alone. The server acts at once; "slow" and "late" answers wait on `setTimeout`,
   * a "silent" one never comes.
   */
  call<Name extends keyof Actions & string>(
    action: Name,
    ask: Field<Actions[Name], 'ask'>,
    trouble?: Trouble | '',
  ): Promise<BridgeResult<Field<Actions[Name], 'answer'> & object>>;
  /** Ends the trouble; the app notices and sends its queue. Any call with network does that too. */
  reconnect(): Promise<void>;
}

const idleDevice: Device = {
  openScreen: async () => {},
  share: async () => true,
  pickFile: async () => null,
  openUrl: async () => {},
  minimize: async () => {},
  haptic: async () => {},
};

/** Loaded once, also for a test that resets its modules, and before the first: it takes longer than a test may. */
let loaded: ReturnType<typeof loadServices> | undefined;

beforeAll(async () => {
  await (loaded ??= loadServices());
});

const overTheWire = <T>(value: T): T => JSON.parse(JSON.stringify(value));

/** A room as on the first day. Its clock is `Date.now`, which fake timers move, unless `now` is given. */
export async function openRoom({ sample = 'plain' as Room['sample'], now = () => Date.now() } = {}) {
  const services = await (loaded ??= loadServices());
  const room = new LiveRoom('test', sample);
  let calls = 0;
  let windows = 0;

  /** `address` holds what a page's address would: `role`, `who`, `lang`, `items` … The colleague is off unless it says so. */
  function open<Screen extends keyof ScreenActions>(
    screen: Screen,
    address: Record<string, string | number> = {},
    onPush: (...push: Push) => void = () => {},
  ): ScreenInRoom<ScreenActions[Screen]> {
    const own = { colleague: 'off', window: `${++windows}` };
    const query = new URLSearchParams({ ...own, ...address } as Record<string, string>);
    const ctx: Context = {
      room,
      person: personOf(query),
      screen,
      query,
      bytes: (name) => {
        if (!opened.slots[name]) throw new Error(`The call brought no bytes named ${name}`);
        return opened.slots[name];
      },
      brought: (name) => name in opened.slots,
      progress: () => {},
      now,
      address: (kind, key) => `/${kind}/${encodeURIComponent(key)}`,
      origin: '',
      device: { ...idleDevice },
    };
    const push = () => {
      for (const one of takePushes(ctx)) onPush(...one);
    };
    const opened: ScreenInRoom<ScreenActions[Screen]> = {
      trouble: '',
      device: ctx.device,
      config: () => configuration(services, ctx),
      slots: {},
      async read(address = '') {
        const [, kind, key] = address.split('/');
        return (await services.get(screen)?.files?.[kind as FileKind]?.(decodeURIComponent(key), ctx))?.bytes;
      },
      async call(action, ask, trouble = opened.trouble) {
        const answer = await answerCall(services, action, overTheWire(ask), ctx, trouble);
        const { delay, replies } = deliver(trouble, overTheWire(answer), ++calls);
        push();
        if (delay > 0) await new Promise((go) => setTimeout(go, delay));
        if (replies.length === 0) return new Promise(() => {});
        const [reply] = replies;
        return (typeof reply === 'string' ? { ok: false, error: reply } : reply) as never;
      },
      async reconnect() {
        opened.trouble = '';
        await networkBack(services, ctx);
        push();
      },
    };
    return opened;
  }

  return { open };
}
