// Our grid as the screen starts it for editing, with its bars and its formulas' worker.
import '../../viewer/kit/theme.css';
import type { BorderEntry, GridCell, GridSheet } from '../../viewer/codoc/grid.ts';
import { createGrid } from '../../viewer/office/sheet/grid/grid.ts';
import { cellAt } from '../../viewer/office/sheet/model/cells.ts';
import { deleteLines, insertLines } from '../../viewer/office/sheet/model/commands/lines.ts';
import { typeInto } from '../../viewer/office/sheet/model/commands/typing.ts';
import { frozenAt } from '../../viewer/office/sheet/model/moves.ts';
import { rangeOf } from '../../viewer/office/sheet/model/ranges.ts';
import { type Contestant, MONEY, type PriceCell, type PriceList } from './contestant.ts';

/**
 * The value's type decides `t`, and the look decides the number format: a money cell of 1250 gets
 * `n` with the MONEY format, a text gets `g` with General.
 */
function cellOf({ v, f, look }: PriceCell): GridCell {
  const cell: GridCell = {
    v,
    ct: { fa: look === 'money' ? MONEY : 'General', t: typeof v === 'number' ? 'n' : 'g' },
  };
  if (f) cell.f = f;
  return look === 'head' ? { ...cell, bl: 1, bg: '#17365d', fc: '#ffffff' } : cell;
}

/** As a file is read: with a border entry for each cell. */
function sheetOf(list: PriceList): GridSheet {
  const thin = { style: 1, color: '#808080' };
  // The rows are flattened into one list, in which each cell carries its own row and column.
  const celldata = list.flatMap((row, r) => row.map((cell, c) => ({ r, c, v: cellOf(cell) })));
  // One entry per cell, which makes 20,024 for 1,000 items: 4 in the total's row, 20 heads and 20
  // for each item.
  const borderInfo = celldata.map(
    ({ r, c }): BorderEntry => ({
      rangeType: 'cell',
      value: { row_index: r, col_index: c, l: thin, r: thin, t: thin, b: thin },
    }),
  );
  return {
    name: 'Prices',
    index: 'x1',
    order: 0,
    status: 1,
    row: list.length + 40,
    column: 28,
    defaultColWidth: 100,
    defaultRowHeight: 20,
    celldata,
    config: { borderInfo },
    hyperlink: {},
    frozen: frozenAt(2, 0)!,
  };
}

/**
 * Set by `show`, which has to run before any other member is called.
 */
let grid: ReturnType<typeof createGrid>;
/**
 * Reads the book and its active sheet at each call, so a target belongs to the grid shown last.
 */
const targetAt = (r: number, c: number) => ({
  book: grid.book,
  sheet: grid.book.active,
  ranges: [rangeOf(r, c)],
});

export const contestant: Contestant = {
  async show(list) {
    grid = createGrid(document.getElementById('grid')!, [sheetOf(list)], { editable: true });
  },
  settled: () => grid.commit(),
  type: (r, c, value) => grid.book.apply(typeInto(targetAt(r, c), String(value)), 'person'),
  insertRow: (before) => grid.book.apply(insertLines(targetAt(before, 0), 'r', 'before', 1), 'person'),
  deleteAndUndo() {
    const { book } = grid;
    // Starts below the total and the heads and takes every second row, so no two ranges touch.
    // With 1,002 rows of data that is 500 ranges, at rows 2, 4 and so on to 1000.
    const rows = Array.from({ length: (book.active.data!.length - 2) >> 1 }, (_, i) => rangeOf(2 + 2 * i, 0));
    const timed = (work: () => void) => {
      const begun = performance.now();
      work();
      return performance.now() - begun;
    };
    // Worked out before the clock starts, so `deleted` times only the applying. The deletion
    // stands first in the result because properties are evaluated in order, and the undo needs it
    // done.
    const edits = deleteLines({ book, sheet: book.active, ranges: rows }, 'r');
    return { deleted: timed(() => book.apply(edits, 'person')), undone: timed(() => book.undo()) };
  },
  // An empty place answers an empty object, so that callers can read `v` and `f` without a check.
  cell: (r, c) => cellAt(grid.book.active, r, c) ?? {},
  scrolled: () => document.querySelector('.cells-scroller')!.scrollTop,
};
