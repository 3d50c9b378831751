/*
 * Feeds a sequence of call reports through `withCall` and checks the resulting rows, including a
 * poll whose answer finally changes.
 */
import { expect, it } from 'vitest';
import type { CallRecord } from '../server/rooms.ts';
import { withCall } from './calls.ts';
import type { CallRow } from './state.ts';

const call = (n: number, action: string, answer?: unknown): CallRecord => ({
  n,
  at: n,
  who: 'Omar',
  screen: 'submittal',
  action,
  ask: { since: 4 },
  files: {},
  answer,
});

it('joins the questions of a poll while its answer stays the same', () => {
  const reports = [
    call(1, 'gm_get', { rev: 4 }),
    call(2, 'share'),
    call(3, 'gm_get'),
    call(3, 'gm_get', { rev: 4 }),
    call(2, 'share', { ok: true }),
    call(4, 'gm_get'),
    call(4, 'gm_get', { rev: 5 }),
  ];
  const rows = reports.reduce<CallRow[]>(withCall, []);
  // Call 3 absorbs call 1 once its equal answer arrives, hence 2 times. Call 4 brings rev 5, so it
  // keeps its own row.
  expect(rows.map(({ n, action, times }) => [n, action, times])).toEqual([
    [4, 'gm_get', 1],
    [2, 'share', 1],
    [3, 'gm_get', 2],
  ]);
});
