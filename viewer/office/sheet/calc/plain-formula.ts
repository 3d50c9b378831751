// Writes a formula with plain addresses only, for the engine and for finding its readers alike: names, tables and runs of
// sheets become ranges, and a range where one value is wanted becomes its cell in the formula's row or column.
import { parseStructRef } from '@borgar/fx/xlsx';
import type { Range } from '../../../codoc/grid.ts';
import { parseRange, rangeName } from '../formulas/addresses.ts';
import { type Piece, piecesOf, sameName, sheetPrefix, sheetsOf } from '../formulas/references.ts';
import { translateFormula } from '../formulas/rewrite.ts';
import type { Table } from '../model/names.ts';
import { areaOf, heightOf, holds, rangeOf, widthOf } from '../model/ranges.ts';
import type { Area, BookContents, Spot } from './contents.ts';

export interface PlainFormula {
  text: string;
  reads: Area[];
  /** In upper case. */
  functions: string[];
  /** It reads another workbook. */
  external: boolean;
  /** Its meaning may change with the places of cells and sheets, though its text stays. */
  placed: boolean;
  /** It makes a range of its own, as "A1:INDEX(…)" does. */
  spanning: boolean;
}

const BROKEN = '#REF!';
/** Names may hold names, even themselves. */
const MOST_NAMES = 200;

const namesIn = (list: string) => new Set(list.split(/\s+/));
/** Functions that take one number in every argument. */
const NUMERIC = namesIn(
  `ABS INT ROUND ROUNDUP ROUNDDOWN TRUNC CEILING FLOOR MOD POWER SQRT EXP LN LOG LOG10 SIGN SIN COS TAN ASIN ACOS ATAN
  ATAN2 SINH COSH TANH ASINH ACOSH ATANH RADIANS DEGREES EVEN ODD FACT COMBIN PMT PV FV NPER`,
);
/** Other functions that take one value in every argument. */
const SCALAR = namesIn(
  `IF IFERROR IFNA CHOOSE NOT LEFT RIGHT MID LEN TRIM CLEAN UPPER LOWER PROPER TEXT VALUE FIND SEARCH SUBSTITUTE
  REPLACE REPT EXACT CHAR CODE CONCATENATE DOLLAR FIXED ISBLANK ISERR ISERROR ISNA ISNUMBER ISTEXT ISNONTEXT ISLOGICAL
  DATE TIME YEAR MONTH DAY HOUR MINUTE SECOND WEEKDAY DATEVALUE`,
);
/** Functions that take one value in one argument. */
const SCALAR_ARGUMENT: Record<string, number> = { VLOOKUP: 0, HLOOKUP: 0, MATCH: 0, SUMIF: 1, COUNTIF: 1 };

/** An open bracket: `name` is empty when it only groups. `first` is the call's first range. */
interface Call {
  name: string;
  argument: number;
  first?: Range;
}

/** Follows the brackets and commas of a text that holds no reference. */
function follow(calls: Call[], text: string, name: string): void {
  for (const [sign] of text.matchAll(/"[^"]*"|[(){},]/g)) {
    if (sign === '(' || sign === '{') calls.push({ name, argument: 0 });
    else if (sign === ')' || sign === '}') calls.pop();
    else if (sign === ',' && calls.length > 0) calls[calls.length - 1].argument++;
    name = '';
  }
}

const wantsOneValue = (calls: Call[]) =>
  calls.every(
    ({ name, argument }) =>
      !name || NUMERIC.has(name) || SCALAR.has(name) || SCALAR_ARGUMENT[name] === argument,
  );

/** The range's cell in the row or column of a formula; null when it has none. */
export function cellInLine(range: Range, { r, c }: Spot): Range | null {
  const row = heightOf(range) === 1 ? range.row[0] : r;
  const column = widthOf(range) === 1 ? range.column[0] : c;
  return holds(range, row, column) ? rangeOf(row, column) : null;
}

function tableRows({ range, header, totals }: Table, section: string, r: number): number[] {
  const [top, bottom] = range.row;
  const [first, last] = [top + Number(header), bottom - Number(totals)];
  if (section === 'all') return [top, bottom];
  if (section === 'headers') return header ? [top] : [];
  if (section === 'totals') return totals ? [bottom] : [];
  if (section === 'this row') return r >= first && r <= last ? [r] : [];
  return [first, last];
}

function tableAddress(text: string, book: BookContents, spot: Spot): string {
  const { table: name, columns = [], sections = [] } = parseStructRef(text) ?? { table: text };
  const table = book.names.tables.find((one) =>
    name ? sameName(one.name, name) : one.sheet === spot.sheet && holds(one.range, spot.r, spot.c),
  );
  const sheet = book.sheets.find(({ index }) => index === table?.sheet);
  if (!table || !sheet) return BROKEN;
  const rows = (sections.length > 0 ? sections : ['data']).flatMap((one) => tableRows(table, one, spot.r));
  const places = columns.map((column) => table.columns.findIndex((one) => sameName(one, column)));
  if (places.includes(-1)) return BROKEN;
  if (rows.length === 0) return sections.includes('this row') ? '#VALUE!' : BROKEN;
  const lines = places.length > 0 ? places.map((place) => table.range.column[0] + place) : table.range.column;
  const range = rangeOf(Math.min(...rows), lines[0], Math.max(...rows), lines[lines.length - 1]);
  return sheetPrefix(sheet.name) + rangeName(range);
}

/** `change` gets each piece with the text since the one before. */
function replaced(formula: string, change: (piece: Piece, between: string) => string): string {
  let text = '';
  let done = 0;
  for (const piece of piecesOf(formula)) {
    const between = formula.slice(done, piece.start);
    text += between + change(piece, between);
    done = piece.end;
  }
  return text + formula.slice(done);
}

export class FormulaExpander {
  private readonly book: BookContents;
  private readonly places: Map<string, number>;
  /** By "index!name" in lower case, with no index for a name of the whole workbook. */
  private readonly names: Map<string, string>;

  constructor(book: BookContents) {
    this.book = book;
    this.places = new Map(book.sheets.map(({ name }, i) => [name.toLowerCase(), i]));
    this.names = new Map(
      book.names.names.map(({ name, sheet, formula }) => [`${sheet ?? ''}!${name.toLowerCase()}`, formula]),
    );
  }

  /** The sheets from one name to the other; none when a name is unknown. */
  private sheetsBetween(names: string[]): BookContents['sheets'] {
    const places = names.map((name) => this.places.get(name.toLowerCase()) ?? -1);
    return places.includes(-1) ? [] : this.book.sheets.slice(Math.min(...places), Math.max(...places) + 1);
  }

  private withoutNames(formula: string, spot: Spot, budget = { names: MOST_NAMES }): string {
    if (this.names.size + this.book.names.tables.length === 0) return formula;
    return replaced(formula, (piece) => {
      const whole = formula.slice(piece.start, piece.end);
      const sheets = sheetsOf(formula, piece);
      if (!sheets || (piece.kind !== 'name' && piece.kind !== 'table')) return whole;
      const name = formula.slice(piece.body, piece.end);
      if (piece.kind === 'table' || this.book.names.tables.some((table) => sameName(table.name, name)))
        return tableAddress(name, this.book, spot);
      const scope = sheets.length > 0 ? this.sheetsBetween(sheets)[0]?.index : spot.sheet;
      const key = `!${name.toLowerCase()}`;
      const meaning = this.names.get(scope + key) ?? this.names.get(key);
      if (meaning === undefined || budget.names-- <= 0) return whole;
      // A name's references without "$" are written as seen from A1.
      const text = this.withoutNames(translateFormula(meaning, spot.r, spot.c), spot, budget);
      const [first] = piecesOf(text);
      return first?.start === 0 && first.end === text.length ? text : `(${text})`;
    });
  }

  /** In an array formula every range stays whole. */
  expand(written: string, spot: Spot, array: boolean): PlainFormula {
    const formula = this.withoutNames(written, spot);
    const found: PlainFormula = {
      text: '',
      reads: [],
      functions: [],
      external: false,
      placed: formula !== written || formula.includes(BROKEN),
      spanning: false,
    };
    const calls: Call[] = [];
    let opening = '';

    const plainRange = (piece: Piece, range: Range, names: string[]): string => {
      const address = formula.slice(piece.body, piece.end);
      const sheets = names.length > 0 ? this.sheetsBetween(names) : null;
      if (sheets && sheets.length !== 1) {
        found.placed = true;
        for (const { index } of sheets) found.reads.push({ sheet: index, range });
        return sheets.map(({ name }) => sheetPrefix(name) + address).join(',') || BROKEN;
      }
      const call = calls[calls.length - 1];
      const joined = formula[piece.start - 1] === ':' || formula[piece.end] === ':';
      found.spanning ||= joined;
      let read: Range | null = range;
      if (!array && areaOf(range) > 1 && !joined && wantsOneValue(calls)) {
        found.placed = true;
        read = cellInLine(range, spot);
      } else if (call?.first && call.argument === 2 && /^(?:SUM|AVERAGE)IF$/.test(call.name)) {
        // The cells to add up take the shape of those that are tested.
        const [r, c] = [range.row[0], range.column[0]];
        if (areaOf(range) < areaOf(call.first))
          read = rangeOf(r, c, r + heightOf(call.first) - 1, c + widthOf(call.first) - 1);
      }
      if (call?.argument === 0) call.first ??= range;
      if (!read) return '#VALUE!';
      found.reads.push({ sheet: sheets?.[0].index ?? spot.sheet, range: read });
      const text = (sheets ? sheetPrefix(sheets[0].name) : '') + (read === range ? address : rangeName(read));
      // The engine's arithmetic reads a number that is stored as text, but its functions do not.
      const isArgument =
        /[(,]\s*$/.test(formula.slice(0, piece.start)) && /^\s*[,)]/.test(formula.slice(piece.end));
      return isArgument && NUMERIC.has(call?.name) ? `${text}*1` : text;
    };

    found.text = replaced(formula, (piece, between) => {
      follow(calls, between, opening);
      opening = '';
      const body = formula.slice(piece.body, piece.end);
      const names = sheetsOf(formula, piece);
      found.external ||= !names;
      if (!names || piece.kind === 'broken') return BROKEN;
      if (piece.kind === 'function') {
        found.spanning ||= between.endsWith(':');
        opening = body.replace(/^(?:_xl\w+\.)+/i, '').toUpperCase();
        found.functions.push(opening);
        return opening;
      }
      const range = piece.kind === 'range' && parseRange(body);
      return range ? plainRange(piece, range, names) : body.replace(/^_xlpm\./i, '');
    });
    return found;
  }
}
