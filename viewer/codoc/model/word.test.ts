/*
 * Checks the block document from three sides: ops applied to a state, markup turned into text or
 * given ids, and the difference between a state and what the editor holds. `document` builds a
 * fresh state for the tests that need one, with a deleted block in the middle, because a deleted
 * id stays in `order` while its markup leaves `b`. Several cases depend on that remainder.
 */
import { expect, it } from 'vitest';
import type { WordOp, WordState } from '../records.ts';
import { stable } from './stable.ts';
import { Word } from './word.ts';

const stamp = { e: 7, n: 'Rania', t: 5, c: 'w1' };

function document(): WordState {
  const state = Word.empty({ dir: 'rtl', lang: 'ar' });
  // Without `after` each block goes to the front, so inserting c, b, a gives the order a, b, c.
  for (const id of ['c', 'b', 'a']) Word.apply(state, { o: 'ins', id, h: `<p>${id}</p>` }, null);
  Word.apply(state, { o: 'del', id: 'b' }, null);
  return state;
}

it.each<[string, WordOp, string | true]>([
  ['a change', { o: 'set', id: 'a', h: '<p>new</p>' }, true],
  ['a change of a deleted block', { o: 'set', id: 'b', h: 'x' }, 'gone'],
  ['a second deletion', { o: 'del', id: 'b' }, 'gone'],
  ['a deleted id that comes back', { o: 'ins', id: 'b', h: 'x' }, 'exists'],
  ['a block behind an unknown one', { o: 'ins', id: 'd', after: 'z', h: 'x' }, 'bad'],
  ['an unknown kind', { o: 'paint' } as never, 'bad'],
  ['a notice', { o: 'evt', what: 'ended' }, true],
  ['an inherited name', { o: 'set', id: 'constructor', h: 'x' }, 'gone'],
])('%s: %j gives %s', (_, op, expected) => {
  const state = document();
  const before = stable(state);
  const result = Word.apply(state, op, stamp);
  expect(result.ok || result.code).toBe(expected);
  // A refused op and a notice must leave the state as it was; the other ops must change it.
  expect(stable(state) === before).toBe(expected !== true || op.o === 'evt');
});

it('a block behind a deleted one takes its place, and one without a neighbour goes first', () => {
  const state = document();
  // `b` has no markup left but still marks its place, so `d` lands between `b` and `c`.
  Word.apply(state, { o: 'ins', id: 'd', after: 'b', h: '<p>d</p>' }, stamp);
  Word.apply(state, { o: 'ins', id: 'e', h: '<p>e</p>' }, null);
  expect(state.order).toEqual(['e', 'a', 'b', 'd', 'c']);
  expect(Word.live(state)).toEqual(['e', 'a', 'd', 'c']);
  expect(state.a).toEqual({ d: stamp });
});

it('keeps letter details as texts, and a reset replaces the state in place', () => {
  const state = document();
  expect(Word.apply(state, { o: 'fld', k: 'subject', v: 5 as never }, stamp)).toEqual({
    ok: true,
    prev: null,
  });
  expect(state.fd).toEqual({ subject: '5' });
  expect(Word.apply(state, { o: 'fld', k: 'subject', v: null }, stamp)).toEqual({ ok: true, prev: '5' });
  expect(state.fd).toEqual({});
  const other = Word.empty();
  Word.apply(state, { o: 'reset', s: other }, stamp);
  expect(state).toEqual(other);
  // The reset copies, so later ops on `state` do not reach `other`.
  expect(state.b).not.toBe(other.b);
});

it('keys like __proto__ are ids like any other', () => {
  const state = Word.empty();
  for (const id of ['__proto__', 'constructor']) Word.apply(state, { o: 'ins', id, h: id }, stamp);
  Word.apply(state, { o: 'fld', k: '__proto__', v: 'x' }, stamp);
  expect(Word.live(state)).toEqual(['constructor', '__proto__']);
  expect(Word.diff(state, {}, { list: [], h: {} }).ops).toHaveLength(2);
  // A plain assignment to `__proto__` would set the prototype and add no member, and the entry
  // would be lost in JSON.
  expect(JSON.parse(JSON.stringify(state))).toEqual(state);
  expect(({} as { e?: unknown }).e).toBeUndefined();
});

// In the third case `&amp;` is decoded last, so the `&lt;` that it yields is not decoded a second
// time.
it.each([
  ['<h1>One</h1><p>two<br>three<BR /> four</p>', 'One\ntwo\nthree\n four\n'],
  ['<p>a&nbsp;&lt;b&gt; &quot;&#39;</p>', 'a <b> "\'\n'],
  ['&amp;lt;', '&lt;'],
  ['3 < 4', '3 < 4'],
  [undefined, ''],
])('the text of %j is %j', (markup, expected) => {
  expect(Word.text(markup)).toBe(expected);
});

// With no ">" in the markup the tag pattern runs on an empty piece; otherwise each "<" would
// search to the end.
it('finds the text of a hostile block at once', () => {
  const markup = '<'.repeat(400_000);
  expect(Word.text(markup)).toBe(markup);
});

it.each([
  ['<p>x</p>', '<p data-cid="i">x</p>'],
  ['\n <h2 class="k">x</h2>', '\n <h2 data-cid="i" class="k">x</h2>'],
  ['plain', '<p data-cid="i">plain</p>'],
])('%j with its id is %j', (markup, expected) => {
  expect(Word.withCid(markup, 'i')).toBe(expected);
});

it('takes ids out of tags, not out of the text', () => {
  expect(Word.stripCid('<ul data-cid="a"><li class="k" data-cid="b">typed data-cid="c"</li></ul>')).toBe(
    '<ul><li class="k">typed data-cid="c"</li></ul>',
  );
});

it('reads deletions, new blocks and changes off the editor', () => {
  const state = document();
  // The live blocks are now a, c, d.
  Word.apply(state, { o: 'ins', id: 'd', after: 'c', h: '<p>d</p>' }, null);
  // The editor writes block "a" in its own way, which is no change, and "c" has moved.
  const { ops, keys, undo } = Word.diff(
    state,
    { a: '<p dir="rtl">a</p>' },
    { list: ['c', 'n', 'a'], h: { a: '<p dir="rtl">a</p>', c: '<p>C</p>', n: '<p>n</p>' } },
  );
  // Deletions come first, as `diff` walks the state before the editor's list. `n` names `c` as its
  // neighbour from the new order.
  expect(ops).toEqual([
    { o: 'del', id: 'd' },
    { o: 'set', id: 'c', h: '<p>C</p>' },
    { o: 'ins', id: 'n', after: 'c', h: '<p>n</p>' },
  ]);
  expect(keys).toEqual({ d: 1, c: 1, n: 1 });
  // Each entry pairs with the op at the same index. A deletion keeps the markup and the live block
  // before it, which is what putting it back takes.
  expect(undo).toEqual([
    { o: 'del', id: 'd', old: '<p>d</p>', after: 'c' },
    { o: 'set', id: 'c', old: '<p>c</p>' },
    { o: 'ins', id: 'n' },
  ]);
});
