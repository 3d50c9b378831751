// Cell addresses as people and formulas write them ("B3", "$A$1:C9", "A:C", "2:5"). Rows and columns count from 0.
import type { Range } from '../../../codoc/grid.ts';

/** The size of a worksheet. */
export const MAX_ROWS = 1_048_576;
export const MAX_COLUMNS = 16_384;

export function columnName(c: number): string {
  const last = String.fromCharCode(65 + (c % 26));
  return c < 26 ? last : columnName(Math.floor(c / 26) - 1) + last;
}

export function columnIndex(letters: string): number {
  let number = 0;
  for (let i = 0; i < letters.length; i++) number = number * 26 + (letters.charCodeAt(i) & 31);
  return number - 1;
}

export const cellName = (r: number, c: number): string => `${columnName(c)}${r + 1}`;

/** "B3" for one cell, else "B3:D9". */
export function rangeName({ row, column }: Range): string {
  const first = cellName(row[0], column[0]);
  return row[0] === row[1] && column[0] === column[1] ? first : `${first}:${cellName(row[1], column[1])}`;
}

/** The first and last line that an address names, and whether each has a "$". */
export interface Span {
  lines: [number, number];
  fixed: [boolean, boolean];
}

/** An address taken apart. Whole columns have no `row`, whole rows no `column`. */
export interface Address {
  row: Span | null;
  column: Span | null;
  /** The range operator as written; empty for a single cell. */
  joint: string;
}

const ADDRESS = /^(?:(\$?)([A-Z]{1,3}))?(?:(\$?)(\d+))?(?:(\.?:\.?)(?:(\$?)([A-Z]{1,3}))?(?:(\$?)(\d+))?)?$/i;

export function span(first: number, last: number, firstFixed: boolean, lastFixed: boolean): Span {
  return first <= last
    ? { lines: [first, last], fixed: [firstFixed, lastFixed] }
    : { lines: [last, first], fixed: [lastFixed, firstFixed] };
}

const fits = (one: Span | null, size: number) => !one || (one.lines[0] >= 0 && one.lines[1] < size);
export const isOnSheet = ({ row, column }: Address): boolean =>
  fits(row, MAX_ROWS) && fits(column, MAX_COLUMNS);

export function parseAddress(text: string): Address | null {
  const found = ADDRESS.exec(text);
  if (!found) return null;
  const [, fixC, c, fixR, r, joint = ''] = found;
  const [fixC2, c2, fixR2, r2] = joint ? found.slice(6) : found.slice(1);
  if (joint ? !c !== !c2 || !r !== !r2 || !(c || r) : !(c && r)) return null;
  const address = {
    row: r ? span(Number(r) - 1, Number(r2) - 1, !!fixR, !!fixR2) : null,
    column: c ? span(columnIndex(c), columnIndex(c2), !!fixC, !!fixC2) : null,
    joint,
  };
  return isOnSheet(address) ? address : null;
}

function corner({ row, column }: Address, end: 0 | 1): string {
  const letters = column ? (column.fixed[end] ? '$' : '') + columnName(column.lines[end]) : '';
  return row ? letters + (row.fixed[end] ? '$' : '') + (row.lines[end] + 1) : letters;
}

export const printAddress = (address: Address): string =>
  address.joint ? corner(address, 0) + address.joint + corner(address, 1) : corner(address, 0);

export const rangeOfAddress = ({ row, column }: Address): Range => ({
  row: row?.lines ?? [0, MAX_ROWS - 1],
  column: column?.lines ?? [0, MAX_COLUMNS - 1],
});

/** The cells that a text names; whole lines reach to the worksheet's end. Null when it is no address. */
export function parseRange(text: string): Range | null {
  const address = parseAddress(text.trim());
  return address && rangeOfAddress(address);
}
