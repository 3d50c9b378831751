import { afterEach, expect, it } from 'vitest';
import { cellName, colName } from '../../codoc/model/compare.ts';
import { Sheet } from '../../codoc/model/sheet.ts';
import { Word } from '../../codoc/model/word.ts';
import type { SheetState, WordState } from '../../codoc/records.ts';
import type { ChangeLogEntry } from '../../codoc/service.ts';
import { bare } from '../../kit/texts.ts';
import { type LiveDoc, S } from '../state.ts';
import { coWhere } from './changes.ts';

const offer: WordState = {
  ...Word.empty(),
  order: ['a', 'gone', 'b'],
  b: { a: '<p>Scope</p>', b: '<p>Prices</p>' },
};
const prices: SheetState = {
  ...Sheet.empty(),
  s: { '#x1': { m: { name: 'Prices', order: 0 }, rows: 9, cols: 9, cfg: {}, c: {} } },
};

afterEach(() => {
  S.co = null;
});

it.each<[string, WordState | SheetState, Partial<ChangeLogEntry>]>([
  ['Paragraph 2', offer, { what: 'edit', target: 'b' }],
  ['A paragraph (no longer there)', offer, { what: 'delete', target: 'gone' }],
  ['', offer, { what: 'page' }],
  ['Letter details: subject', offer, { what: 'field', field: 'subject' }],
  ['Prices!B4', prices, { what: 'cells', sheet: 'x1', keys: ['3,1'], count: 1 }],
  [
    'Prices!5 cells (A1, B1, C1, AB10…)',
    prices,
    { what: 'cells', sheet: 'x1', keys: ['0,0', '0,1', '0,2', '9,27', '4,4'], count: 5 },
  ],
  ['Prices: 2 deleted at 4', prices, { what: 'rows', sheet: 'x1', rc: { n: -2, at: 3 } }],
  ['Prices: 1 inserted at C', prices, { what: 'columns', sheet: 'x1', rc: { n: 1, at: 2 } }],
  ['x9', prices, { what: 'settings', sheet: 'x9' }],
  ['', prices, { what: 'saved' }],
])('tells the place %j', (place, base, change) => {
  S.co = { S: { base }, C: { Word, Sheet, cellName, colName } } as unknown as LiveDoc;
  const entry = { eid: 1, name: 'Omar', at: 1, count: 1, before: null, after: null, what: '', ...change };
  const told = coWhere(entry);
  expect([bare(told), told === '']).toEqual([place, place === '']);
});
