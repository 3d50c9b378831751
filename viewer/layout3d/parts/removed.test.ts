import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { call } from '../base/app.ts';
import { isRemoved } from '../base/visibility.ts';
import { freshState, S } from '../state.ts';
import { loadRemoved } from './removed.ts';

vi.mock('../base/app.ts', () => ({ call: vi.fn() }));
vi.mock('../base/overlays.ts', () => ({ closeLayers: vi.fn() }));
vi.mock('../base/toast.ts', () => ({ toast: vi.fn() }));
vi.mock('../stage/views.ts', () => ({ shownChanged: vi.fn() }));
vi.mock('./card.ts', () => ({ dropHiddenSelection: vi.fn(), paintCard: vi.fn() }));

const asked = () => vi.mocked(call).mock.calls.map(([, ask]) => (ask as { export_id: number }).export_id);
const onStage = (exportId: number) => ({ ab: new ArrayBuffer(0), sha: '', exportId, panel: '' });

beforeEach(() => {
  vi.useFakeTimers();
  vi.mocked(call).mockReset();
  Object.assign(S, freshState(), { cur: onStage(7) });
});
afterEach(() => void vi.useRealTimers());

it('asks again for the removed parts until it is answered, while their panel is on the stage', async () => {
  vi.mocked(call).mockResolvedValue({ ok: false, code: 'network', error: '' });
  await loadRemoved();
  expect(asked()).toEqual([7]);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(asked().length).toBeGreaterThan(1);
  vi.mocked(call).mockResolvedValue({ ok: true, ids: ['Q11'], items: [], can_remove: false });
  await vi.advanceTimersByTimeAsync(10_000);
  expect([isRemoved('Q11'), isRemoved('K11')]).toEqual([true, false]);

  const before = asked().length;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked()).toHaveLength(before);
});

it.each([
  ['the server has refused', 403, 7],
  ['another panel is on the stage', 0, 8],
])('asks no more when %s', async (_, status, next) => {
  vi.mocked(call).mockResolvedValue({ ok: false, code: status ? 'forbidden' : 'network', status, error: '' });
  await loadRemoved();
  S.cur = onStage(next);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked()).toEqual([7]);
});
