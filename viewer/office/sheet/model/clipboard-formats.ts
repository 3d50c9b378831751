// Cells as other programs take and give them on the clipboard: text with tabs, and an HTML table.
import type { GridCell } from '../../../codoc/grid.ts';
import { isCovered } from './cells.ts';
import { shownText } from './display-text.ts';
import { oedFontName, oedNormHex } from './style.ts';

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

function tableCell(cell: GridCell | undefined, withMerges: boolean): string {
  if (!cell) return '<td></td>';
  if (withMerges && isCovered(cell)) return '';
  const spans =
    withMerges && cell.mc ? ` rowspan="${Number(cell.mc.rs)}" colspan="${Number(cell.mc.cs)}"` : '';
  const css = cssOf(cell);
  return `<td${spans}${css && ` style="${css}"`}>${escaped(shownText(cell)).replaceAll('\n', '<br>')}</td>`;
}

/** `withMerges` only when the rows hold each of their merges whole. */
export function toHtml(rows: Rows, withMerges: boolean): string {
  const lines = rows.map((row) => `<tr>${row.map((cell) => tableCell(cell, withMerges)).join('')}</tr>`);
  return `<meta charset="utf-8"><table>${lines.join('')}</table>`;
}
