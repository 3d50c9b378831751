/*
 * Runs ops against a small workbook and checks both the answer of `Sheet.apply` and the state
 * afterwards. `workbook` builds a fresh state through ops without a stamp, so an entry in
 * `state.a` comes from the op under test. The last table needs no state: it checks how
 * `Sheet.transform` rewrites an op.
 */
import { expect, it } from 'vitest';
import type { LinesOp, SheetOp, SheetState } from '../records.ts';
import { Sheet } from './sheet.ts';
import { stable } from './stable.ts';

const stamp = { e: 7, n: 'Rania', t: 5, c: 'w1' };

function workbook(): SheetState {
  const state = Sheet.empty();
  const v = { m: { name: 'Prices', order: 0 }, rows: 9, cols: 3, cfg: { rowlen: { 5: 40 } }, c: {} };
  Sheet.apply(state, { o: 'sadd', s: '1', v }, null);
  for (const k of ['1,0', '2,0', '4,2', '5,1'])
    Sheet.apply(state, { o: 'cell', s: '1', k, v: { v: k } }, null);
  return state;
}

// The order of the checks shows here: `paint` gives `bad` although sheet `2` is missing, as the
// kind is checked before the sheet, and the sheet before the setting.
it.each<[string, object, string]>([
  ['a cell of a missing sheet', { o: 'cell', s: '2', k: '0,0', v: null }, 'gone'],
  ['an unknown setting of a missing sheet', { o: 'cfg', s: '2', k: 'zoom', v: 1 }, 'gone'],
  ['an unknown setting', { o: 'cfg', s: '1', k: 'zoom', v: 1 }, 'bad'],
  ['a sheet that is there', { o: 'sadd', s: '1', v: {} }, 'exists'],
  ['an unknown kind', { o: 'paint', s: '2' }, 'bad'],
])('%s: refused as %3$s, nothing changed', (_, op, code) => {
  const state = workbook();
  const before = stable(state);
  expect(Sheet.apply(state, op as SheetOp, stamp)).toEqual({ ok: false, code });
  expect(stable(state)).toBe(before);
});

it('moves cells, settings and the size with deleted rows', () => {
  const state = workbook();
  // Rows 2, 3 and 4 go, with cells `2,0` and `4,2`; row 5 becomes row 2.
  Sheet.apply(state, { o: 'rc', s: '1', d: 'r', at: 2, n: -3 }, stamp);
  const record = Sheet.sheet(state, '1')!;
  expect(record.c).toEqual({ '1,0': { v: '1,0' }, '2,1': { v: '5,1' } });
  expect(record.cfg).toEqual({ rowlen: { 2: 40 } });
  expect(record.rows).toBe(6);
  // A count that comes as text works too: `whole` makes it 3, so 3 columns become 6.
  Sheet.apply(state, { o: 'rc', s: '1', d: 'c', at: 0, n: '3' as never }, stamp);
  Sheet.apply(state, { o: 'rc', s: '1', d: 'r', at: 0, n: -50 }, stamp);
  expect([record.rows, record.cols]).toEqual([0, 6]);
  expect(state.a).toEqual({});
});

it('a cell op leaves the other cells as they are, and stamps its own', () => {
  const state = workbook();
  const other = Sheet.sheet(state, '1')!.c['1,0'];
  const v = { v: 3, ct: { t: 'n' as const } };
  expect(Sheet.apply(state, { o: 'cell', s: '1', k: '2,0', v }, stamp)).toEqual({
    ok: true,
    prev: { v: '2,0' },
  });
  expect(Sheet.sheet(state, '1')!.c['1,0']).toBe(other);
  expect(Sheet.sheet(state, '1')!.c['2,0']).toEqual(v);
  expect(Sheet.sheet(state, '1')!.c['2,0']).not.toBe(v);
  expect(state.a).toEqual({ '1|2,0': stamp });
});

const rows = (at: number, n: number, s = '1'): LinesOp => ({ o: 'rc', s, d: 'r', at, n });
const cell = (k: string): SheetOp => ({ o: 'cell', s: '1', k, v: null });
const setting: SheetOp = { o: 'cfg', s: '1', k: 'merge', v: null };

// A delete covers `at` to `at - n - 1`, so `rows(3, -5)` means 3 to 7. Two lines inserted at 5
// stretch that to 3 to 9, hence -7. `first` matters only for two inserts at the same place.
it.each<[SheetOp, LinesOp, boolean, SheetOp | null]>([
  [cell('10,2'), rows(5, 3), true, cell('13,2')],
  [cell('10,2'), rows(9, -3), true, null],
  [cell('10,2'), rows(11, 3), true, cell('10,2')],
  [cell('10,2'), rows(5, 3, '2'), true, cell('10,2')],
  [rows(5, 1), rows(5, 2), true, rows(5, 1)],
  [rows(5, 1), rows(5, 2), false, rows(7, 1)],
  [rows(7, 1), rows(5, -5), true, rows(5, 1)],
  [rows(12, 1), rows(5, -5), true, rows(7, 1)],
  [rows(3, 1), rows(5, -5), true, rows(3, 1)],
  [rows(3, -5), rows(5, 2), true, rows(3, -7)],
  [rows(3, -5), rows(3, 2), true, rows(5, -5)],
  [rows(3, -5), rows(8, 2), true, rows(3, -5)],
  [rows(3, -5), rows(5, -5), true, rows(3, -2)],
  [rows(3, -5), rows(2, -7), true, null],
  [rows(3, -5), { ...rows(2, -7), d: 'c' }, true, rows(3, -5)],
  [rows(3, -5), rows(2, 0), true, rows(3, -5)],
  [setting, rows(2, 1), true, null],
  [setting, rows(2, 1, '2'), true, setting],
])('%j over %j (first: %s) becomes %j', (op, lines, first, expected) => {
  expect(Sheet.transform(op, lines, first)).toEqual(expected);
});
