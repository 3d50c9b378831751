// A workbook's defined names, tables and array ranges, kept in step with its sheets.
import type { LineMove, WorkbookNames } from '../../../codoc/grid.ts';
import { shiftIdx } from '../../../codoc/model/lines.ts';
import { sameName } from '../formulas/references.ts';
import { dropTableParts } from '../formulas/rewrite.ts';
import { movedRange } from './moves.ts';

export const NO_NAMES: WorkbookNames = { names: [], tables: [], arrays: [] };

/** A formula's new text; `home` is the index of the sheet that it belongs to. */
export type Rewrite = (formula: string, home: string | null) => string;

export function rewrittenNames(all: WorkbookNames, rewrite: Rewrite): WorkbookNames {
  const names = all.names.map((name) => ({ ...name, formula: rewrite(name.formula, name.sheet) }));
  return names.every((name, i) => name.formula === all.names[i].formula) ? all : { ...all, names };
}

export type Table = WorkbookNames['tables'][number];

function movedColumns({ columns, range }: Table, { d, at, n }: LineMove): string[] {
  const [first, last] = range.column;
  if (d === 'r') return columns;
  if (n < 0) return columns.filter((_, i) => shiftIdx(first + i, at, n) !== null);
  if (at <= first || at > last) return columns;
  const taken = new Set(columns.map((name) => name.toLowerCase()));
  const added: string[] = [];
  for (let i = 1; added.length < n; i++) if (!taken.has(`column${i}`)) added.push(`Column${i}`);
  return [...columns.slice(0, at - first), ...added, ...columns.slice(at - first)];
}

/** Null when it was deleted. A table may lose its header and its totals, but keeps a row for data. */
export function movedTable(table: Table, move: LineMove): Table | null {
  const range = movedRange(table.range, move);
  if (!range) return null;
  const stays = (r: number) => move.d === 'c' || shiftIdx(r, move.at, move.n) !== null;
  const [top, bottom] = range.row;
  const header = table.header && stays(table.range.row[0]);
  const firstData = top + Number(header);
  const totals = table.totals && stays(table.range.row[1]) && bottom > firstData;
  const row: [number, number] = [top, Math.max(bottom, firstData)];
  return { ...table, range: { ...range, row }, columns: movedColumns(table, move), header, totals };
}

/** Breaks a formula's references to the tables and columns that were there before and are no more. */
export function lostTableParts(
  before: readonly Table[],
  after: readonly Table[],
): (formula: string) => string {
  const has = (tables: readonly Table[], name: string, column?: string) =>
    tables.some(
      (table) =>
        sameName(table.name, name) && (!column || table.columns.some((one) => sameName(one, column))),
    );
  if (before.every(({ name, columns }) => columns.every((column) => has(after, name, column))))
    return (formula) => formula;
  return (formula) =>
    dropTableParts(formula, (name, column) => has(before, name, column) && !has(after, name, column));
}

/** Moves the tables and array ranges. The names are formulas, and are rewritten as such. */
export function movedNames(all: WorkbookNames, move: LineMove): WorkbookNames {
  if (![...all.tables, ...all.arrays].some(({ sheet }) => sheet === move.sheet)) return all;
  const tables = all.tables.flatMap((table) =>
    table.sheet === move.sheet ? (movedTable(table, move) ?? []) : table,
  );
  const arrays = all.arrays.flatMap((array) => {
    const range = array.sheet === move.sheet ? movedRange(array.range, move) : array.range;
    return range ? [{ ...array, range }] : [];
  });
  return { ...all, tables, arrays };
}

export function namesWithout(all: WorkbookNames, removed: string): WorkbookNames {
  const { names, tables, arrays } = all;
  const stays = ({ sheet }: { sheet: string | null }) => sheet !== removed;
  return { ...all, names: names.filter(stays), tables: tables.filter(stays), arrays: arrays.filter(stays) };
}
