// Cells as other programs take and give them on the clipboard: text with tabs, and an HTML table.
import { isValidFormat } from 'numfmt';
import type { GridCell } from '../../../codoc/grid.ts';
import { cellValue, formatOf, isCovered } from './cells.ts';
import { isGeneral, shownText } from './display-text.ts';
import { oedFontName, oedNormHex } from './style.ts';
import { kindOf, withContent } from './values.ts';

type Rows = readonly (readonly (GridCell | undefined)[])[];

const quoted = (text: string) => (/[\t\n\r]|^"/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);

export const toTsv = (rows: Rows): string =>
  rows.map((row) => row.map((cell) => quoted(shownText(cell))).join('\t')).join('\n');

/** Where the quotes that open at `start` close, if they hold a whole field; else -1. */
function closingQuote(text: string, start: number): number {
  let at = text.indexOf('"', start + 1);
  while (at >= 0 && text[at + 1] === '"') at = text.indexOf('"', at + 2);
  return at >= 0 && '\t\n'.includes(text[at + 1] ?? '\n') ? at : -1;
}

/** Quote marks count only around a whole field, so that 3/4" stays as it is. A last line end makes no row. */
export function parseTsv(raw: string): string[][] {
  const text = raw.replace(/\r\n?/g, '\n').replace(/\n$/, '');
  const rows: string[][] = [[]];
  const separator = /[\t\n]|$/g;
  for (let at = 0; at <= text.length; ) {
    const close = text[at] === '"' ? closingQuote(text, at) : -1;
    separator.lastIndex = Math.max(at, close);
    const end = separator.exec(text)!.index;
    rows.at(-1)!.push(close < 0 ? text.slice(at, end) : text.slice(at + 1, close).replaceAll('""', '"'));
    if (text[end] === '\n') rows.push([]);
    at = end + 1;
  }
  return rows;
}

const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

function cssOf(cell: GridCell): string {
  const font = oedFontName(cell.ff).replace(/[^\p{L}\d -]/gu, '');
  const rules = {
    'font-family': font && `'${font}'`,
    'font-size': Number(cell.fs) && `${Number(cell.fs)}pt`,
    'font-weight': cell.bl && 'bold',
    'font-style': cell.it && 'italic',
    'text-decoration': [cell.un && 'underline', cell.cl && 'line-through'].filter(Boolean).join(' '),
    color: cell.fc && oedNormHex(cell.fc),
    'background-color': cell.bg && oedNormHex(cell.bg),
    'text-align': ['center', 'left', 'right'][Number(cell.ht)],
  };
  return Object.entries(rules)
    .flatMap(([name, value]) => (value ? `${name}:${value}` : []))
    .join(';');
}

/**
 * What a table's cell tells of the one that was copied. Other workbooks of this grid take the exact value from it, in
 * place of the rounded one that is shown.
 */
export interface CopiedCell {
  text: string;
  kind?: string;
  /** Only where it differs from the text. */
  value?: string;
  format?: string;
}

function exactAttributes(cell: GridCell, text: string): string {
  const [value, format] = [cellValue(cell), formatOf(cell)];
  if (value === undefined) return '';
  const attributes: Omit<CopiedCell, 'text'> = {
    kind: kindOf(value, format),
    ...(String(value) !== text && { value: String(value) }),
    ...(!isGeneral(format) && { format }),
  };
  return Object.entries(attributes)
    .map(([name, one]) => ` data-${name}="${escaped(one)}"`)
    .join('');
}

const MOST_FORMAT = 255;

/** The table comes from the clipboard: nothing for what is no value of its kind. A text stays one, whatever it looks like. */
export function exactCell({ text, kind, value = text, format = '' }: CopiedCell): GridCell | null {
  const isNumber = (kind === 'n' || kind === 'd') && value.trim() !== '' && Number.isFinite(Number(value));
  const isText = kind === 's' || kind === 'g' || (kind === 'e' && kindOf(value, '') === 'e');
  const isBoolean = kind === 'b' && /^(?:true|false)$/i.test(value);
  if (!isNumber && !isText && !isBoolean) return null;
  const isKnown = format && format.length <= MOST_FORMAT && isValidFormat(format);
  const v = isNumber ? Number(value) : isBoolean ? value.toLowerCase() === 'true' : value;
  return withContent(null, v === '' ? undefined : v, undefined, isKnown ? format : 'General');
}

function tableCell(cell: GridCell | undefined, withMerges: boolean): string {
  if (!cell) return '<td></td>';
  if (withMerges && isCovered(cell)) return '';
  const spans =
    withMerges && cell.mc ? ` rowspan="${Number(cell.mc.rs)}" colspan="${Number(cell.mc.cs)}"` : '';
  const [css, text] = [cssOf(cell), shownText(cell)];
  const attributes = `${spans}${css && ` style="${css}"`}${exactAttributes(cell, text)}`;
  return `<td${attributes}>${escaped(text).replaceAll('\n', '<br>')}</td>`;
}

/** `withMerges` only when the rows hold each of their merges whole. `mark` tells whose table it is. */
export function toHtml(rows: Rows, withMerges: boolean, mark: string): string {
  const lines = rows.map((row) => `<tr>${row.map((cell) => tableCell(cell, withMerges)).join('')}</tr>`);
  return `<meta charset="utf-8"><table data-cells="${mark}">${lines.join('')}</table>`;
}
