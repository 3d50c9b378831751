import { beforeEach, expect, test, vi } from 'vitest';

const MIB = 2 ** 20;
/** Only the length counts. */
const bytes = (mib: number) => ({ byteLength: mib * MIB }) as ArrayBuffer;

let { cacheGet, cachePut } = await import('./cache.ts');
const kept = (names: string) => [...names].filter((sha) => cacheGet(sha)).join('');

beforeEach(async () => {
  vi.resetModules();
  ({ cacheGet, cachePut } = await import('./cache.ts'));
});

test.each([
  ['at most three', { a: 1, b: 1, c: 1, d: 1 }, 'bcd'],
  ['none after the limit is passed, even where it would fit', { a: 5, b: 20, c: 50 }, 'c'],
  ['a single one above the limit', { a: 5, b: 80 }, 'b'],
  ['exactly the limit', { a: 14, b: 50 }, 'ab'],
  ['nothing without a checksum or bytes', { '': 1, a: 0 }, ''],
])('keeps %s', (_, models, expected) => {
  for (const [sha, mib] of Object.entries(models)) cachePut(sha, bytes(mib));
  expect(kept('abcd')).toBe(expected);
});

test('a model that is shown again outlives the others', () => {
  for (const sha of ['a', 'b', 'c']) cachePut(sha, bytes(1));
  cacheGet('a');
  cachePut('d', bytes(1));
  expect(kept('abcd')).toBe('acd');
});
