// Calls to the app as promises, with their answers and progress reports.
import type { BridgeFailure, ProgressCallback, VaroBridge, VaroHost } from './contract.ts';
import { slotSender } from './slots.ts';

/** The page's side of the calls, and the two callbacks through which the app answers them. */
export interface Calls {
  call: VaroBridge['call'];
  reply(reqId: string, result?: unknown): void;
  progress(reqId: string, text: string, percent: number): void;
}

interface PendingCall {
  // biome-ignore lint/suspicious/noExplicitAny: each call has its own answer type, and only its caller knows it
  settle: (result: any) => void;
  onProgress?: ProgressCallback | null;
}

const NOTHING = new Uint8Array();

/** Turns the app's callbacks into promises that always settle with a result. */
export function openCalls(host: VaroHost | undefined, log: (text: string) => void): Calls {
  const pending = new Map<string, PendingCall>();
  const send = host && slotSender(host);
  let sent = 0;

  return {
    async call(action, data, blobs, onProgress) {
      if (!host || !send) return { ok: false, error: 'No app', code: 'no_app' } as BridgeFailure;
      const id = `r${++sent}_${Date.now()}`;
      const slots: Record<string, string> = {};
      let isComplete = false;
      try {
        for (const [name, value] of Object.entries(blobs ?? {})) {
          slots[name] = `${id}:${name}`;
          await send(slots[name], value);
        }
        isComplete = true;
        return await new Promise((settle) => {
          pending.set(id, { settle, onProgress });
          host.call(id, String(action), JSON.stringify(data ?? {}), JSON.stringify(slots));
        });
      } catch (failure) {
        pending.delete(id);
        // The app would keep what it has got for a call that never comes. To begin a slot anew empties it.
        if (!isComplete) for (const slot of Object.values(slots)) send(slot, NOTHING).catch(() => {});
        const message = failure instanceof Error ? failure.message : String(failure);
        log(`Bridge call ${action} failed: ${message}`);
        return { ok: false, error: message, code: 'bridge' } as BridgeFailure;
      }
    },

    reply(reqId, result) {
      const call = pending.get(reqId);
      if (!call) return;
      pending.delete(reqId);
      call.settle(readReply(result));
    },

    progress(reqId, text, percent) {
      try {
        pending.get(reqId)?.onProgress?.(text, percent);
      } catch {
        // A broken progress line must not reach the app, whose answer is still to come.
      }
    },
  };
}

function readReply(result: unknown): object {
  let answer = result;
  if (typeof result === 'string') {
    try {
      answer = JSON.parse(result);
    } catch {
      return { ok: false, error: result };
    }
  }
  return typeof answer === 'object' && answer ? answer : { ok: false };
}
