// Small workbooks in memory for tests, written and read by cell addresses.
import type { GridCell, GridSheet, WorkbookNames } from '../../viewer/codoc/grid.ts';
import { parseRange } from '../../viewer/office/sheet/formulas/addresses.ts';
import { cellAt } from '../../viewer/office/sheet/model/cells.ts';
import { linesIn, type Target } from '../../viewer/office/sheet/model/commands/target.ts';
import { shownText } from '../../viewer/office/sheet/model/display-text.ts';
import type { BookEdit } from '../../viewer/office/sheet/model/edits.ts';
import { Workbook } from '../../viewer/office/sheet/model/workbook.ts';

/** A text that begins with "=" is a formula; null is no cell. */
export type Content = string | number | boolean | GridCell | null;

function cellOf(content: Exclude<Content, null>): GridCell {
  if (typeof content === 'object') return content;
  return typeof content === 'string' && content.startsWith('=') ? { f: content } : { v: content };
}

/** Each sheet's index is its first name. */
export function workbookOf(sheets: Record<string, Content[][]>, names?: Partial<WorkbookNames>) {
  const records = Object.entries(sheets).map(
    ([name, rows], order): GridSheet => ({
      name,
      index: name,
      order,
      status: order === 0 ? 1 : 0,
      row: Math.max(rows.length + 40, 100),
      column: 26,
      hyperlink: {},
      celldata: rows.flatMap((row, r) =>
        row.flatMap((one, c) => (one === null ? [] : { r, c, v: cellOf(one) })),
      ),
    }),
  );
  const book = new Workbook(records, { names: [], tables: [], arrays: [], ...names });

  /** "A1:B2", "Other!A:A" or "A1,C3"; without a sheet, the first. */
  const at = (address: string): Target => {
    const [ranges, index = records[0].index] = address.split('!').reverse();
    return { book, sheet: book.sheet(index)!, ranges: ranges.split(',').map((text) => parseRange(text)!) };
  };
  const cells = (address: string) => {
    const { sheet, ranges } = at(address);
    return linesIn(ranges[0].row).map((r) => linesIn(ranges[0].column).map((c) => cellAt(sheet, r, c)));
  };
  return {
    book,
    at,
    cell: (address: string) => cells(address)[0][0],
    /** Each row as its formulas and shown texts, with "|" between them. */
    rows: (address: string) =>
      cells(address).map((row) => row.map((cell) => cell?.f ?? shownText(cell)).join('|')),
    run: (result: readonly BookEdit[] | { edits: BookEdit[] }) =>
      book.apply('edits' in result ? result.edits : result, 'person'),
  };
}
