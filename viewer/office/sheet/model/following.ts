// What follows from an edit: formulas and names that are rewritten because lines moved or a sheet was renamed or removed.
import type { Edit, GridSheet, LineMove } from '../../../codoc/grid.ts';
import { dropSheet, renameSheet, shiftFormula } from '../formulas/rewrite.ts';
import { type CellChange, eachCell } from './cells.ts';
import type { BookEdit, Contents } from './edits.ts';
import { movedNames, namesWithout, type Rewrite, rewrittenNames } from './names.ts';

export function rewrittenCells(sheets: readonly GridSheet[], rewrite: Rewrite): Edit[] {
  return sheets.flatMap((sheet): Edit[] => {
    const cells: CellChange[] = [];
    eachCell(sheet, (cell, r, c) => {
      const f = cell.f && rewrite(cell.f, sheet.index);
      if (f !== cell.f) cells.push({ r, c, v: { ...cell, f } });
    });
    return cells.length > 0 ? [{ kind: 'cells', sheet: sheet.index, cells }] : [];
  });
}

/** The sheets' names by index, in tab order. */
export type Tabs = Map<string | null, string>;
export const tabsOf = (sheets: readonly GridSheet[]): Tabs =>
  new Map(sheets.map(({ index, name }) => [index, name]));

export const shiftOver =
  (move: LineMove, tabs: Tabs): Rewrite =>
  (formula, home) =>
    shiftFormula(formula, tabs.get(home) ?? null, tabs.get(move.sheet) ?? '', move);

/** Asked before the edit is made. Null when no formula can be touched by it. */
export function rewriteFor({ sheets }: Contents, edit: BookEdit): Rewrite | null {
  if (edit.kind !== 'lines' && edit.kind !== 'tab' && edit.kind !== 'remove') return null;
  const tabs = tabsOf(sheets);
  const name = tabs.get(edit.sheet);
  if (name === undefined) return null;
  if (edit.kind === 'lines') return shiftOver(edit, tabs);
  if (edit.kind === 'tab')
    return name === edit.name ? null : (formula) => renameSheet(formula, name, edit.name);
  const names = [...tabs.values()];
  return (formula) => dropSheet(formula, name, names);
}

/** Asked after the edit was made. */
export function namesAfter({ names: before }: Contents, edit: BookEdit, rewrite: Rewrite): BookEdit[] {
  let names = rewrittenNames(before, rewrite);
  if (edit.kind === 'lines') names = movedNames(names, edit);
  if (edit.kind === 'remove') names = namesWithout(names, edit.sheet);
  return names === before ? [] : [{ kind: 'names', names }];
}
