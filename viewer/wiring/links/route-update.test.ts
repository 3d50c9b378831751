import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { call } from '../base/app.ts';
import { toast } from '../base/page.ts';
import { loadRows } from '../list/wires.ts';
import { C, F, RR } from '../state.ts';
import { rrEl, rrLine, rrPoll, rrSend, rrWhy } from './route-update.ts';

vi.mock('../base/app.ts', () => ({ call: vi.fn() }));
vi.mock('../base/page.ts', () => ({ toast: vi.fn() }));
vi.mock('../list/wires.ts', () => ({ loadRows: vi.fn() }));

const page = { hidden: false };
const answers = (answer: object) => vi.mocked(call).mockResolvedValue({ ok: true, ...answer });
const line = () => rrLine()?.text.replace(/[\u2066-\u2069]/g, '');

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  vi.stubGlobal('document', Object.assign(page, { hidden: false }));
  Object.assign(C, { reroute: true, eplan: true });
  Object.assign(RR, { st: null, read: false, mine: 0, last: -1 });
  F.exp = 7;
});
afterEach(() => void vi.useRealTimers());

it('tells the time in seconds below 90, then in minutes', () => {
  expect([undefined, 89.4, 89.6, 149, 150].map(rrEl)).toEqual(['0 s', '89 s', '2 min', '2 min', '3 min']);
});

it('follows its own task every 5 s, announces its end and reads the list again', async () => {
  answers({ done_task_id: 120 });
  await rrPoll();
  expect([rrWhy(), vi.mocked(loadRows).mock.calls]).toEqual(['', []]);
  answers({ created: true, task_id: 121, done_task_id: 120, phase: 'working', reroute: true, elapsed_s: 12 });
  await rrSend();
  expect(line()).toBe('Updating the routes: Varo 3D is routing (task #121) · 12 s');
  expect(rrWhy()).toContain('already open for this project (task #121)');
  answers({ done_task_id: 121 });
  await vi.advanceTimersByTimeAsync(5000);
  expect(toast).toHaveBeenLastCalledWith('The routes were updated (task #121).', 'ok');
  expect(loadRows).toHaveBeenCalledOnce();
});

it.each([
  ['was already running, perhaps for another panel', { created: false, reroute: true, task_id: 121 }, {}],
  [
    'comes after its own has failed',
    { created: true, reroute: true, task_id: 120 },
    { phase: 'failed', task_id: 120 },
  ],
])('does not say that the routes were updated when the task that ends %s', async (_, asked, status) => {
  answers({ done_task_id: 119 });
  await rrPoll();
  vi.mocked(call).mockResolvedValueOnce({ ok: true, ...asked });
  answers({ done_task_id: 119, ...status });
  await rrSend();
  vi.mocked(toast).mockClear();
  answers({ done_task_id: 121 });
  await vi.advanceTimersByTimeAsync(60_000);
  expect([vi.mocked(loadRows).mock.calls.length, vi.mocked(toast).mock.calls]).toEqual([1, []]);
});

it('reads the list after somebody else’s task without a word, and asks nothing while hidden', async () => {
  answers({ done_task_id: 120 });
  await rrPoll();
  answers({ done_task_id: 121, phase: 'failed', reroute: true, task_id: 122 });
  await vi.advanceTimersByTimeAsync(60_000);
  expect([vi.mocked(loadRows).mock.calls.length, vi.mocked(toast).mock.calls]).toEqual([1, []]);
  expect(line()).toBe('Varo 3D could not update the routes (task #122). Ask again.');
  page.hidden = true;
  await vi.advanceTimersByTimeAsync(600_000);
  expect(call).toHaveBeenCalledTimes(2);
});
