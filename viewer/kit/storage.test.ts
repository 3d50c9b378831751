/*
 * Checks that a switch keeps its starting state when the kept text is missing or unknown, and that
 * without `localStorage` the helpers still answer.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { recall, recallSwitch, remember } from './storage.ts';

afterEach(() => vi.unstubAllGlobals());

it.each([
  [null, true, false],
  ['0', false, false],
  ['1', true, true],
  ['yes', true, false],
])('a switch kept as %j is %s when it starts on, %s when it starts off', (kept, startsOn, startsOff) => {
  vi.stubGlobal('localStorage', { getItem: () => kept });
  expect([recallSwitch('k', true), recallSwitch('k', false)]).toEqual([startsOn, startsOff]);
});

it('lives without a store', () => {
  // Calling a method on undefined throws; `recall` and `remember` catch that.
  vi.stubGlobal('localStorage', undefined);
  expect(recall('k')).toBeNull();
  expect(remember('k', 'text')).toBe(false);
  expect(recallSwitch('k', true)).toBe(true);
});
