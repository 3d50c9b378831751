/*
 * Checks which page leaves a full cache, how a late failure is kept from harming a newer request,
 * and how loose answers are put into their types.
 */
import { expect, it } from 'vitest';
import { createPageCache, type PageAnswer, readPage } from './page-cache.ts';

const picture = { ok: true, url: '/page/1', w: 100, h: 70 } as const;
const now = { decode: false };

// Pages 0 to 13 fill the cache, then 0 is asked for again before 14 comes. Only a refresh moves 0
// behind 1.
it.each([
  [true, '1'],
  [false, '0'],
])('with refreshOnUse %s the 15th page pushes out page %s', (refreshOnUse, gone) => {
  const cache = createPageCache({ refreshOnUse });
  const keys = Array.from({ length: 14 }, (_, i) => String(i));
  for (const key of [...keys, '0', '14']) void cache.get(key, async () => picture, now);
  expect(keys.filter((key) => !cache.peek(key))).toEqual([gone]);
});

it('shares a request and forgets a failure, but not the newer request that took its place', async () => {
  const cache = createPageCache({ refreshOnUse: true });
  const answers: ((answer: PageAnswer) => void)[] = [];
  const get = () => cache.get('p', () => new Promise((answer) => answers.push(answer)), now);
  const old = get();
  expect(get()).toBe(old);
  cache.clear();
  const newer = get();
  // The key holds the newer promise by now, so this old failure must not delete it.
  answers[0]({ ok: false });
  await old;
  expect(cache.peek('p')).toBe(newer);
  answers[1]({ ok: false, code: 'no_page' });
  expect([await newer, cache.peek('p')]).toEqual([{ ok: false, code: 'no_page' }, undefined]);
});

it('reads odd answers leniently, and takes one without a size for a failure', () => {
  const odd = {
    ...picture,
    w: '100',
    words: [[12, '1', 2, 3, 4], ['short', 1], null],
    hits: 'none',
    rot: 'x',
  };
  // A row of fewer than five entries is dropped, and a number that cannot be read becomes 0.
  expect(readPage(odd as never)).toMatchObject({ w: 100, words: [['12', 1, 2, 3, 4]], hits: [], rot: 0 });
  expect(readPage({ ...picture, h: -1 })).toEqual({ ok: false });
});
