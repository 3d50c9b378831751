// A cell of the file as a cell of the grid.
import type { CellKind, CellType, GridCell, TextRun } from '../../../codoc/grid.ts';
import type { CellBorders } from '../model/borders.ts';
import type { Theme } from './colours.ts';
import type { XlsxFile } from './file.ts';
import { daysFrom1904, isDateFormat, PLAIN_DATE } from './number-formats.ts';
import type { FileCell } from './read-row.ts';
import { type FileText, plainText } from './strings.ts';
import { fontIn, lookIn, oedBorderIn, type Style } from './styles.ts';
import { decodeText } from './xml.ts';

/** A style as the grid shows it, worked out once for all its cells. */
export interface ShownStyle {
  theme: Theme;
  style: Style;
  format: string;
  isDate: boolean;
  /** What its numbers gain in the grid. */
  days: number;
  look: GridCell;
  borders: CellBorders | undefined;
  /** The grid's cell for an empty one; nothing when the style does not show on it. */
  empty: GridCell | undefined;
  /** By kind; the cells share these records. */
  types: { [Kind in CellKind]?: CellType };
}

export function shownStyle(style: Style, theme: Theme, date1904: boolean): ShownStyle {
  const format = style.format ?? 'General';
  const look = lookIn(style, theme);
  const shows = (['bg', 'ht', 'vt', 'tb', 'bl', 'it', 'un', 'cl', 'fc'] as const).some(
    (field) => look[field],
  );
  return {
    theme,
    style,
    format,
    isDate: isDateFormat(format),
    days: date1904 ? daysFrom1904(format) : 0,
    look,
    borders: oedBorderIn(style, theme),
    empty: style.format ? { ...look, ct: { fa: format, t: 'n' } } : shows ? look : undefined,
    types: {},
  };
}

/** A formula as people write it: files mark the newer functions with prefixes. */
export const withoutPrefixes = (formula: string): string =>
  formula.includes('_xl') ? formula.replace(/("[^"]*"|'[^']*')|\b_xl(?:fn|ws)\./gi, '$1') : formula;

const typeOf = (shown: ShownStyle, t: CellKind): CellType => (shown.types[t] ??= { fa: shown.format, t });

const BOOLEAN: CellType = { fa: 'General', t: 'b' };
const ERROR: CellType = { fa: 'General', t: 'e' };

const DAY_MS = 86_400_000;
const SERIAL_OF_1970 = 25_569;

/** Of an ISO date, a time, or both; not a number for any other text. */
function serialOf(text: string): number {
  const time = /^T?(\d\d:.*?)Z?$/.exec(text)?.[1];
  if (time) return Date.parse(`1970-01-01T${time}Z`) / DAY_MS;
  return Date.parse(/T[\d:.]+$/.test(text) ? `${text}Z` : text) / DAY_MS + SERIAL_OF_1970;
}

function runsIn(runs: Exclude<FileText, string>, { style, theme }: ShownStyle): TextRun[] {
  return runs.map(({ text, font = style.font }) => ({ v: text, ...fontIn(font, theme) }));
}

function textIn(text: FileText, shown: ShownStyle, kind: 'value' | 'result' | 'link'): GridCell {
  const { look, format } = shown;
  if (typeof text !== 'string' && kind === 'value')
    return { ...look, ct: { fa: 'General', t: 'inlineStr', s: runsIn(text, shown) } };
  const v = plainText(text);
  if (kind === 'result') return { v, ct: typeOf(shown, 'g'), ...look };
  return { v, m: v, ct: typeOf(shown, format === '@' && kind === 'value' ? 's' : 'g'), ...look };
}

/**
 * The cell with its value, or a formula's last result; nothing when it has none. The look is spread last: adding fields
 * to a copy of it is several times slower.
 */
function valueIn(
  cell: FileCell,
  shown: ShownStyle,
  file: XlsxFile,
  kind: 'value' | 'result' | 'link',
): GridCell | undefined {
  const { type, value } = cell;
  const { look } = shown;
  if (value === undefined) return undefined;
  if (typeof value !== 'string' || type === 'inlineStr') return textIn(value, shown, kind);
  if (type === 'str') return textIn(decodeText(value), shown, kind);
  const text = value.trim();
  if (!text) return undefined;
  if (type === 's') return textIn(file.strings[Number(text)] ?? '', shown, kind);
  if (type === 'e') return { v: text, ct: kind === 'result' ? typeOf(shown, 'e') : ERROR, ...look };
  if (type === 'b') {
    const v = !/^(0|false)$/i.test(text);
    return kind === 'result'
      ? { v, ct: BOOLEAN, ...look }
      : { v, m: v ? 'TRUE' : 'FALSE', ct: BOOLEAN, ...look };
  }
  const v = type === 'd' ? serialOf(text) : Number(text) + shown.days;
  if (!Number.isFinite(v)) return textIn(value, shown, kind);
  if (type === 'd' && !shown.isDate) return { v, ct: { fa: PLAIN_DATE, t: 'd' }, ...look };
  return { v, ct: typeOf(shown, shown.isDate ? 'd' : 'n'), ...look };
}

/** Nothing when the cell holds nothing that shows. `link` is the address of its hyperlink. */
export function oedCellIn(
  cell: FileCell,
  shown: ShownStyle,
  file: XlsxFile,
  link?: string,
): GridCell | undefined {
  if (cell.formula?.text) {
    const result = valueIn(cell, shown, file, 'result') ?? { ...shown.look, ct: typeOf(shown, 'n') };
    result.f = `=${withoutPrefixes(decodeText(cell.formula.text)).replace(/^=/, '')}`;
    return result;
  }
  const filled = valueIn(cell, shown, file, link ? 'link' : 'value');
  if (link && (filled?.v ?? '') === '') return textIn(link, shown, 'link');
  return filled ?? shown.empty;
}
