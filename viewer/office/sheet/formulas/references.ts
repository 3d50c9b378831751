// Finds what a formula's text refers to. The text may have its "=" or not.
import { tokenize } from '@borgar/fx/xlsx';
import type { Range } from '../../../codoc/grid.ts';
import { parseAddress, rangeOfAddress } from './addresses.ts';

/** A piece of a formula. Its sheet prefix, with the "!", runs from `start` to `body`. */
export interface Piece {
  kind: 'range' | 'name' | 'table' | 'function' | 'broken';
  start: number;
  body: number;
  end: number;
}

const KINDS: Record<string, Piece['kind']> = {
  range: 'range',
  range_beam: 'range',
  range_named: 'name',
  structured: 'table',
  func: 'function',
};
const PREFIX = /^(?:'(?:[^']|'')*'|(?:\[[^\]]*\])?[^'![]*)!/;

function findPieces(formula: string): Piece[] {
  const pieces: Piece[] = [];
  const tokens = tokenize(formula);
  let end = 0;
  tokens.forEach(({ type, value }, i) => {
    const start = end;
    end += value.length;
    const kind = KINDS[type];
    if (kind) pieces.push({ kind, start, body: start + (PREFIX.exec(value)?.[0].length ?? 0), end });
    else if (type.startsWith('context') && tokens[i + 1]?.value === '!' && tokens[i + 2]?.type === 'error')
      pieces.push({ kind: 'broken', start, body: end + 1, end: end + 1 + tokens[i + 2].value.length });
  });
  return pieces;
}

const MAX_SHAPES = 5000;
const piecesByShape = new Map<string, Piece[]>();

/**
 * The formulas of a column differ only in their digits, so their pieces lie at the same places and one of them is
 * tokenized for all. Seven digits may or may not be a row: such a formula stands for itself.
 */
export function piecesOf(formula: string): readonly Piece[] {
  const shape = /\d{7}/.test(formula) ? formula : formula.replace(/\d/g, '1');
  let pieces = piecesByShape.get(shape);
  if (!pieces) {
    if (piecesByShape.size >= MAX_SHAPES) piecesByShape.clear();
    piecesByShape.set(shape, (pieces = findPieces(shape)));
  }
  return pieces;
}

/** The sheets that a piece names: none, one, or the two ends of "Jan:Mar!". Null when it is in another workbook. */
export function sheetsOf(formula: string, { start, body }: Piece): string[] | null {
  if (start === body) return [];
  const prefix = formula.slice(start, body - 1);
  const plain = prefix.startsWith("'") ? prefix.slice(1, -1).replaceAll("''", "'") : prefix;
  return /\[.*\]/.test(plain) ? null : plain.split(':');
}

export const sameName = (a: string, b: string): boolean => a === b || a.toLowerCase() === b.toLowerCase();

const needsQuotes = (name: string) =>
  !/^[A-Za-z_][\w.]*$/.test(name) || /^(?:[A-Z]{1,3}\d+|(?:R\d*)?(?:C\d*)?|TRUE|FALSE)$/i.test(name);

/** What stands before an address on this sheet, or on the sheets between two: "Data!", "'Price list'!". */
export function sheetPrefix(...names: string[]): string {
  const joined = names.join(':');
  return names.some(needsQuotes) ? `'${joined.replaceAll("'", "''")}'!` : `${joined}!`;
}

export interface RangeReference {
  /** Names: none for the formula's own sheet, one, or the two ends of a run of sheets. */
  sheets: string[];
  range: Range;
  /** Where it stands in the text. */
  start: number;
  end: number;
}

export interface References {
  ranges: RangeReference[];
  /** Defined names and bare table names, without a sheet prefix. */
  names: string[];
  /** Structured references as written. */
  tables: string[];
  /** In upper case, without "_xlfn.". */
  functions: string[];
  /** Whether it reads another workbook. */
  external: boolean;
}

export function referencesOf(formula: string): References {
  const found: References = { ranges: [], names: [], tables: [], functions: [], external: false };
  for (const piece of piecesOf(formula)) {
    const sheets = sheetsOf(formula, piece);
    const text = formula.slice(piece.body, piece.end);
    if (!sheets) found.external = true;
    else if (piece.kind === 'function')
      found.functions.push(text.replace(/^(?:_xl\w+\.)+/i, '').toUpperCase());
    else if (piece.kind === 'table') found.tables.push(text);
    else if (piece.kind !== 'broken') {
      const address = piece.kind === 'range' && parseAddress(text);
      if (address)
        found.ranges.push({ sheets, range: rangeOfAddress(address), start: piece.start, end: piece.end });
      else found.names.push(text);
    }
  }
  return found;
}
