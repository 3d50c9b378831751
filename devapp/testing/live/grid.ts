// A workbook's grid without a screen: the real workbook, changed by the real commands.

import type { Change, GridSheet, SheetGrid } from '../../../viewer/codoc/grid.ts';
import { Workbook } from '../../../viewer/office/sheet/model/workbook.ts';

export interface PlainGrid extends SheetGrid {
  readonly book: Workbook;
  readonly editable: boolean;
}

export function plainGrid(sheets: readonly GridSheet[]): PlainGrid {
  const book = new Workbook(sheets);
  const listeners = new Set<(change: Change | 'sel') => void>();
  book.listen((change) => {
    for (const listener of [...listeners]) listener(change);
  });
  const notHere = (): never => {
    throw new Error('There is no screen.');
  };
  let editable = true;
  return {
    book,
    get editable() {
      return editable;
    },
    sheets: () => book.sheets(),
    lineMoves: () => book.lineMoves(),
    names: () => book.names,
    movedFormula: (formula, sheet, move) => book.movedFormula(formula, sheet, move),
    selection: () => ({ sheet: book.active.index, ranges: [{ row: [0, 0], column: [0, 0] }] }),
    select: (sheet) => book.activate(sheet),
    apply: (edits, by) => book.apply(edits, by),
    undo: () => void book.undo(),
    redo: () => void book.redo(),
    forgetSteps: () => book.forgetSteps(),
    typed: () => null,
    commit: async () => {},
    view(how) {
      editable = how.editable ?? editable;
    },
    listen(to) {
      listeners.add(to);
      return () => listeners.delete(to);
    },
    open: notHere,
    tool: notHere,
    back: () => false,
    boxesOf: () => [],
    onLayout: () => () => {},
    destroy: () => {},
  };
}
