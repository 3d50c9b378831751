// A workbook's state with some ops on top, while the state itself stays as it is. Copying the cells of a large sheet would
// take longer than all else in an exchange: so the copy looks through to them.
import { Sheet } from '../model/sheet.ts';
import type { ApplyResult, AuthorStamp, SheetOp, SheetRecord, SheetState } from '../records.ts';
import { linesOf, sheetOf } from './sheet-ops.ts';

/** Can take the ops. */
export function copyFor(state: SheetState, ops: readonly SheetOp[]): SheetState {
  const s = { ...state.s };
  for (const sid of new Set(ops.map(sheetOf))) {
    const record = Sheet.sheet(state, sid);
    if (!record) continue;
    // Moved lines come first, and make a new map of the cells.
    const c = linesOf(ops, sid).length > 0 ? record.c : (Object.create(record.c) as SheetRecord['c']);
    s[Sheet.sk(sid)] = { ...record, c, cfg: { ...record.cfg } };
  }
  return { ...state, s, a: {} };
}

export function applyTo(state: SheetState, op: SheetOp, stamp: AuthorStamp | null): ApplyResult {
  const result = Sheet.apply(state, op, stamp);
  if (op.o !== 'cell' || !result.ok) return result;
  const { c } = Sheet.sheet(state, op.s)!;
  // What was removed from a copy must not show through.
  if (op.k in c && !Object.hasOwn(c, op.k)) Object.assign(c, { [op.k]: undefined });
  return result;
}
