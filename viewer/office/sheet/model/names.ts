// A workbook's defined names, tables and array ranges, kept in step with its sheets.
import type { LineMove, WorkbookNames } from '../../../codoc/grid.ts';
import { shiftIdx } from '../../../codoc/model/lines.ts';
import { movedRange } from './moves.ts';

export const NO_NAMES: WorkbookNames = { names: [], tables: [], arrays: [] };

/** A formula's new text; `home` is the index of the sheet that it belongs to. */
export type Rewrite = (formula: string, home: string | null) => string;

export function rewrittenNames(all: WorkbookNames, rewrite: Rewrite): WorkbookNames {
  const names = all.names.map((name) => ({ ...name, formula: rewrite(name.formula, name.sheet) }));
  return names.every((name, i) => name.formula === all.names[i].formula) ? all : { ...all, names };
}

function movedColumns({ columns, range }: WorkbookNames['tables'][number], { d, at, n }: LineMove): string[] {
  const [first, last] = range.column;
  if (d === 'r') return columns;
  if (n < 0) return columns.filter((_, i) => shiftIdx(first + i, at, n) !== null);
  if (at <= first || at > last) return columns;
  const taken = new Set(columns.map((name) => name.toLowerCase()));
  const added: string[] = [];
  for (let i = 1; added.length < n; i++) if (!taken.has(`column${i}`)) added.push(`Column${i}`);
  return [...columns.slice(0, at - first), ...added, ...columns.slice(at - first)];
}

/** Moves the tables and array ranges. The names are formulas, and are rewritten as such. */
export function movedNames(all: WorkbookNames, move: LineMove): WorkbookNames {
  if (![...all.tables, ...all.arrays].some(({ sheet }) => sheet === move.sheet)) return all;
  const tables = all.tables.flatMap((table) => {
    if (table.sheet !== move.sheet) return [table];
    const range = movedRange(table.range, move);
    return range ? [{ ...table, range, columns: movedColumns(table, move) }] : [];
  });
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
