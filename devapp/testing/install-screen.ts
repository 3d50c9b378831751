// Install's real list, queue and notes without a page, on a phone in the stand-in's room. Each has a state of its own,
// so that two people can work side by side in one test. The clock has to be a fake one.
import { vi } from 'vitest';
import type { BridgeResult } from '../../viewer/bridge/contract.ts';
import type { openRoom } from './room.ts';

export type TestRoom = Awaited<ReturnType<typeof openRoom>>;
type Ask = Record<string, unknown>;

/** What lies between the screen and the app. `send` hands the call on, with a trouble of the stand-in or without. */
export type Line = (
  action: string,
  ask: Ask,
  send: (trouble?: 'lost' | 'fail') => Promise<BridgeResult>,
) => Promise<BridgeResult>;

async function freshModules(app: object) {
  vi.resetModules();
  vi.doMock('../../viewer/install/base/app.ts', () => app);
  return {
    ...(await import('../../viewer/install/state.ts')),
    ...(await import('../../viewer/install/events.ts')),
    ...(await import('../../viewer/install/base/notices.ts')),
    ...(await import('../../viewer/install/base/preferences.ts')),
    ...(await import('../../viewer/install/list/rows.ts')),
    ...(await import('../../viewer/install/list/details.ts')),
    ...(await import('../../viewer/install/list/stepping.ts')),
    ...(await import('../../viewer/install/list/loading.ts')),
    ...(await import('../../viewer/install/list/pushes.ts')),
    ...(await import('../../viewer/install/queue/identical-panels.ts')),
    ...(await import('../../viewer/install/queue/delivery.ts')),
    ...(await import('../../viewer/install/queue/queue.ts')),
    ...(await import('../../viewer/install/queue/sync.ts')),
    ...(await import('../../viewer/install/notes/writing.ts')),
  };
}

/** Gives the phone's web view a store, which every screen opened after this shares. */
export function giveStore(): void {
  const kept = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => void kept.set(key, text),
    removeItem: (key: string) => void kept.delete(key),
  });
}

/** Ends the screen as the phone does: no answer reaches it any more, and nothing that it would do later happens. */
export function killScreen(screen: InstallScreen): void {
  vi.clearAllTimers();
  screen.line = () => new Promise(() => {});
}

/** A text without its direction marks. */
export const plain = (text: string): string => text.replace(/[\u2066-\u2069]/g, '');

/** Lets so many ms pass, and everything happen that is due by then. */
export const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

/** `address` is a page's: `role`, `who`, `loc` … Settles when the first panel is shown. */
export async function openInstall(room: TestRoom, address: Record<string, string | number> = {}) {
  // Only the haptics go this way.
  vi.stubGlobal('window', { VaroBridge: { call() {} } });
  const outside = {
    line: ((_action, _ask, send) => send()) as Line,
    /** Whether the app's pushes arrive. */
    hearsPushes: true,
    /** The screen has told the app of unsent work. */
    dirty: false,
    toasts: [] as string[],
    /** The refusals that stayed in sight long enough to be read. */
    named: [] as string[],
  };
  const phone = room.open('install', { role: 'technician', ...address }, (name, data) => {
    if (outside.hearsPushes) screen.onPush(name, JSON.stringify(data));
  });
  const unsent = new Set<string>();
  const screen = await freshModules({
    call: (action: string, ask: Ask) =>
      outside.line(action, ask, (trouble) => phone.call(action as never, ask as never, trouble)),
    log(text: string) {
      throw new Error(text);
    },
    setUnsent(reason: string, on: boolean) {
      unsent[on ? 'add' : 'delete'](reason);
      outside.dirty = unsent.size > 0;
    },
  });

  screen.on('toast', (text) => outside.toasts.push(plain(text)));
  const seen = new WeakSet();
  screen.on('refusalsChanged', () => {
    for (const refusal of screen.F.refusals.filter((one) => !seen.has(one))) {
      seen.add(refusal);
      setTimeout(() => screen.F.refusals.includes(refusal) && outside.named.push(plain(refusal.text)), 4000);
    }
  });
  screen.takeConfig(await phone.config());
  await screen.startSync();
  return Object.assign(outside, screen, { phone });
}

export type InstallScreen = Awaited<ReturnType<typeof openInstall>>;

/** Holds back the next answer to an action; the server acts at once. The answered function lets it go. */
export function holdAnswer(screen: InstallScreen, held: string): () => Promise<unknown> {
  const { line } = screen;
  let release = () => {};
  const gate = new Promise<void>((go) => (release = go));
  let taken = false;
  screen.line = async (action, ask, send) => {
    const holds = action === held && !taken;
    taken ||= holds;
    const answer = await line(action, ask, send);
    if (holds) await gate;
    return answer;
  };
  return async () => {
    await pass();
    release();
    return pass();
  };
}

/** From now on notes every call but the haptics. */
export function recordCalls(screen: InstallScreen): [action: string, ask: Ask][] {
  const calls: [string, Ask][] = [];
  const { line } = screen;
  screen.line = (action, ask, send) => {
    calls.push([action, ask]);
    return line(action, ask, send);
  };
  return calls;
}
