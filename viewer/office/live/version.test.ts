import { afterEach, expect, it } from 'vitest';
import type { GridCell } from '../../codoc/grid.ts';
import { cellText } from '../../codoc/model/compare.ts';
import { Sheet } from '../../codoc/model/sheet.ts';
import { type LiveDoc, S } from '../state.ts';
import { textsOf } from './version.ts';

const texts = (c: Record<string, GridCell>) =>
  textsOf({ m: { name: 'Prices', order: 0 }, rows: 1000, cols: 80, cfg: {}, c });

afterEach(() => {
  S.co = null;
});

it('shows a sheet up to its last cell, but no more than 500 rows and the columns A to AO', () => {
  S.co = { C: { Sheet, cellText } } as unknown as LiveDoc;
  expect(texts({})).toEqual({ rows: [['']], more: false });
  expect(texts({ '1,2': { v: 1250, m: '1,250' } })).toEqual({
    rows: [
      ['', '', ''],
      ['', '', '1,250'],
    ],
    more: false,
  });
  const large = texts({ '499,0': { v: 'last' }, '799,59': { v: 'hidden' } });
  expect([large.rows.length, large.rows[0].length, large.rows[499][0], large.more]).toEqual([
    500,
    41,
    'last',
    true,
  ]);
  expect(texts({ '499,40': { v: 'last' } }).more).toBe(false);
});
