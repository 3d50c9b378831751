import { expect, it } from 'vitest';
import type { PartWireRow } from '../actions.ts';
import { findTerm, matching, valuesOf } from './wire-filter.ts';

const rows: PartWireRow[] = [
  { k: 'a', n: '106', f: '-Q1:2', t: '-X1:4', s: '10', c: 'BK', ty: 'H07V-K' },
  { k: 'b', n: '107', f: '-Q1:4', t: '-X1:5', s: ' 2.5 ', c: 'BU' },
  { k: 'c', fe: '-X1:PE:PE', te: '-K1:A1', s: '2.5', c: 'GNYE' },
];
const all = { s: '', c: '', ty: '' };

it('leaves the wires that hold every word and the chosen values', () => {
  const left = (search: string, filter = {}) =>
    matching(rows, { ...all, ...filter }, search)
      .map(({ k }) => k)
      .join('');
  expect([left(''), left(' x1  q1'), left('k1:a1'), left('q1', { s: '2.5' }), left('', { ty: 'x' })]).toEqual(
    ['abc', 'ab', 'c', 'b', ''],
  );
});

it('offers sizes in order of size, and nothing twice', () => {
  expect(valuesOf(rows, 's')).toEqual(['2.5', '10']);
  expect(
    valuesOf(
      [
        { k: '', s: 'BK' },
        { k: '', s: '1.5' },
      ],
      's',
    ),
  ).toEqual(['1.5', 'BK']);
});

it('finds a wire by its number, else by a device at its end', () => {
  const term = (row: Partial<PartWireRow>) => findTerm({ k: '', ...row });
  expect(term({ n: '106', f: '-Q1:2' })).toBe('106');
  expect(term({ f: '=A1+CP1-2S6:13' })).toBe('-2S6');
  // A potential's name stands at no device.
  expect(term({ fe: 'L+', fp: 1, t: '-K1:A1' })).toBe('-K1');
  expect(term({ fe: 'L+', fp: 1, te: 'M', tp: 1, tx: 'X4:1' })).toBe('X4');
});
