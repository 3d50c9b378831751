import { expect, it, onTestFinished, vi } from 'vitest';
import { GIVE_UP_MS, workshopCalls } from './calls.ts';

it('gives up on a server that never answers, but not on a screen that the user stays in', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('window', { VaroBridge: { call: () => new Promise(() => {}) } });
  onTestFinished(() => void vi.useRealTimers().unstubAllGlobals());
  const call = workshopCalls<Record<'done' | 'route3d', { ask: object; answer: object }>>();
  const answers: object[] = [];
  for (const action of ['done', 'route3d'] as const)
    void call(action, {}).then((answer) => answers.push({ action, ...answer }));
  await vi.advanceTimersByTimeAsync(GIVE_UP_MS - 1);
  expect(answers).toEqual([]);
  await vi.advanceTimersByTimeAsync(10 * GIVE_UP_MS);
  expect(answers).toEqual([{ action: 'done', ok: false, code: 'timeout' }]);
});
