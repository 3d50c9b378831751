// What follows from an edit: formulas and names that are rewritten because lines moved or a sheet was renamed or removed.
import type { Edit, GridSheet, LineMove } from '../../../codoc/grid.ts';
import { dropSheet, renameSheet, shiftFormula } from '../formulas/rewrite.ts';
import { type CellChange, eachCell } from './cells.ts';
import type { BookEdit, Contents } from './edits.ts';
import { linesAfter } from './moves.ts';
import { lostTableParts, movedNames, namesWithout, type Rewrite, rewrittenNames } from './names.ts';
import { keyOf } from './ranges.ts';

/** The cells that a step writes, by their places before it: their formulas are right already, although lines move. */
export class KeptFormulas {
  private readonly keys = new Map<string, Set<string>>();

  constructor(step: readonly BookEdit[] = []) {
    const back: LineMove[] = [];
    for (const edit of step) {
      if (edit.kind === 'lines') back.unshift({ ...edit, n: -edit.n });
      if (edit.kind !== 'cells') continue;
      const keys = this.keys.get(edit.sheet) ?? new Set();
      const lineBefore = linesAfter(back.filter(({ sheet }) => sheet === edit.sheet));
      for (const cell of edit.cells) {
        const [r, c] = [lineBefore('r', cell.r), lineBefore('c', cell.c)];
        if (r !== null && c !== null) keys.add(keyOf(r, c));
      }
      this.keys.set(edit.sheet, keys);
    }
  }

  has(sheet: string, r: number, c: number): boolean {
    return this.keys.get(sheet)?.has(keyOf(r, c)) ?? false;
  }
}

export function rewrittenCells(
  sheets: readonly GridSheet[],
  rewrite: Rewrite,
  kept = new KeptFormulas(),
): Edit[] {
  return sheets.flatMap((sheet): Edit[] => {
    const cells: CellChange[] = [];
    eachCell(sheet, (cell, r, c) => {
      const f = cell.f && (kept.has(sheet.index, r, c) ? cell.f : rewrite(cell.f, sheet.index));
      if (f !== cell.f) cells.push({ r, c, v: { ...cell, f } });
    });
    return cells.length > 0 ? [{ kind: 'cells', sheet: sheet.index, cells }] : [];
  });
}

/** The sheets' names by index, in tab order. */
export type Tabs = Map<string | null, string>;
export const tabsOf = (sheets: readonly GridSheet[]): Tabs =>
  new Map(sheets.map(({ index, name }) => [index, name]));

/** The moves are of one sheet. */
export function shiftOver(moves: readonly LineMove[], tabs: Tabs): Rewrite {
  const moved = tabs.get(moves[0].sheet) ?? '';
  return (formula, home) => shiftFormula(formula, tabs.get(home) ?? null, moved, moves);
}

const movesIn = (edits: readonly BookEdit[]) => edits.filter((edit) => edit.kind === 'lines');

/** Each edit by itself, but the moves of one sheet that stand together as one batch: formulas are rewritten once for them. */
export function batchesOf(edits: readonly BookEdit[]): BookEdit[][] {
  const batches: BookEdit[][] = [];
  edits.forEach((edit, i) => {
    const before = edits[i - 1];
    if (edit.kind === 'lines' && before?.kind === 'lines' && before.sheet === edit.sheet)
      batches.at(-1)!.push(edit);
    else batches.push([edit]);
  });
  return batches;
}

/** Asked before the batch is carried out. Null when no formula can be touched by it. */
export function rewriteFor({ sheets, names }: Contents, batch: readonly BookEdit[]): Rewrite | null {
  const [edit] = batch;
  if (edit.kind !== 'lines' && edit.kind !== 'tab' && edit.kind !== 'remove') return null;
  const tabs = tabsOf(sheets);
  const name = tabs.get(edit.sheet);
  if (name === undefined) return null;
  if (edit.kind === 'tab')
    return name === edit.name ? null : (formula) => renameSheet(formula, name, edit.name);
  const moves = movesIn(batch);
  const order = [...tabs.values()];
  const follow: Rewrite =
    edit.kind === 'lines' ? shiftOver(moves, tabs) : (formula) => dropSheet(formula, name, order);
  const left = edit.kind === 'lines' ? moves.reduce(movedNames, names) : namesWithout(names, edit.sheet);
  const breakLost = lostTableParts(names.tables, left.tables);
  return (formula, home) => breakLost(follow(formula, home));
}

/** Asked after the batch was carried out. */
export function namesAfter(
  { names: before }: Contents,
  batch: readonly BookEdit[],
  rewrite: Rewrite,
): BookEdit[] {
  let names = movesIn(batch).reduce(movedNames, rewrittenNames(before, rewrite));
  if (batch[0].kind === 'remove') names = namesWithout(names, batch[0].sheet);
  return names === before ? [] : [{ kind: 'names', names }];
}
