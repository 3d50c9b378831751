// Wire one by one without its page, for tests in Node.js under fake timers: the real list and taps, on one phone.
import { vi } from 'vitest';
import type { BridgeResult } from '../../viewer/bridge/contract.ts';
import type { WiringActions } from '../../viewer/wiring/actions.ts';
import type { ScreenInRoom } from './room.ts';

export type Action = keyof WiringActions;
export type Answer = BridgeResult<object>;

/** What lies between the screen and the app. `send` hands the request over. */
export type Line = (action: Action, send: () => Promise<Answer>) => Promise<Answer>;

export const sleep = (ms: number) => new Promise((wake) => setTimeout(wake, ms));

/** Starts the screen. Each one has modules, and so a state, of its own: start one after the other. */
export async function startWiring(app: ScreenInRoom<WiringActions>) {
  const toasts: { text: string; kind: string }[] = [];
  const outside = { line: ((_, send) => send()) as Line, unsent: false };
  const page = { hidden: false, addEventListener() {}, removeEventListener() {}, createTreeWalker() {} };
  vi.stubGlobal('document', page);
  vi.stubGlobal('requestAnimationFrame', (run: () => void) => setTimeout(run, 16));
  vi.resetModules();
  vi.doMock('../../viewer/wiring/base/app.ts', () => ({
    call: (action: Action, ask: never) => outside.line(action, () => app.call(action, ask)),
    haptic() {},
    setUnsent: (_: string, any: boolean) => (outside.unsent = any),
  }));
  vi.doMock('../../viewer/wiring/base/page.ts', () => ({
    toast: (text: string, kind = '') => toasts.push({ text: text.replace(/[\u2066-\u2069]/g, ''), kind }),
    fx() {},
  }));
  const screen = Object.assign(outside, {
    app,
    toasts,
    ...(await import('../../viewer/wiring/state.ts')),
    ...(await import('../../viewer/wiring/events.ts')),
    ...(await import('../../viewer/wiring/list/rows.ts')),
    ...(await import('../../viewer/wiring/list/wires.ts')),
    ...(await import('../../viewer/wiring/list/stepping.ts')),
    ...(await import('../../viewer/wiring/list/panels.ts')),
    ...(await import('../../viewer/wiring/list/queue.ts')),
    ...(await import('../../viewer/wiring/list/refresh.ts')),
    ...(await import('../../viewer/wiring/done/taps.ts')),
    /** Holds back the next answer to an action. The function lets it go, with these fields changed. */
    hold(held: Action) {
      const { line } = outside;
      let release = (_changed: object) => {};
      const released = new Promise<object>((go) => (release = go));
      let armed = true;
      outside.line = async (action, send) => {
        if (!armed || action !== held) return line(action, send);
        armed = false;
        return { ...(await send()), ...(await released) };
      };
      return async (changed = {}) => {
        release(changed);
        await vi.advanceTimersByTimeAsync(0);
      };
    },
  });
  Object.assign(screen.C, await app.config());
  Object.assign(screen.F, { loc: screen.C.loc, aid: screen.C.archiverId });
  await screen.start();
  return screen;
}

export type WiringScreen = Awaited<ReturnType<typeof startWiring>>;
