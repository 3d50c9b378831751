import { expect, it } from 'vitest';
import { Workbook } from '../../office/sheet/model/workbook.ts';
import type { GridCell, SheetSettings } from '../grid.ts';
import type { SheetRecord, SheetState } from '../records.ts';
import { lsSheets, recordOf } from './grid-sheets.ts';

const record = (name: string, order: number, more: Partial<SheetRecord> = {}): SheetRecord => ({
  m: { name, order },
  rows: 10,
  cols: 5,
  cfg: {},
  c: {},
  ...more,
});
const stateOf = (s: Record<string, SheetRecord>): SheetState => ({ v: 1, k: 'sheet', s, a: {} });

it('a grid made of the state holds just that state', () => {
  const cfg: SheetSettings = {
    merge: { '1_0': { r: 1, c: 0, rs: 2, cs: 2 } },
    rowlen: { 0: 40 },
    colhidden: { 3: 0 },
    borderInfo: [{ rangeType: 'cell', value: { row_index: 0, col_index: 0, l: { style: 1 } } }],
  };
  const c: Record<string, GridCell> = {
    '0,0': { v: 1, bg: '#fff' },
    '1,0': { v: 'wide' },
    '4,4': { f: '=A1', v: 1 },
  };
  const state = stateOf({
    '#x2': record('Prices', 1, { cfg, c }),
    '#x1': record('', 0, { m: { name: '', order: 0, color: '#ff0000', hide: 1 } }),
  });
  const sheets = lsSheets(state);
  expect(sheets.map(({ name, index, status, row, column }) => [name, index, status, row, column])).toEqual([
    ['Sheet', 'x1', 1, 84, 60],
    ['Prices', 'x2', 0, 84, 60],
  ]);
  expect(sheets[1]!.calcChain).toEqual([{ r: 4, c: 4, index: 'x2' }]);
  const [hidden, prices] = new Workbook(sheets).sheets().map(recordOf);
  expect(prices).toEqual({ ...state.s['#x2'], rows: 84, cols: 60 });
  expect(hidden!.m).toEqual({ name: 'Sheet', order: 0, color: '#ff0000', hide: 1 });
});

it('takes merges from the settings alone, and no cell outside a worksheet', () => {
  const merge = { '3_0': { r: 3, c: 0, rs: 1, cs: 2 }, '5_0': { r: 5, c: 0, rs: 1, cs: 1 } };
  // The marker was right before a row was inserted above it.
  const c = { '3,0': { v: 'wide', mc: { r: 2, c: 0, rs: 1, cs: 2 } }, '99999999,0': { v: 1 }, x: { v: 1 } };
  const book = new Workbook(lsSheets(stateOf({ '#1': record('A', 0, { cfg: { merge }, c }) })));
  expect(book.active.data![3]!.map((cell) => cell?.mc)).toEqual([merge['3_0'], { r: 3, c: 0 }]);
  const { cfg, c: cells } = recordOf(book.active);
  expect([cfg, cells]).toEqual([{ merge: { '3_0': merge['3_0'] } }, { '3,0': { v: 'wide' } }]);
});
