// What a cell shows: its value in its number format.
import { format, formatColor, isDateFormat } from 'numfmt';
import type { GridCell } from '../../../codoc/grid.ts';
import { cellValue, formatOf } from './cells.ts';

const OPTIONS = { throws: false, nbsp: false };

export const isGeneral = (code: string): boolean => /^general$/i.test(code);

export function isDateCode(code: string): boolean {
  return !isGeneral(code) && isDateFormat(code);
}

/** The language beside a currency sign, as in "[$€-407]", is the sign's: a number keeps its usual marks. */
const withoutLanguages = (code: string): string => code.replace(/\[\$([^\]-]*)-[^\]]*\]/g, '[$$$1]');

export const formatted = (code: string, value: string | number): string =>
  format(code.includes('[$') && !isDateCode(code) ? withoutLanguages(code) : code, value, OPTIONS);

export function shownText(cell: GridCell | undefined): string {
  const value = cellValue(cell);
  if (value === undefined) return '';
  if (typeof value === 'boolean') return value ? 'TRUE' : 'FALSE';
  const code = formatOf(cell);
  if (typeof value === 'number') return formatted(code === '@' ? 'General' : code, value);
  const hasTextSection = code !== '@' && (code.includes('@') || code.split(';').length > 3);
  return hasTextSection && cell?.ct?.t !== 'e' ? formatted(code, value) : value;
}

/** The CSS colour that the number format gives the value, as "[Red]" does. It goes before the font's. */
export function shownColour(cell: GridCell | undefined): string | undefined {
  const [code, value] = [formatOf(cell), cellValue(cell)];
  if (value === undefined || !code.includes('[')) return undefined;
  const colour = formatColor(code, value, OPTIONS);
  return typeof colour === 'string' ? colour : undefined;
}

/** 0 centre, 1 left, 2 right, by the kind of value; null for a text, which goes by its direction. */
export function naturalAlignment(cell: GridCell | undefined): 0 | 1 | 2 | null {
  if (typeof cell?.v === 'boolean' || cell?.ct?.t === 'e') return 0;
  if (typeof cell?.v !== 'number') return null;
  return formatOf(cell) === '@' ? 1 : 2;
}

/** Ever shorter ways to write a number: with fewer decimals, then with an exponent. */
function* shorter(value: number): Generator<string> {
  const size = Math.abs(value);
  if (size < 1e11)
    for (let decimals = 9; decimals >= 0; decimals--) {
      const rounded = Number(value.toFixed(decimals));
      if (rounded !== 0 && size >= 1e-4) yield formatted('General', rounded);
    }
  for (let decimals = 5; decimals >= 0; decimals--)
    yield formatted(`0.${'#'.repeat(decimals)}E+00`, value).replace('.E', 'E');
  if (size < 0.5) yield '0';
}

/**
 * The text of a number in a column that may be too narrow. A number is never cut off: one without a format is
 * rounded, and where that does not help the cell is filled with "#". Other values are answered as they are.
 */
export function fittedText(cell: GridCell | undefined, fits: (text: string) => boolean): string {
  const text = shownText(cell);
  if (typeof cell?.v !== 'number' || fits(text)) return text;
  if (isGeneral(formatOf(cell))) for (const short of shorter(cell.v)) if (fits(short)) return short;
  let marks = '#';
  while (marks.length < text.length * 2 && fits(`${marks}#`)) marks += '#';
  return marks;
}
