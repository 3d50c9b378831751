/*
 * Runs the order, the stepping and the filter together on the shared state F. The `list` helper
 * fills the rows, their index and the path, then builds the order, and a fresh state is laid over
 * F before each test. Tests that change F afterwards must call buildOrd again if the order depends
 * on the change.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import type { WireRow } from '../../wires/record.ts';
import { F, freshState } from '../state.ts';
import { choices, fltLabel, fltTrim, noFilter, pass, secOf } from './filter.ts';
import { buildOrd, natural, noPos, wsfPageStep, wsfPgRanges } from './order.ts';
import { go } from './stepping.ts';

function list(rows: Omit<WireRow, 'k'>[], path: string[] | null = null) {
  // Keys follow the position, k0, k1 and so on, so that a path can name its rows.
  F.rows = rows.map((row, i) => ({ k: `k${i}`, ...row }));
  // The index has to be there before buildOrd, which looks up the path's keys in it.
  F.index = new Map(F.rows.map(({ k }, i) => [k, i]));
  F.path = path;
  buildOrd();
}

beforeEach(() => void Object.assign(F, freshState()));

describe('the order', () => {
  it('lists by number, then the wires without one by page', () => {
    const rows = [
      { k: 'e', pp: 12 },
      { k: 'c', n: '10' },
      { k: 'd', pp: 3 },
      { k: 'b', n: '9' },
      { k: 'a', n: '9' },
    ];
    expect(rows.sort(natural).map(({ k }) => k)).toEqual(['a', 'b', 'c', 'd', 'e']);
  });

  it('follows the wire path, each wire once, unless In sequence is ticked', () => {
    // 'gone' is not in the index and the second 'k2' is a repeat, so both drop out; rows 1 and 3
    // follow in list order. F.pos is the inverse: row 0 stands at place 1.
    list([{}, {}, {}, {}], ['k2', 'gone', 'k0', 'k2']);
    expect([F.ord, F.pos]).toEqual([
      [2, 0, 1, 3],
      [1, 2, 0, 3],
    ]);
    F.seq = true;
    buildOrd();
    expect(F.ord).toEqual([0, 1, 2, 3]);
  });

  it('steps on to open wires and back through done ones, round the end and within the filter', () => {
    // 'rd ' counts as RD, so three wires pass. Forward from 0 skips the done 1 and reaches 3,
    // while going back from 3 does stop at 1.
    list([{ c: 'RD' }, { c: 'RD', d: 1 }, { c: 'BU' }, { c: 'rd ' }]);
    Object.assign(F, { i: 0, flt: { ...noFilter(), c: ['RD'] } });
    const reached = [1, 1, -1, -1].map((d) => {
      go(d, d > 0);
      return `${F.i} ${noPos()}`;
    });
    expect(reached).toEqual(['3 #3 / 3', '0 #1 / 3', '3 #3 / 3', '1 #2 / 3']);
    F.rows[0].d = F.rows[3].d = 1;
    go(1, true);
    expect([F.i, F.notice]).toEqual([1, 'finished']);
  });

  // From 12 on to 17, row 3 wins over row 2 because it is open, and 14 is hidden as its only wire
  // has a colour. On page 20 both are done, so the path's 'k6' comes first.
  it.each([
    [12, 1, { pp: 17, i: 3, hidden: [14], skipped: [13, 15, 16], pos: 3, n: 4 }],
    [17, -1, { pp: 12, i: 0, hidden: [14], skipped: [13, 15, 16], pos: 1, n: 4 }],
    [17, 1, { pp: 20, i: 6, hidden: [], skipped: [18, 19], pos: 4, n: 4 }],
    [12, -1, null],
  ])(
    'steps from page %i by %i to the nearest with a wire of the filter, an open one first',
    (pp, dir, step) => {
      const done = { d: 1 } as const;
      list(
        [
          { pp: 12 },
          { pp: 14, c: 'BU' },
          { pp: 17, ...done },
          { pp: 17 },
          { pp: 0 },
          { pp: 20, ...done },
          { pp: 20, ...done },
        ],
        ['k6'],
      );
      expect(wsfPageStep(F.rows, F.ord, ({ c }) => !c, pp, dir)).toEqual(step);
    },
  );

  it('says pages briefly', () => expect(wsfPgRanges([3, 4, 5, 9])).toBe('3–5, 9'));
});

describe('the filter', () => {
  it('spells each cross-section one way', () => {
    const sections = ['1,5', '1.50', '1.5 mm²', '1.5MM2', '.75', 2, 'awg 18', undefined].map((s) =>
      secOf({ s }),
    );
    expect(sections).toEqual(['1.5', '1.5', '1.5', '1.5', '0.75', '2', 'AWG 18', '']);
  });

  it('counts each choice by the other choices, and keeps a chosen one that nothing has', () => {
    // Colours are counted under the size 1.5 alone, so BK has 0 but stays because it is chosen.
    // The pe wire has size 10 and so counts 0 among the classes.
    list([
      { c: 'RD', s: '1,5' },
      { c: 'BU', s: '1.5' },
      { c: 'BU', s: '10', cl: 'pe' },
      { c: 'BK', s: '2.5' },
    ]);
    const filter = { c: ['BU', 'BK'], s: ['1.5'], k: [] };
    expect((['c', 's', 'k'] as const).map((of) => choices(F.rows, filter, of).join(' '))).toEqual([
      'BU,1 RD,1 BK,0',
      '1.5,1 2.5,1 10,1',
      'wire,1 pe,0',
    ]);
    // Both rows are plain wires, which leaves no class to choose between.
    expect(choices(F.rows.slice(0, 2), filter, 'k')).toEqual([]);
  });

  it('drops what no wire has, and names itself briefly', () => {
    list([{ c: 'RD', s: '1.5', cl: 'bridge' }, { c: 'BU' }]);
    // VT goes, leaving four values: two are named and the rest become +2.
    F.flt = { k: ['bridge'], c: ['RD', 'VT', 'BU'], s: ['1.5'] };
    fltTrim();
    expect([fltLabel(), F.rows.map(pass)]).toEqual(['Bridges · RD +2', [true, false]]);
  });
});
