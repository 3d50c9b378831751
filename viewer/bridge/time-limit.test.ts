import { expect, it, onTestFinished, vi } from 'vitest';
import type { VaroBridge } from './contract.ts';
import { GIVE_UP_MS, timedActionsOf } from './time-limit.ts';

it('gives up when nothing is heard any more, but not while the person is busy elsewhere', async () => {
  vi.useFakeTimers();
  const reports = new Map<string, (text: string, percent: number) => void>();
  const silent = vi.fn<VaroBridge['call']>((action, _ask, _bytes, report) => {
    reports.set(action, report!);
    return new Promise(() => {});
  });
  vi.stubGlobal('window', { VaroBridge: { call: silent } });
  onTestFinished(() => void vi.useRealTimers().unstubAllGlobals());

  const call = timedActionsOf<Record<'save' | 'attach' | 'share', { ask: object; answer: object }>>({
    openEnded: ['share'],
    pickers: ['attach'],
  });
  const shown: string[] = [];
  const ended: object[] = [];
  for (const action of ['save', 'attach', 'share'] as const) {
    const answer = call(action, {}, null, (text) => shown.push(text));
    void answer.then((given) => ended.push({ action, ...given }));
  }

  await vi.advanceTimersByTimeAsync(GIVE_UP_MS - 1);
  reports.get('save')!('half', 50);
  await vi.advanceTimersByTimeAsync(GIVE_UP_MS - 1);
  expect(ended).toEqual([]);
  await vi.advanceTimersByTimeAsync(1);
  expect(ended).toEqual([{ action: 'save', ok: false, code: 'timeout' }]);

  // The file was chosen at last, and its upload then stops.
  reports.get('attach')!('started', 0);
  reports.get('save')!('much too late', 100);
  await vi.advanceTimersByTimeAsync(10 * GIVE_UP_MS);
  expect(ended.slice(1)).toEqual([{ action: 'attach', ok: false, code: 'timeout' }]);
  expect(shown).toEqual(['half', 'started']);
});

it('counts no time in which the page still makes what it sends', async () => {
  vi.useFakeTimers();
  const wait = () => new Promise((later) => setTimeout(later, GIVE_UP_MS - 1));
  const sending = vi.fn<VaroBridge['call']>(async (_action, _ask, values) => {
    for (const value of Object.values(values!)) await (value as Blob).arrayBuffer();
    await wait();
    return { ok: true } as never;
  });
  vi.stubGlobal('window', { VaroBridge: { call: sending } });
  onTestFinished(() => void vi.useRealTimers().unstubAllGlobals());
  const call = timedActionsOf<{ send: { ask: object; answer: object; bytes: 'a' | 'b' } }>({ openEnded: [] });
  const picture = { arrayBuffer: () => wait().then(() => new ArrayBuffer(1)) };
  const answer = call('send', {}, { a: picture, b: picture });
  await vi.advanceTimersByTimeAsync(3 * GIVE_UP_MS);
  expect(await answer).toEqual({ ok: true });
});
