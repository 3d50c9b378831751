// Binds a live workbook to its grid: what the screen does with it, and who else is in it.
import type { SheetGrid } from '../grid.ts';
import { recordOf } from '../model/grid-sheets.ts';
import { keyRC } from '../model/lines.ts';
import { Sheet } from '../model/sheet.ts';
import { LineLog, moveOf } from '../sync/line-log.ts';
import { Placement } from '../sync/placement.ts';
import { SheetChanges } from '../sync/sheet-changes.ts';
import type { SheetEditorAdapter, SheetSession } from '../sync/sheet-editor.ts';
import { Boxes } from './boxes.ts';

export function sheetAdapter(grid: SheetGrid): SheetEditorAdapter {
  const changes = new SheetChanges(grid);
  const log = new LineLog(grid.lineMoves());
  const boxes = new Boxes(grid, log);
  let session: SheetSession | null = null;

  return {
    kind: 'sheet',
    grid,
    changes,
    log,
    initial() {
      const state = Sheet.empty();
      for (const sheet of grid.sheets()) state.s[Sheet.sk(sheet.index)] = recordOf(sheet);
      changes.clear();
      return state;
    },
    attach(started) {
      session = started;
      boxes.attach(started);
    },
    detach: () => boxes.detach(),
    readOnly(on) {
      const typed = on ? grid.typed() : null;
      if (typed !== null) grid.undo();
      grid.view({ editable: !on });
      if (typed) session?.keep(typed, session.ended ? 'ended' : 'read_only', '');
    },
    setAuthors: (on) => boxes.setAuthors(on),
    presence: () => boxes.paint(),
    jump(sid, key = '0,0') {
      const [r, c] = keyRC(key);
      grid.select(sid, { row: [r, r], column: [c, c] });
    },
    lineMoves: () => [...log.sinceFile, ...changes.lines].map(moveOf),
    baseRead(rev, since) {
      // The server may have moved other lines than were meant. Their cells do not matter here, so an empty state will do.
      const placement = new Placement(grid.movedFormula);
      const empty = Sheet.empty();
      const meant = since?.flatMap((op) => placement.place(op, empty, 0) ?? []);
      const later = meant?.filter((op) => op.rev > rev);
      log.fileRead(rev, later);
    },
  };
}
