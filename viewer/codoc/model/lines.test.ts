/*
 * Checks how positions follow inserted and deleted lines, first for one range and then for a
 * settings object that `rcCfg` changes in place.
 */
import { expect, it } from 'vitest';
import type { SheetSettings } from '../grid.ts';
import { rcCfg, shiftRange } from './lines.ts';

// An insert at 2 pushes the range down, at 3 or 4 widens it, and at 5 lies behind it.
it.each([
  [2, 1, [3, 5]],
  [3, 1, [2, 5]],
  [4, 1, [2, 5]],
  [5, 1, [2, 4]],
  [3, -1, [2, 3]],
  [2, -2, [2, 2]],
  [0, -3, [0, 1]],
  [1, -5, null],
])('lines 2 to 4, with at %i and n %i, become %j', (at, n, expected) => {
  expect(shiftRange([2, 4], at, n)).toEqual(expected);
});

it('moves the settings of rows and leaves those of columns', () => {
  const columns = { column: [0, 1] as [number, number] };
  const cfg: SheetSettings = {
    rowlen: { 0: 30, 1: 40, 3: 50 },
    columnlen: { 1: 90 },
    merge: { '2_0': { r: 2, c: 0, rs: 2, cs: 1 }, '1_1': { r: 1, c: 1, rs: 1, cs: 2 } },
    borderInfo: [
      { rangeType: 'cell', value: { row_index: 1, col_index: 0 } },
      {
        rangeType: 'range',
        borderType: 'border-all',
        range: [
          { row: [1, 1], ...columns },
          { row: [0, 3], ...columns },
        ],
      },
    ],
  };
  // The merge keyed `2_0` comes out as `1_0`, since its key is rebuilt from the moved row.
  rcCfg(cfg, 'r', 1, -1);
  expect(cfg).toEqual({
    rowlen: { 0: 30, 2: 50 },
    columnlen: { 1: 90 },
    merge: { '1_0': { r: 1, c: 0, rs: 2, cs: 1 } },
    borderInfo: [{ rangeType: 'range', borderType: 'border-all', range: [{ row: [0, 2], ...columns }] }],
  });
});
