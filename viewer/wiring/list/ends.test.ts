/*
 * Checks how an end is named, searched for and labelled by page, with the list's own words going
 * before those of the drawing. The entries are passed in directly, so F needs no preparation.
 */
import { expect, it } from 'vitest';
import { endFind, endsLine, endTag, pageLab } from './ends.ts';

// 'X-' has nothing after its dash, and in the last hint '+A' follows the tag, so neither gives
// one.
it.each([
  ['=A+B-K1:13', '', '-K1'],
  ['K1:13', '=S1-Q2', '-Q2'],
  ['X-', '', ''],
  ['L1', '-Q2+A:1', ''],
])('the tag of %s with the hint "%s" is "%s"', (end, hint, tag) => expect(endTag(end, hint)).toBe(tag));

it('shows a named potential and an end read from the drawing, and looks only for the device', () => {
  const row = { k: 'a', fe: 'L1', fp: 1 } as const;
  const entry = { k: 'a', tf: '-X1:2' };
  expect(endsLine(row, entry)).toBe('L1 → -X1:2 (from the drawing)');
  expect([
    endFind(row, 'f', entry),
    endFind(row, 't', entry),
    endFind(row, 't', { ...entry, tpt: 1 }),
  ]).toEqual(['', '-X1:2', '']);
});

it.each([
  ['=E1/14', '14'],
  ['=E2/14', '=E2/14'],
  ['', 'PDF 31'],
])('from page =E1/12, the page "%s" reads %s', (pg, label) =>
  expect(pageLab({ k: 'a', pg: '=E1/12' }, { st: 'ok', pp: 31, pg })).toBe(label),
);
