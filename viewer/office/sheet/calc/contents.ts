// What computing needs of a workbook, its values and formulas, and the messages between the page and the worker.
import type { GridCell, GridSheet, Range, WorkbookNames } from '../../../codoc/grid.ts';
import { cellValue, eachCell, type Value } from '../model/cells.ts';

export interface FormulaContent {
  f: string;
  v?: Value;
  /** The value is the file's, and the engine had only an error to put in its place. */
  kept?: boolean;
}

export type Content = Value | FormulaContent | undefined;
/** By row and column, with holes. */
export type Rows = (Content[] | undefined)[];

export interface BookContents {
  /** In tab order. */
  sheets: { index: string; name: string; row: number; column: number; rows: Rows }[];
  names: WorkbookNames;
}

export interface Spot {
  sheet: string;
  r: number;
  c: number;
}

export interface Area {
  sheet: string;
  range: Range;
}

/** What has happened since the results were last right. */
export interface Causes {
  areas: Area[];
  /** Lines or sheets came, went or moved. */
  layout: boolean;
  /** Rows were hidden or shown. */
  hiding: boolean;
  /** The person edited, so NOW and RAND are due. After a peer's edit they are not, or two screens would never settle. */
  volatile: boolean;
}

export const noCauses = (): Causes => ({ areas: [], layout: false, hiding: false, volatile: false });

/** By sheet, the rows hidden by hand and those hidden by a filter. */
export type HiddenRows = Record<string, { hidden: number[]; filtered: number[] }>;

export interface Request {
  /** Replaces all that the worker holds. */
  book?: BookContents;
  cells: (Spot & { content: Content })[];
  hiddenRows?: HiddenRows;
  /** The formulas that are due, or the next slice of the full run, which starts at this count of formulas. */
  task: { due: Causes } | { from: number };
}

/** Without `v` the cell's result is unknown. */
export type Result = Spot & { v?: Value; kept?: boolean };

export interface Reply {
  /** Only those that differ from what the cells hold. */
  results: Result[];
  /** Where the full run goes on; absent at its end. */
  next?: number;
}

export const isFormula = (content: Content): content is FormulaContent => typeof content === 'object';
export const valueIn = (content: Content): Value | undefined => (isFormula(content) ? content.v : content);

export const isError = (value: Value | undefined): boolean =>
  typeof value === 'string' && /^#(?:N\/A|NAME\?|(?:VALUE|REF|DIV\/0|NUM|NULL|SPILL|CALC)!)$/.test(value);

export const contentOf = (cell: GridCell | null | undefined): Content =>
  cell?.f ? { f: cell.f, v: cell.v ?? undefined } : cellValue(cell ?? undefined);

export function rowsOf(sheet: GridSheet): Rows {
  const rows: Rows = [];
  eachCell(sheet, (cell, r, c) => {
    const content = contentOf(cell);
    if (content !== undefined) (rows[r] ??= [])[c] = content;
  });
  return rows;
}

export function eachContent(rows: Rows, visit: (content: Content, r: number, c: number) => void): void {
  rows.forEach((row, r) => {
    row?.forEach((content, c) => {
      if (content !== undefined) visit(content, r, c);
    });
  });
}
