import { expect, it } from 'vitest';
import { drawnState } from '../../../../devapp/testing/drawing-state.ts';
import { sizeText, waitOf, webAddress } from './list.ts';
import { dsLineOf } from './slot.ts';

it.each([
  ['https://example.com/a b.pdf', 'https://example.com/a%20b.pdf'],
  [' HTTP://example.com', 'http://example.com/'],
  ['javascript:alert(1)//https://example.com', null],
  ['java\nscript:alert(1)', null],
  ['data:text/html,x', null],
  ['intent://open', null],
  ['//example.com/a.pdf', null],
  [undefined, null],
])('makes of the address %j the link %j', (address, link) => {
  expect(webAddress(address)).toBe(link);
});

it('writes sizes and waits', () => {
  expect([200, 600, 860_000, 1_048_576, 1_572_864].map(sizeText)).toEqual([
    '1 KB',
    '1 KB',
    '840 KB',
    '1 MB',
    '1.5 MB',
  ]);
  expect([0, '3', -5, null].map((retry_after) => waitOf({ retry_after }))).toEqual([10, 3, 1, 10]);
});

it('finds the lines of the enclosure and the busbars, which their placements do not name', async () => {
  const { S } = await drawnState();
  const [box, , third] = S.model.lines;
  third.role = 'busbar';
  const placements = [{ role: 'enclosure' }, { role: 'busbar_n' }, { role: 'plate' }, { pk: 'feeder:12:2' }];
  expect(placements.map((pl) => dsLineOf(S, pl))).toEqual([box.line_id, third.line_id, 0, 12]);
});
