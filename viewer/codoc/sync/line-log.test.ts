import { expect, it } from 'vitest';
import type { Sequenced, SheetOp } from '../records.ts';
import { LineLog } from './line-log.ts';

const moved = (rev: number, n: number): Sequenced<SheetOp> => ({
  ...{ o: 'rc', s: 'x1', d: 'r', at: 4, n },
  ...{ c: '', cl: '', ue: 1, un: '', ut: rev, rev },
});

it('knows how the lines of a file have moved that was read late', () => {
  const log = new LineLog([]);
  log.take(moved(5, -1));
  const fileRow = () => log.sinceFile.map(({ n }) => n);
  expect(fileRow()).toEqual([-1]);
  // What was deleted before the file was saved is not in it, so it does not come back with the row.
  log.fileRead(5);
  log.take(moved(7, 1));
  expect(fileRow()).toEqual([1]);
  // Others moved lines before this screen joined.
  log.fileRead(3, [moved(4, 2), moved(5, -1), moved(7, 1)]);
  expect(fileRow()).toEqual([2]);
  log.fileRead(3, [moved(4, 2), { ...moved(6, 0), o: 'reset' } as Sequenced<SheetOp>, moved(7, 3)]);
  expect(fileRow()).toEqual([3]);
});
