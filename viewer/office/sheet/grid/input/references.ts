// References in a formula that is being typed: where one may be put in, and how it is written.
import type { GridSheet, Range } from '../../../../codoc/grid.ts';
import { columnName, parseRange, rangeName } from '../../formulas/addresses.ts';
import { piecesOf, referencesOf, sameName, sheetPrefix } from '../../formulas/references.ts';
import { spansAll } from '../../model/commands/target.ts';
import { extentAt } from '../../model/merges.ts';
import { contains, rangeOf } from '../../model/ranges.ts';
import type { Workbook } from '../../model/workbook.ts';

/** Whether the caret stands where a formula lacks an operand: after an operator or a bracket, and outside quotes. */
export function takesReference(text: string, [from, to]: readonly [number, number]): boolean {
  const before = text.slice(0, from).replace(/["“”][^"“”]*["“”]|'[^']*'/g, 'x');
  return /^=([^"“”']*[-+*/^&(,;:<>=،؛×÷−])?\s*$/.test(before) && !/^[\p{L}\d$"'(]/u.test(text.slice(to));
}

const NEXT_ANCHORS: Record<string, string> = { A1: '$A$1', $A$1: 'A$1', A$1: '$A1', $A1: 'A1' };

/** F4: the reference at the caret goes from A1 to $A$1, A$1, $A1 and back. Null when there is none. */
export function withNextAnchors(text: string, caret: number): { text: string; end: number } | null {
  const piece = piecesOf(text).find(
    ({ kind, start, end }) => kind === 'range' && start <= caret && caret <= end,
  );
  if (!piece || !text.startsWith('=')) return null;
  const address = text.slice(piece.body, piece.end);
  const [, column, row] = /^(\$?)[a-z]+(\$?)\d/i.exec(address) ?? [];
  if (column === undefined) return null;
  const anchored = address.replace(/\$?([a-z]+)\$?(\d+)/gi, (_, letters, digits) =>
    NEXT_ANCHORS[`${column}A${row}1`].replace('1', digits).replace('A', letters),
  );
  const before = text.slice(0, piece.body) + anchored;
  return { text: before + text.slice(piece.end), end: before.length };
}

/** "B3", "B3:D9", "B:D" or "3:9". A merged cell goes by its first. */
function addressOf(sheet: GridSheet, range: Range): string {
  const { row, column } = range;
  if (spansAll(sheet, range, 'c')) return `${row[0] + 1}:${row[1] + 1}`;
  if (spansAll(sheet, range, 'r')) return `${columnName(column[0])}:${columnName(column[1])}`;
  return rangeName(contains(extentAt(sheet, row[0], column[0]), range) ? rangeOf(row[0], column[0]) : range);
}

/** For a formula on the sheet `home`. */
export const referenceTo = (sheet: GridSheet, range: Range, home: string): string =>
  (sheet.index === home ? '' : sheetPrefix(sheet.name)) + addressOf(sheet, range);

/** The ranges of `sheet` that a formula on the sheet `home` names. */
export function rangesNamed(formula: string, sheet: GridSheet, home: string): Range[] {
  return referencesOf(formula)
    .ranges.filter(({ sheets }) =>
      sheets.length > 0 ? sameName(sheets[0], sheet.name) : sheet.index === home,
    )
    .map(({ range }) => range);
}

/** What an address, with or without its sheet, or a defined name stands for. */
export function placeNamed(book: Workbook, text: string): { sheet: GridSheet; range: Range } | null {
  const name = book.names.names.find(
    (one) => sameName(one.name, text) && (one.sheet === null || one.sheet === book.active.index),
  );
  const [, prefix, address] = /^(?:(.+)!)?(.*)$/s.exec(name?.formula ?? text)!;
  const sheetName = prefix?.replace(/^'(.*)'$/, '$1').replaceAll("''", "'");
  const sheet = sheetName ? book.sheets().find((one) => sameName(one.name, sheetName)) : book.active;
  const range = parseRange(address);
  return sheet && sheet.hide !== 1 && range ? { sheet, range } : null;
}
