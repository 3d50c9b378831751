import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { actionsOf } from './actions.ts';
import { openBridge } from './assembly.ts';
import type { VaroBridge, VaroHost } from './contract.ts';
import { PIECE_BYTES, PIECE_CHARS } from './slots.ts';

/** A host that keeps what it is told, as the app does. */
class Host implements VaroHost {
  lines: string[] = [];
  calls: { id: string; action: string; data: string; slots: string }[] = [];
  /** Every piece in the order in which it came. */
  pieces: { slot: string; text: string }[] = [];
  begun: string[] = [];
  readies = 0;
  ready() {
    this.readies++;
  }
  log(text: string) {
    this.lines.push(text);
  }
  setDirty() {}
  close() {}
  chunkBegin(slot: string) {
    this.begun.push(slot);
  }
  chunkAppend(slot: string, text: string) {
    this.pieces.push({ slot, text });
  }
  call(id: string, action: string, data: string, slots: string) {
    this.calls.push({ id, action, data, slots });
  }
  bytes(slot: string): Buffer {
    const texts = this.pieces.filter((piece) => piece.slot === slot).map((piece) => piece.text);
    return Buffer.from(texts.join(''), 'base64');
  }
}

function page(host?: VaroHost): { win: Window; bridge: VaroBridge } {
  const win = { VaroHost: host, setTimeout, history: { back: vi.fn() } } as unknown as Window;
  return { win, bridge: openBridge(win) };
}

describe('configuration', () => {
  test('waits, and the latest waiting caller gets it once', () => {
    const host = new Host();
    const { win, bridge } = page(host);
    const first = vi.fn();
    const second = vi.fn();
    bridge.onInit(first);
    bridge.onInit(second);
    expect(host.readies).toBe(2);
    win.__varoInit('{"lang":"ar"}');
    win.__varoInit({ lang: 'en' });
    expect(first).not.toHaveBeenCalled();
    expect(second.mock.calls).toEqual([[{ lang: 'ar' }]]);

    const late = vi.fn();
    bridge.onInit(late);
    expect(late.mock.calls).toEqual([[{ lang: 'en' }]]);
    expect(host.readies).toBe(2);
  });

  test.each([['<html>offline</html>'], ['null'], [null], [undefined]])('%j is an empty one', (delivered) => {
    const { win, bridge } = page(new Host());
    const callback = vi.fn();
    bridge.onInit(callback);
    win.__varoInit(delivered);
    expect(callback.mock.calls).toEqual([[{}]]);
  });

  test('without an app goes through whatever wraps __varoInit by then', async () => {
    const { win, bridge } = page();
    const config = new Promise((resolve) => bridge.onInit(resolve));
    const inner = win.__varoInit;
    const seen = vi.fn();
    win.__varoInit = (cfg) => {
      seen(cfg);
      inner(cfg);
    };
    expect(await config).toEqual({ dev: true });
    expect(seen).toHaveBeenCalledWith({ dev: true });
  });

  test('a host that cannot answer is logged', () => {
    const host = new Host();
    host.ready = () => {
      throw new Error('gone');
    };
    page(host).bridge.onInit(() => {});
    expect(host.lines).toEqual(['Error: gone']);
  });
});

describe('calls', () => {
  let host: Host;
  let win: Window;
  let bridge: VaroBridge;
  beforeEach(() => {
    host = new Host();
    ({ win, bridge } = page(host));
  });

  test('replies find their calls in any order, and only once', async () => {
    const first = bridge.call('info', { page: 3 });
    const second = bridge.call('save', null);
    expect(host.calls.map(({ action, data, slots }) => [action, data, slots])).toEqual([
      ['info', '{"page":3}', '{}'],
      ['save', '{}', '{}'],
    ]);
    const [one, two] = host.calls.map((call) => call.id) as [string, string];
    expect(one).toMatch(/^r1_\d+$/);
    expect(two).toMatch(/^r2_\d+$/);
    win.__varoReply('r9_1', { ok: true });
    win.__varoReply(two, '{"ok":true,"n":2}');
    win.__varoReply(two, { ok: false });
    win.__varoReply(one, { ok: true, n: 1 });
    expect(await second).toEqual({ ok: true, n: 2 });
    expect(await first).toEqual({ ok: true, n: 1 });
  });

  test.each([
    ['<!doctype html><p>Sign in', { ok: false, error: '<!doctype html><p>Sign in' }],
    ['null', { ok: false }],
    ['17', { ok: false }],
    [null, { ok: false }],
    [undefined, { ok: false }],
  ])('the reply %j settles as a failure', async (reply, result) => {
    const call = bridge.call('info');
    win.__varoReply(host.calls[0]!.id, reply);
    expect(await call).toEqual(result);
  });

  test('progress reaches its own call until the reply', async () => {
    const onProgress = vi.fn(() => {
      throw new Error('broken bar');
    });
    const call = bridge.call('save', {}, null, onProgress);
    const { id } = host.calls[0]!;
    win.__varoProgress('r9_1', 'other', 1);
    win.__varoProgress(id, 'Sending', 40);
    win.__varoReply(id, { ok: true });
    win.__varoProgress(id, 'late', 100);
    await call;
    expect(onProgress.mock.calls).toEqual([['Sending', 40]]);
  });

  test('a host that throws fails the call, which a later reply cannot change', async () => {
    let id = '';
    host.call = (reqId) => {
      id = reqId;
      throw new Error('Java exception');
    };
    const call = bridge.call('save');
    win.__varoReply(id, { ok: true });
    expect(await call).toEqual({ ok: false, error: 'Java exception', code: 'bridge' });
    expect(host.lines).toEqual(['Bridge call save failed: Java exception']);
  });

  test('without an app every call answers at once', async () => {
    const logged = vi.spyOn(console, 'log').mockImplementation(() => {});
    expect(await page().bridge.call('info', {}, { pdf: new Uint8Array(3) })).toEqual({
      ok: false,
      error: 'No app',
      code: 'no_app',
    });
    expect(logged).not.toHaveBeenCalled();
  });
});

describe('byte values', () => {
  let host: Host;
  let win: Window;
  let bridge: VaroBridge;
  beforeEach(() => {
    host = new Host();
    ({ win, bridge } = page(host));
  });

  const noise = (length: number) => Uint8Array.from({ length }, (_, i) => (i * 31 + (i >> 8)) & 255);

  test.each([
    [0, []],
    [1, [4]],
    [PIECE_BYTES, [PIECE_CHARS]],
    [PIECE_BYTES + 1, [PIECE_CHARS, 4]],
  ])('%i bytes make pieces of %j characters', async (length, lengths) => {
    // A view into a larger buffer: only its own bytes may cross.
    const value = noise(length + 7).subarray(7);
    void bridge.call('share', {}, { pdf: value });
    await vi.waitUntil(() => host.calls.length);
    const { id, slots } = host.calls[0]!;
    expect(JSON.parse(slots)).toEqual({ pdf: `${id}:pdf` });
    expect(host.begun).toEqual([`${id}:pdf`]);
    expect(host.pieces.map((piece) => piece.text.length)).toEqual(lengths);
    expect(host.bytes(`${id}:pdf`).equals(value)).toBe(true);
  });

  test('overlapping calls keep the pieces of one value together', async () => {
    const value = noise(PIECE_BYTES * 2 + 5);
    void bridge.call('share', {}, { a: value, b: value.buffer as ArrayBuffer });
    void bridge.call('share', {}, { c: new Blob([value]) });
    await vi.waitUntil(() => host.calls.length === 2, 10_000);
    const order = host.pieces.map((piece) => piece.slot.split(':')[1]).join('');
    expect(order).toMatch(/^(aaa|bbb|ccc){3}$/);
    expect(order).toMatch(/a.*b/);
    for (const slot of host.begun) expect(host.bytes(slot).equals(value)).toBe(true);
  });

  test('bytes taken away on the road fail the call', async () => {
    const value = noise(PIECE_BYTES * 2);
    host.chunkAppend = () => structuredClone(value.buffer, { transfer: [value.buffer] });
    expect(await bridge.call('share', {}, { pdf: value })).toMatchObject({ ok: false, code: 'bridge' });
    expect(host.calls).toEqual([]);
  });

  test('bytes taken away while another value is sent fail their call too', async () => {
    const [waiting, next] = [noise(9), noise(9)];
    host.chunkAppend = () => {
      for (const { buffer } of [waiting, next])
        if (buffer.byteLength) structuredClone(buffer, { transfer: [buffer] });
    };
    host.call = (id) => win.__varoReply(id, { ok: true });
    const answers = await Promise.all([
      bridge.call('save', {}, { pdf: noise(PIECE_BYTES * 2), next }),
      bridge.call('share', {}, { pdf: waiting }),
    ]);
    expect(answers).toMatchObject([{ code: 'bridge' }, { code: 'bridge' }]);
  });

  test('each value is made when its turn comes; when one fails, the app keeps nothing of the others', async () => {
    const told: string[] = [];
    host.chunkBegin = (slot) => {
      told.push(`begin ${slot.split(':')[1]}`);
      host.pieces = host.pieces.filter((piece) => piece.slot !== slot);
    };
    const made = (name: string, make: () => ArrayBuffer) => ({
      async arrayBuffer() {
        told.push(`make ${name}`);
        return make();
      },
    });
    const answer = await bridge.call(
      'reject',
      {},
      {
        first: made('first', () => noise(5).buffer as ArrayBuffer),
        second: made('second', () => {
          told.push(`${host.pieces.length} sent`);
          throw new Error('No picture');
        }),
        third: made('third', () => new ArrayBuffer(1)),
      },
    );
    expect(answer).toEqual({ ok: false, error: 'No picture', code: 'bridge' });
    await vi.waitUntil(() => host.pieces.length === 0);
    expect(told.slice(0, 5)).toEqual(['make first', 'begin first', 'make second', '1 sent', 'begin first']);
    expect(told).not.toContain('make third');
    expect(host.calls).toEqual([]);
  });

  test('a value that is not bytes fails its call and holds up no other', async () => {
    const broken = bridge.call('share', {}, { pdf: 'text' as unknown as Uint8Array });
    const sound = bridge.call('share', {}, { pdf: noise(3) });
    expect(await broken).toEqual({ ok: false, error: 'Not binary', code: 'bridge' });
    expect(host.lines).toEqual(['Bridge call share failed: Not binary']);
    await vi.waitUntil(() => host.calls.length === 1, 10_000);
    void sound;
  });
});

describe('a list of actions', () => {
  interface Actions {
    count: { ask: { of: string }; answer: { n: number } };
    send: { ask: object; answer: object; bytes: 'pdf' | 'shot' };
  }
  afterEach(() => vi.unstubAllGlobals());

  test('names the fields, and leaves out values that are not there', async () => {
    const host = new Host();
    const { win } = page(host);
    vi.stubGlobal('window', { VaroBridge: openBridge(win) });
    const call = actionsOf<Actions>();
    const answer = call('count', { of: 'marks' });
    win.__varoReply(host.calls[0]!.id, { ok: true, n: 3 });
    const counted = await answer;
    expect(counted.ok && counted.n).toBe(3);
    void call('send', {}, { pdf: new Uint8Array(1), shot: undefined });
    await vi.waitUntil(() => host.calls.length === 2, 10_000);
    expect(Object.keys(JSON.parse(host.calls[1]!.slots))).toEqual(['pdf']);
    // @ts-expect-error a field that the action does not know
    void call('count', { off: 'marks' });
    // @ts-expect-error this action sends no bytes
    void call('count', { of: 'marks' }, { pdf: new Uint8Array(1) });
  });
});
