/*
 * Pins the edge cases of the readers, JSON helpers and text writers that must cope with whatever a
 * server sends, and compares the hashes with known results. The cases stand alone and share no
 * state.
 */
import { createHash } from 'node:crypto';
import { expect, it } from 'vitest';
import { sha1, sha1ish } from './hashes.ts';
import { clamp, clone, cut, deepMerge, escXml, int, num, r2, sameJson, str, yes } from './values.ts';

// `num` reads only numbers and texts, so `true` falls to the given 7 and `null` to the default 0.
// `int(-0.5)` truncates to −0, which must come out as 0.
it('reads what the server sends as numbers and flags', () => {
  expect([
    num('63A'),
    num(' 12.5 mm'),
    num('1e3'),
    num('', 5),
    num(null),
    num(true, 7),
    num(Infinity, 2),
  ]).toEqual([63, 12.5, 1000, 5, 0, 7, 2]);
  expect([int('2.9'), int(63.7), int('0', 1), int(undefined, 1), int('x7', 3), int(-0.5)]).toEqual([
    2, 63, 0, 1, 3, 0,
  ]);
  expect([true, 1, '1', 'true', 'yes', 'TRUE', 2].map(yes)).toEqual([
    true,
    true,
    true,
    true,
    false,
    false,
    false,
  ]);
  expect([7.125, -7.125, -0.001].map(r2)).toEqual([7.13, -7.12, 0]);
  expect(str(JSON.parse('{"toString": 1}'))).toBe('');
});

it('knows again what a server has stored', () => {
  // An empty object and an empty list have no keys to differ in, so they count as equal; `more:
  // {}` against a missing member does not.
  const sent = { items: {}, list: [1, { a: 'x', b: null }], on: true };
  const stored = { on: true, list: [1, { b: null, a: 'x' }], items: [] };
  const others = [{ ...sent, on: 1 }, { ...sent, list: [1] }, { ...sent, more: {} }, null, []];
  expect([stored, ...others].map((value) => sameJson(value, sent))).toEqual([
    true,
    ...others.map(() => false),
  ]);
});

it('clamps to the lower limit where the limits cross, and copies only what JSON carries', () => {
  expect([clamp(5, 1, 3), clamp(0, 1, 3), clamp(20, 40, 30)]).toEqual([3, 1, 40]);
  expect([null, undefined, Math.abs, { f: Math.abs, n: 0 }].map(clone)).toStrictEqual([
    null,
    undefined,
    undefined,
    { n: 0 },
  ]);
});

it('merges objects level by level, replaces lists whole, and shares nothing', () => {
  const base = { a: { x: 1, y: 2 }, l: [1, 2] };
  // `JSON.parse` makes `__proto__` an own key, which a literal would not. Were it copied, `in`
  // would find `polluted` through the prototype.
  const over = JSON.parse('{"a": {"y": 3}, "l": [9], "__proto__": {"polluted": 1}}');
  const merged = deepMerge(base, over);
  expect(merged).toStrictEqual({ a: { x: 1, y: 3 }, l: [9] });
  expect(merged.l).not.toBe(over.l);
  expect(base).toEqual({ a: { x: 1, y: 2 }, l: [1, 2] });
  expect('polluted' in merged).toBe(false);
});

it.each([
  ['a<b & "c">', 'a&lt;b &amp; &quot;c&quot;&gt;'],
  ['bell\u0007 null\u0000 \uffff', 'bell null '],
  ['tab\t لوحة 😀', 'tab\t لوحة 😀'],
  ['half \ud83d, \ude00', 'half \ufffd, \ufffd'],
])('writes %j as XML', (text, written) => expect(escXml(text)).toBe(written));

// A cut to 4 leaves three units before the "…". In `ab😀cd` the third is half of the emoji, so only
// `ab` stays; in `a😀cde` the pair ends there and fits.
it('cuts a text without splitting a surrogate pair', () => {
  expect([cut('abcd', 4), cut('abcde', 4), cut('ab😀cd', 4), cut('a😀cde', 4)]).toEqual([
    'abcd',
    'abc…',
    'ab…',
    'a😀…',
  ]);
});

it('hashes as the server does', () => {
  expect(['', 'abc'].map(sha1ish)).toEqual(['811c9dc501000193', '1a47e90b66ff1df2']);
  // With its padding, a message of 55 bytes still fits one 64-byte block, while 56 needs a second.
  for (const text of ['', 'لوحة', ...[55, 56, 64, 1000].map((length) => 'x'.repeat(length))])
    expect(sha1(text)).toBe(createHash('sha1').update(text).digest('hex'));
});
