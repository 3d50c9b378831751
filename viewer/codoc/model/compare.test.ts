import { expect, it } from 'vitest';
import type { SheetState } from '../records.ts';
import { cellName, cellText, colName, compareSheet, compareWord, fmtTime, wordDiff } from './compare.ts';
import { Sheet } from './sheet.ts';
import { color, stable } from './stable.ts';
import { Word } from './word.ts';

const words = (count: number, word: string) => `${word} `.repeat(count / 2);

it.each([
  ['', 'abc', '+abc'],
  ['', '', ''],
  ['one two three', 'one six three', '=one |-two|+six|= three'],
  [words(2000, 'a'), words(2000, 'a'), `=${words(2000, 'a')}`],
  [words(2002, 'a'), words(2000, 'a'), `-${words(2002, 'a')}|+${words(2000, 'a')}`],
])('the words of %.20j against %.20j', (a, b, expected) => {
  const signs = { same: '=', add: '+', del: '-' };
  expect(
    wordDiff(a, b)
      .map(({ t, s }) => signs[t] + s)
      .join('|'),
  ).toBe(expected);
});

it('lists the blocks of two versions', () => {
  const first = Word.empty();
  for (const id of ['c', 'b', 'a']) Word.apply(first, { o: 'ins', id, h: `<p>${id}</p>` }, null);
  const second = structuredClone(first);
  Word.apply(second, { o: 'del', id: 'a' }, null);
  Word.apply(second, { o: 'set', id: 'b', h: '<p dir="rtl">b</p>' }, null);
  Word.apply(second, { o: 'ins', id: 'n', after: 'c', h: '<p>n</p>' }, null);
  expect(compareWord(first, second)).toEqual([
    { id: 'a', kind: 'del', a: 'a\n', html: '<p>a</p>' },
    {
      id: 'b',
      kind: 'edit',
      a: 'b\n',
      b: 'b\n',
      diff: [{ t: 'same', s: 'b\n' }],
      html: '<p dir="rtl">b</p>',
    },
    { id: 'c', kind: 'same', a: 'c\n', html: '<p>c</p>' },
    { id: 'n', kind: 'add', b: 'n\n', html: '<p>n</p>' },
  ]);
});

it('lists the cells of two versions, those of a new sheet too', () => {
  const book = (sheets: Record<string, Record<string, number>>): SheetState => {
    const state = Sheet.empty();
    for (const [s, cells] of Object.entries(sheets)) {
      const c = Object.fromEntries(Object.entries(cells).map(([k, v]) => [k, { v }]));
      Sheet.apply(
        state,
        { o: 'sadd', s, v: { m: { name: `S${s}`, order: 0 }, rows: 9, cols: 9, cfg: {}, c } },
        null,
      );
    }
    return state;
  };
  expect(
    compareSheet(book({ a: { '0,0': 1, '1,0': 2 } }), book({ a: { '0,0': 1 }, b: { '0,0': 3 } })),
  ).toEqual([
    { sid: 'a', sheet: 'Sa', kind: 'cell', k: '1,0', a: '2', b: '' },
    { sid: 'b', sheet: 'Sb', kind: 'sadd' },
    { sid: 'b', sheet: 'Sb', kind: 'cell', k: '0,0', a: '', b: '3' },
  ]);
});

it('names cells, columns and times', () => {
  expect([0, 25, 26, 701, 702].map(colName)).toEqual(['A', 'Z', 'AA', 'ZZ', 'AAA']);
  expect(cellName('9,27')).toBe('AB10');
  expect(cellName(`0,${'9'.repeat(400)}`)).toBe('A1');
  expect(cellText({ v: 5, m: '5.00', f: '=A1' })).toBe('5.00  [=A1]');
  expect(cellText({ f: '=A1', ct: { s: [{ v: 'a' }, {}, { v: 'b' }] } })).toBe('ab');
  expect(cellText(null)).toBe('');
  expect(fmtTime(0)).toBe('');
  expect(fmtTime(new Date(2026, 4, 8, 14, 3).getTime() / 1000)).toBe('08-05 14:03');
});

it('values are equal when their texts are, whatever the order of their members', () => {
  expect(stable({ b: [undefined, 'é"'], a: { d: undefined, c: 1.5 } })).toBe(
    '{"a":{"c":1.5},"b":[null,"é\\""]}',
  );
  expect(stable({ é: 1, z: 2, Z: 3 })).toBe('{"Z":3,"z":2,"é":1}');
  expect(stable(undefined)).toBe('null');
});

it('gives each person a colour', () => {
  expect(['12', -3, 'x', undefined].map(color)).toEqual(['#1a7f37', '#8250df', '#1f6feb', '#1f6feb']);
});
