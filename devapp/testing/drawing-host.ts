// The drawing tool's host object in Node.js, over the stand-in's real server paths. Answers can be held back or changed.
import { vi } from 'vitest';
import { noVerdict } from '../../viewer/kit/failure.ts';
import type { ApiOptions, ApiResult, Host } from '../../viewer/pdraw/base/host.ts';
import { flushSymbols } from '../../viewer/pdraw/drawing/loaders.ts';
import type { Trouble } from '../server/troubles.ts';
import { openRoom } from './room.ts';
import './drawing.ts';

type Address = Record<string, string | number>;

/** `address` is what the page's address would hold: `role`, `lang` … A colleague comes into the same room. */
export async function hostInRoom(address: Address = {}, among = openRoom()) {
  flushSymbols();
  const room = await among;
  const screen = room.open('pdraw', address);
  const calls: { path: string; body?: Record<string, unknown> }[] = [];
  const toasts: string[] = [];
  const gates = new Map<string, (send: (trouble?: Trouble) => Promise<object>) => Promise<object>>();

  async function api(path: string, { method = 'GET', body }: ApiOptions = {}) {
    const text = body && JSON.stringify(body);
    const [name] = path.replace('/paneldraw/', '').split('?');
    calls.push({ path: name, body: text && JSON.parse(text) });
    const send = async (trouble?: Trouble) => {
      const answer = await screen.call('api', { path, method, body: text }, trouble);
      return noVerdict(answer) ? { ...answer, noAnswer: true } : answer;
    };
    const gate = gates.get(name);
    gates.delete(name);
    return (gate ? gate(send) : send()) as Promise<ApiResult>;
  }

  function answerNext(path: string, answer: object, after = 0): void {
    gates.set(path, async (send) => {
      if (!after) return answer;
      answerNext(path, answer, after - 1);
      return send();
    });
  }

  function holdNext(path: string, held: (release: () => void) => void, after: number): void {
    gates.set(path, async (send) => {
      if (after) holdNext(path, held, after - 1);
      const answer = await send();
      return after ? answer : new Promise((resolve) => held(() => resolve(answer)));
    });
  }

  const host = {
    lang: String(address.lang ?? 'en'),
    api,
    toast: (text: string, kind?: string) => void toasts.push(`${kind}: ${text}`),
    confirm: vi.fn<Host['confirm']>((_, yes) => yes()),
    loadPdfLib: vi.fn(async () => ({})),
    onDrawingChanged: vi.fn(),
  };
  return {
    host: host as typeof host & Host,
    colleague: (who: string) => hostInRoom({ ...address, who }, Promise.resolve(room)),
    /** Each as "kind: text". */
    toasts,
    /** Paths without "/paneldraw/" and without their query, here and below. */
    calls,
    sent: (path: string) => calls.filter((call) => call.path === path).map(({ body }) => body!),
    /** The next call of the path, or one `after` it, gets this answer and does not reach the server. */
    answerNext,
    /** The server acts on the next call of the path, unless it is "offline", and its answer is lost in this form. */
    loseNext: (path: string, trouble: Trouble = 'lost') => void gates.set(path, (send) => send(trouble)),
    /**
     * Settles when the server has answered the next call of the path, or one `after` it, with the function that lets the
     * answer through.
     */
    hold: (path: string, after = 0) => new Promise<() => void>((held) => holdNext(path, held, after)),
  };
}
