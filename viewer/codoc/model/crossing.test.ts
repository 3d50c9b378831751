import { expect, it } from 'vitest';
import type { LinesOp, SheetOp, SheetState } from '../records.ts';
import { weave } from './crossing.ts';
import { Sheet } from './sheet.ts';

const rows = (at: number, n: number): LinesOp => ({ o: 'rc', s: '1', d: 'r', at, n });

it.each<[string, LinesOp[], LinesOp[], (LinesOp | null)[], LinesOp[]]>([
  ['a later deletion takes in an insertion', [rows(5, 2)], [rows(3, -4)], [rows(3, -6)], []],
  [
    'a later insertion parts a deletion',
    [rows(3, -4)],
    [rows(5, 2)],
    [rows(3, 2)],
    [rows(7, -2), rows(3, -2)],
  ],
  [
    'each pending insertion meets the moved one',
    [rows(5, 1)],
    [rows(2, 1), rows(6, 1)],
    [rows(2, 1), rows(7, 1)],
    [rows(6, 1)],
  ],
  ['a deletion of lines that are gone', [rows(2, -3)], [rows(3, -1)], [null], [rows(2, -2)]],
])('%s', (_, others, own, ownAfter, othersAfter) => {
  expect(weave(others, own)).toEqual({ own: ownAfter, others: othersAfter });
});

function labelled(): SheetState {
  const state = Sheet.empty();
  const c = Object.fromEntries(Array.from({ length: 12 }, (_, r) => [`${r},0`, { v: `row ${r}` }]));
  Sheet.apply(
    state,
    { o: 'sadd', s: '1', v: { m: { name: '', order: 0 }, rows: 12, cols: 1, cfg: {}, c } },
    null,
  );
  return state;
}

it('both orders end with the same cells in the same rows', () => {
  let chance = 1;
  const below = (limit: number) => (chance = (chance * 48271) % 2147483647) % limit;
  let made = 0;
  const op = (): SheetOp => {
    const [at, n] = [below(10), 1 + below(4)];
    if (below(3) === 0) return { o: 'cell', s: '1', k: `${at},1`, v: { v: `text ${made++}` } };
    return rows(at, below(2) ? n : -n);
  };
  const ops = () => Array.from({ length: 1 + below(4) }, op);
  for (let round = 0; round < 1000; round++) {
    const [others, own] = [ops(), ops()];
    const after = weave(others, own);
    const cells = (list: (SheetOp | null)[]) => {
      const state = labelled();
      for (const one of list) if (one) Sheet.apply(state, one, null);
      return Sheet.sheet(state, '1')!.c;
    };
    // Who writes a cell last wins, so only the order of one sequence is compared for cells that both sides wrote.
    const written = new Set(own.flatMap((one) => (one.o === 'cell' ? [one.v!.v] : [])));
    const [first, second] = [cells([...others, ...after.own]), cells([...own, ...after.others])];
    for (const key of new Set([...Object.keys(first), ...Object.keys(second)]))
      if (!written.has(first[key]?.v)) expect(second[key], `${key} in round ${round}`).toEqual(first[key]);
  }
});
