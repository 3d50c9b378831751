// CSV files: read into one sheet, and written so that a spreadsheet program opens them rightly.
import type { GridCell, GridSheet } from '../../codoc/grid.ts';
import { TooLarge } from '../base/archive.ts';
import type { CsvDialect } from '../state.ts';
import { MAX_COLUMNS, MAX_ROWS } from './formulas/addresses.ts';
import { blankSheet } from './model/blank.ts';
import { cellValue, eachCell, formatOf, isCovered } from './model/cells.ts';
import { formatted, shownText } from './model/display-text.ts';
import { isDateFormat, namesDay, PLAIN_DATE, placeholdersOf } from './xlsx/number-formats.ts';
import { MOST_CELLS, offeredColumns, offeredRows } from './xlsx/read-sheet.ts';

function utf16Of([first, second]: Uint8Array): CsvDialect['utf16'] {
  if (first === 0xff && second === 0xfe) return 'le';
  return first === 0xfe && second === 0xff && 'be';
}

/** Arabic words are runs of high bytes; the accented letters of Western languages mostly stand alone. */
function codePageOf(bytes: Uint8Array): string {
  let lead = 0;
  bytes.forEach((byte, i) => {
    if (byte > 127) lead += bytes[i - 1] > 127 || bytes[i + 1] > 127 ? 1 : -1;
  });
  return lead > 0 ? 'windows-1256' : 'windows-1252';
}

/** The file's text, without a byte-order mark. */
export function decodeCsv(bytes: Uint8Array): string {
  const utf16 = utf16Of(bytes);
  if (utf16) return new TextDecoder(`utf-16${utf16}`).decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder(codePageOf(bytes)).decode(bytes);
  }
}

function separatorOf(text: string): string {
  const unquoted = text.split('\n', 1)[0].replace(/"[^"]*"?/g, '');
  const [commas, semicolons, tabs] = [',', ';', '\t'].map((one) => unquoted.split(one).length);
  if (semicolons > commas && semicolons >= tabs) return ';';
  return tabs > commas ? '\t' : ',';
}

function fieldsOf(text: string, separator: string): string[][] {
  const rows: string[][] = [];
  let row: string[] = [];
  let field = '';
  let quoted = false;
  let from = 0;
  for (let i = 0; i < text.length; i++) {
    const character = text[i];
    if (
      character !== '"' &&
      (quoted || (character !== separator && character !== '\n' && character !== '\r'))
    )
      continue;
    field += text.slice(from, i);
    if (character !== '"') {
      row.push(field);
      field = '';
    } else if (quoted && text[i + 1] === '"') field += text[++i];
    else quoted = !quoted;
    if (character === '\n' || character === '\r') {
      rows.push(row);
      row = [];
      if (character === '\r' && text[i + 1] === '\n') i++;
    }
    from = i + 1;
  }
  field += text.slice(from);
  if (field || row.length > 0) rows.push([...row, field]);
  return rows;
}

/** Codes with leading zeros and numbers too long to be exact stay text. */
const isNumber = (field: string) =>
  field.length < 16 &&
  /^-?(?!0\d)(\d+(\.\d+)?|\.\d+)(e[+-]?\d+)?$/i.test(field) &&
  Number.isFinite(Number(field));

const valueOfField = (field: string) => (isNumber(field) ? Number(field) : field || null);

/** Rows of numbers, texts and null for an empty field. Any text gives rows. */
export const parseCsv = (text: string): (string | number | null)[][] =>
  fieldsOf(text, separatorOf(text)).map((row) => row.map(valueOfField));

const TYPES = {
  number: { fa: 'General', t: 'n' },
  code: { fa: '@', t: 's' },
  text: { fa: 'General', t: 'g' },
} as const;

/** `m` keeps a number as it was written, so that 1.50 or 12E3 is saved as it came. */
function cellOf(field: string): GridCell | undefined {
  const v = valueOfField(field);
  if (v === null) return undefined;
  if (typeof v === 'number') return { v, m: field, ct: TYPES.number };
  return { v, m: v, ct: /^[+-]?[\d.,]+$/.test(v) ? TYPES.code : TYPES.text };
}

/** `title` is the file's name without its extension. */
export function readCsv(bytes: Uint8Array, title: string): { sheet: GridSheet; dialect: CsvDialect } {
  const text = decodeCsv(bytes);
  const dialect = { separator: separatorOf(text), utf16: utf16Of(bytes) };
  const celldata: NonNullable<GridSheet['celldata']> = [];
  fieldsOf(text, dialect.separator).forEach((row, r) => {
    row.forEach((field, c) => {
      const v = cellOf(field);
      if (v && (celldata.push({ r, c, v }) > MOST_CELLS || r >= MAX_ROWS || c >= MAX_COLUMNS))
        throw new TooLarge('the file does not fit on a sheet');
    });
  });
  const name = title.replace(/[\\/?*[\]:]/g, ' ').slice(0, 31);
  const used = (axis: 'r' | 'c') => celldata.reduce((most, cell) => Math.max(most, cell[axis] + 1), 0);
  const size = { row: offeredRows(used('r')), column: offeredColumns(used('c')) };
  return { sheet: { ...blankSheet(name.trim() ? name : 'Sheet1', 'x1'), ...size, celldata }, dialect };
}

/** A spreadsheet's 15 digits, without the noise of binary fractions. */
const digitsOf = (value: number) => String(Number(value.toPrecision(15)));

/** Not rounded as it is shown, and a date in the one form that every region reads alike. */
function numberText(value: number, cell: GridCell): string {
  const format = formatOf(cell);
  if (isDateFormat(format) && value >= 0) {
    if (!namesDay(format)) return formatted('[h]:mm:ss', value);
    return formatted(Number.isInteger(value) ? PLAIN_DATE : `${PLAIN_DATE} hh:mm:ss`, value);
  }
  if (placeholdersOf(format).includes('%')) return `${digitsOf(value * 100)}%`;
  if (/^0+(\.0+)?$/.test(format) && Number(shownText(cell)) === value) return shownText(cell);
  return cell.m && isNumber(cell.m) && Number(cell.m) === value ? cell.m : digitsOf(value);
}

function textOf(cell: GridCell): string {
  // The file holds no formulas, so the cell would be lost.
  if (cell.f && cell.v === undefined) throw new Error('a formula has no result');
  const value = isCovered(cell) ? undefined : cellValue(cell);
  if (typeof value === 'number') return numberText(value, cell);
  return typeof value === 'boolean' ? shownText(cell) : (value ?? '');
}

function utf16Bytes(text: string, order: 'le' | 'be'): Uint8Array {
  const view = new DataView(new ArrayBuffer(text.length * 2));
  for (let i = 0; i < text.length; i++) view.setUint16(i * 2, text.charCodeAt(i), order === 'le');
  return new Uint8Array(view.buffer);
}

/** The sheet's values, all rows equally long. Without the byte-order mark spreadsheet programs would garble Arabic. */
export function oedCsv(sheet: Partial<GridSheet>, dialect?: CsvDialect | null): Uint8Array {
  const separator = dialect?.separator ?? ',';
  const rows: string[][] = [];
  let width = 0;
  eachCell(sheet as GridSheet, (cell, r, c) => {
    const text = textOf(cell);
    if (!text) return;
    // Readers tell the separator by the first line, so there no other may stand outside quotes.
    const needsQuotes = text.includes(separator) || (r === 0 ? /["\r\n,;\t]/ : /["\r\n]/).test(text);
    (rows[r] ??= [])[c] = needsQuotes ? `"${text.replaceAll('"', '""')}"` : text;
    width = Math.max(width, c + 1);
  });
  // A single column shows no separator, and is read as if it had commas.
  if (width === 1 && separator !== ',') return oedCsv(sheet, { ...dialect!, separator: ',' });
  const lines = Array.from(
    rows,
    (row = ['']) => `${row.join(separator)}${separator.repeat(width - row.length)}\r\n`,
  );
  const text = `\ufeff${lines.join('')}`;
  return dialect?.utf16 ? utf16Bytes(text, dialect.utf16) : new TextEncoder().encode(text);
}
