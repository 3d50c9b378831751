/*
 * Pins down how values become markup: esc replaces the five special signs, and drawn escapes plain
 * values but passes on parts it made itself, even in a list.
 */
import { expect, it } from 'vitest';
import { drawn, esc } from './markup.ts';

it('escapes a text for tags and attributes', () => {
  expect(esc(`<b a="1" b='2'>&`)).toBe('&lt;b a=&quot;1&quot; b=&#39;2&#39;&gt;&amp;');
  expect([esc(null), esc(undefined), esc(0)]).toEqual(['', '', '0']);
});

it('escapes every value of a drawing but its own parts', () => {
  const names = ['-Q1', '<script>'].map((name) => drawn`<text>${name}</text>`);
  expect(String(drawn`<g id="${'"x'}">${names}${false}${null}</g>`)).toBe(
    '<g id="&quot;x"><text>-Q1</text><text>&lt;script&gt;</text></g>',
  );
});
