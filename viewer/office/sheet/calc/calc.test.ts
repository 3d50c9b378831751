// The formulas of a workbook, computed by the real engine behind a line that the test can hold or break.
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { type Content, workbookOf } from '../../../../devapp/testing/workbook.ts';
import type { WorkbookNames } from '../../../codoc/grid.ts';
import { parseRange } from '../formulas/addresses.ts';
import { setStyle } from '../model/commands/formats.ts';
import { deleteLines, hideLines, insertLines } from '../model/commands/lines.ts';
import { removeSheet, renameSheet } from '../model/commands/sheets.ts';
import { typeInto } from '../model/commands/typing.ts';
import { connectCalc } from './calc.ts';
import { Calculator } from './calculator.ts';
import type { Reply } from './contents.ts';

const range = (text: string) => parseRange(text)!;

/**
 * Connects a workbook to a calculator in the test's own thread. `worker` counts starts and ends,
 * and its `pass` decides what becomes of a reply: it goes through, is held, or turns into null
 * like a failure. Requests are cloned as a message to a real worker would be, so the engine shares
 * no objects with the book.
 */
function open(sheets: Record<string, Content[][]>, names?: Partial<WorkbookNames>) {
  const made = workbookOf(sheets, names);
  const worker = { started: 0, ended: 0, pass: async (reply: Reply): Promise<Reply | null> => reply };
  const calc = connectCalc(made.book, () => {
    const calculator = new Calculator();
    worker.started++;
    return {
      ask: (request) => calculator.answer(structuredClone(request)).then((reply) => worker.pass(reply)),
      end: () => void worker.ended++,
    };
  });
  onTestFinished(calc.stop);
  return {
    ...made,
    calc,
    worker,
    type: (address: string, text: string) => made.run(typeInto(made.at(address), text)),
    /** The values once the results are in. */
    async values(addresses: string) {
      // Waits for results that are due after edits, not for a full run. Tests of `computeAll`
      // await that themselves.
      await calc.settled();
      return addresses.split(' ').map((address) => made.cell(address)?.v);
    },
    /** Settles when the next answer is on its way, with the function that lets it through. */
    hold: () =>
      new Promise<() => void>((held) => {
        // Just one reply is held, since `pass` is put back before the test gets the release
        // function. The reply is computed by then, so whatever the test edits meanwhile makes it
        // late.
        worker.pass = (reply) => {
          worker.pass = async (next) => next;
          return new Promise((resolve) => held(() => resolve(reply)));
        };
      }),
  };
}

describe('what a formula gives', () => {
  const data = [
    ['Item', 'Price'],
    ['a', 10],
    ['b', 20],
    ['Total', 30],
    ['12.5', true],
  ];
  // The sheet's `Own` must win over the workbook's `own`, whatever the case of the letters:
  // 0.25*100 gives 25, not 1. `loop` names itself and has no value.
  const names: Partial<WorkbookNames> = {
    names: [
      { name: 'vat', sheet: null, formula: '0.2+0.05' },
      { name: 'prices', sheet: null, formula: 'S!$B$2:$B$3' },
      { name: 'own', sheet: null, formula: '1' },
      { name: 'Own', sheet: 'S', formula: 'vat*100' },
      { name: 'loop', sheet: null, formula: 'loop+loop' },
    ],
    tables: [
      {
        name: 'List',
        sheet: 'S',
        range: range('A1:B4'),
        columns: ['Item', 'Price'],
        header: true,
        totals: true,
      },
    ],
  };

  it('in D3, with names, tables and ranges where one value is wanted', async () => {
    // The formulas stand in row 3, which decides what a range gives where one value is wanted:
    // `prices` is B2:B3 and yields B3, so 20*2 is 40, while B1:B2 misses the row and gives
    // #VALUE!. The long `List` formula adds 30 from the data rows alone, 20 from this row and 30
    // from the totals row.
    const cases: [string, unknown][] = [
      ['=ROUND(B3*vat,2)', 5],
      ['=own', 25],
      ['=loop', '#NAME?'],
      ['=prices*2', 40],
      ['=SUM(prices)', 30],
      ['=A:A&B:B', 'b20'],
      ['=VLOOKUP(A:A,A2:B3,2,FALSE)', 20],
      ['=IF(B2:B3>15,"a,(b",0)', 'a,(b'],
      ['=B1:B2', '#VALUE!'],
      ['=SUMPRODUCT((B2:B3>15)*B2:B3)', 20],
      ['=SUM(B2:INDEX(B2:B4,2))', 30],
      ['=SUMIF(A2:A3,"b",B2)', 20],
      ['=SUM(List[Price])+List[[#This Row],[Price]]+List[[#Totals],[Price]]', 80],
      ['=List[@Price]+ROWS(List)', 22],
      ['=SUM(List[Gone])', '#REF!'],
      ['=SUM(S:Last!B2)', 13],
      ["='ورقة 2'!B2", 1],
      ['=Nowhere!A1', '#REF!'],
      ['=INDIRECT("B"&2)+OFFSET(B2,1,0)', 30],
      ['=ROUND(A5,0)', 13],
      ['=B5', true],
      ['=C1', 0],
      ['=AZ5000+SUM(B2:B9000)', 60],
      ['=IF(B2>0,"",1)', ''],
      ['=HYPERLINK("https://example.com","site")', 'site'],
      ['=SEQUENCE(3,3,7)', 7],
      ['=LET(_xlpm.x,2,_xlpm.x*B2)', 20],
      ['=NOSUCH(1)', '#NAME?'],
      ['=1/0', '#DIV/0!'],
      ['=D3+1', 0],
    ];
    const w = open({ S: data, 'ورقة 2': [[], [null, 1]], Last: [[], [null, 2]] }, names);
    const found = [];
    for (const [f] of cases) {
      w.run([{ kind: 'cells', sheet: 'S', cells: [{ r: 2, c: 3, v: { f } }] }]);
      found.push([f, ...(await w.values('D3'))]);
    }
    expect(found).toEqual(cases);
    // SEQUENCE(3,3,7) gives its first value only; nothing may have spilled into the cells below
    // and beside D3.
    expect(await w.values('D4 E3')).toEqual([undefined, undefined]);
  });

  it('an array formula fills its cells before their readers are computed', async () => {
    const w = open(
      {
        S: [
          ['=SUM(C1:C2)', 1, '=B1:B2*10'],
          [null, 2],
        ],
      },
      { arrays: [{ sheet: 'S', range: range('C1:C3') }] },
    );
    // C2 and C3 hold no formula of their own, yet A1 must wait for the one in C1 that fills them.
    // B1:B2 has two rows for three cells, hence #N/A in the last.
    expect(await w.values('A1 C1 C2 C3')).toEqual([30, 10, 20, '#N/A']);
    w.type('B2', '5');
    expect(await w.values('A1 C2')).toEqual([60, 50]);
  });

  it('SUBTOTAL follows hidden and filtered rows', async () => {
    const w = open({ S: [['=SUBTOTAL(9,A2:A4)', '=SUBTOTAL(109,A2:A4)'], [1], [2], [4]] });
    // Row 2, holding 1, is hidden by hand: function 9 still counts it and 109 does not, so 7 and
    // 6.
    w.run(hideLines(w.at('A2'), 'r'));
    expect(await w.values('A1 B1')).toEqual([7, 6]);
    // Hidden rows count from 0, so 3 is the row holding 4. Filtered rows are left out by both
    // functions, which leaves 1+2 and 2.
    w.book.setFilter('S', { range: range('A1:A4'), choices: new Map(), hidden: new Set([3]) });
    expect(await w.values('A1 B1')).toEqual([3, 2]);
    w.book.setFilter('S', null);
    const choices = new Map([[0, new Set(['2', '4'])]]);
    const filter = { range: range('A1:A4'), closed: true, choices, others: new Map(), chosen: new Map() };
    w.run([{ kind: 'settings', sheet: 'S', filters: [filter] }]);
    expect(await w.values('A1 B1')).toEqual([6, 6]);
  });
});

describe('which formulas are computed', () => {
  it('none while all have results; then only those behind an edit, with no undo step of their own', async () => {
    const wrong = (f: string) => ({ f, v: -1 });
    const w = open({
      S: [[1, wrong('=A1*2'), wrong('=T!A1+1'), wrong('=2+2')]],
      T: [[wrong('=SUM(S!B:B)')]],
    });
    // A new style changes no value, so the worker is not even started and the wrong result stays.
    w.run(setStyle(w.at('A1:D1'), { bl: 1 }));
    expect([await w.values('B1'), w.worker.started]).toEqual([[-1], 0]);
    w.type('A1', '5');
    // The edit reaches C1 by way of the other sheet: B1 becomes 10, T!A1 sums it and C1 adds 1. D1
    // reads nothing that changed and keeps its wrong result.
    expect(await w.values('B1 C1 D1')).toEqual([10, 11, -1]);
    w.book.undo();
    expect(await w.values('A1 B1 C1')).toEqual([1, 2, 3]);
    await w.calc.computeAll();
    expect(await w.values('D1')).toEqual([4]);
  });

  it('after moved lines and sheets, those whose meaning has changed', async () => {
    const w = open({
      S: [['=SUM(A2:A4)', '=ROW(A4)', '=A3', { f: '=A4+0', v: -1 }, '=T!A1'], [1], [2], [], [4]],
      T: [[7]],
    });
    w.run(insertLines(w.at('A2'), 'r', 'before', 1));
    // The sum now reads A3:A5 and is still 3, and ROW gives 5. D1 follows its cell to A5, whose
    // value is the same, so its stored -1 is left alone.
    expect(await w.values('A1 B1 D1')).toEqual([3, 5, -1]);
    w.run(deleteLines(w.at('A4'), 'r'));
    expect(await w.values('A1 B1 C1')).toEqual([1, 4, '#REF!']);
    w.book.undo();
    w.run(renameSheet(w.at('T!A1'), 'U'));
    expect(await w.values('A1 C1 E1')).toEqual([3, 2, 7]);
    w.run(removeSheet(w.at('T!A1')));
    expect(await w.values('E1')).toEqual(['#REF!']);
  });

  it("RAND after the person's edits, but not after a peer's", async () => {
    const w = open({ S: [[1, { f: '=RAND()+A1', v: -1 }, '=B1*2']] });
    // The peer's own random result of -2 has to stay, or two people would see different numbers,
    // but C1 is computed from it.
    w.book.apply(
      [{ kind: 'cells', sheet: 'S', cells: [{ r: 0, c: 1, v: { f: '=RAND()+A1', v: -2 } }] }],
      'peer',
    );
    expect(await w.values('B1 C1')).toEqual([-2, -4]);
    w.type('A9', 'x');
    expect((await w.values('B1'))[0]).toBeGreaterThanOrEqual(1);
  });

  it('the full run mends a chain that runs against its slices, and an edit does not wait for it', async () => {
    // Each cell reads the one below it, so a slice from the top meets zeros that are not yet
    // mended. A601 is empty, which makes A600 1 and A1 600.
    const rows = Array.from({ length: 600 }, (_, r) => [{ f: `=A${r + 2}+1`, v: 0 }]);
    const w = open({ S: rows, T: [[1, { f: '=A1', v: 1 }]] });
    const held = w.hold();
    const all = w.calc.computeAll();
    const release = await held;
    w.type('T!A1', '2');
    release();
    // The edit voids the held slice and is computed first. A1 still shows 0, as `settled` does not
    // wait for the full run.
    expect(await w.values('T!B1 A1')).toEqual([2, 0]);
    await all;
    expect(await w.values('A1 A600')).toEqual([600, 1]);
  });

  it('a stored result stays where the engine cannot do better, and its readers use it', async () => {
    const w = open({
      S: [
        [0, { f: '=IFERROR(ADDIN(A1),0)', v: 5 }, { f: '=[1]Rates!A1', v: 6 }, { f: '=1/A1', v: 7 }],
        [1, { f: '=B1+C1+D1+A2', v: -1 }],
      ],
    });
    await w.calc.computeAll();
    // The unknown function, the other workbook and the division by 0 leave 5, 6 and 7 in place,
    // and B2 adds them to 1.
    expect(await w.values('B1 C1 D1 B2')).toEqual([5, 6, 7, 19]);
    w.type('A1', '1');
    expect(await w.values('B1 D1 B2')).toEqual([5, 1, 13]);
    w.type('A1', '0');
    // D1 was computed since, so its stored 7 is no longer there to fall back on and the error
    // shows.
    expect(await w.values('D1 B2')).toEqual(['#DIV/0!', '#DIV/0!']);
  });
});

describe('a worker that is late or fails', () => {
  const sheets = { S: [[1, { f: '=A1*2', v: 2 }, { f: '=B1+1', v: 3 }, { f: '=4', v: 4 }]] };

  it('a late result lands neither in a changed cell nor where a moved one was', async () => {
    const w = open(sheets);
    let held = w.hold();
    w.type('A1', '5');
    let release = await held;
    // The held reply has 10 for B1 and 11 for C1. Typing 100 voids it as a whole, and C1 is
    // computed again from the new value.
    w.type('B1', '100');
    release();
    expect(await w.values('B1 C1')).toEqual([100, 101]);
    held = w.hold();
    w.type('B1', '=A1*3');
    release = await held;
    w.run(insertLines(w.at('A1'), 'r', 'before', 1));
    release();
    expect(await w.values('B1 C1 B2 C2')).toEqual([undefined, undefined, 15, 16]);
  });

  it('the results that were due are taken away, and the next edit brings them', async () => {
    const w = open(sheets);
    w.worker.pass = async () => null;
    await w.calc.computeAll();
    expect(await w.values('B1 C1 D1')).toEqual([2, 3, 4]);
    w.type('A1', '5');
    // B1 and C1 read the edited cell, so their old results would be wrong and go. D1 does not
    // depend on it and stays.
    expect(await w.values('B1 C1 D1')).toEqual([undefined, undefined, 4]);
    w.worker.pass = async (reply) => reply;
    w.type('A9', 'x');
    expect(await w.values('B1 C1')).toEqual([10, 11]);
  });

  it('stored results stay while nothing was edited', async () => {
    const w = open({ S: [['=1+1', { f: '=A1*2', v: 4 }]] });
    w.worker.pass = async () => null;
    expect(await w.values('A1 B1')).toEqual([undefined, 4]);
  });

  it('one that never answers is ended, and stopping leaves nobody waiting', async () => {
    // Only the interval that counts the worker's seconds is faked. A minute of ticks exceeds its
    // 40 while the reply is still held.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    onTestFinished(() => void vi.useRealTimers());
    const w = open(sheets);
    let held = w.hold();
    w.type('A1', '5');
    await held;
    vi.advanceTimersByTime(60_000);
    expect([await w.values('B1'), w.worker.ended]).toEqual([[undefined], 1]);
    held = w.hold();
    w.type('A1', '6');
    const waiting = [w.calc.settled(), w.calc.computeAll()];
    await held;
    w.calc.stop();
    // Were either promise left open by the stop, this line would hang until the test times out.
    await Promise.all(waiting);
  });
});
