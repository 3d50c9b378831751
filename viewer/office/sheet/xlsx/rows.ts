// The rows of a worksheet. They are kept as text and parsed one at a time: a tree of 200,000 cells is too much for a
// phone, and a row that nobody changes is saved as it came.
import { cellName, columnIndex } from '../formulas/addresses.ts';
import { translateFormula } from '../formulas/rewrite.ts';
import { attr, child, children, type Element, parseXml, printXml, setText } from './xml.ts';

export interface Row {
  /** From 0. The text may lack it. */
  r: number;
  /** The whole `row` element. */
  text: string;
}

/** Cuts the rows out of a worksheet's text; `shell` is the rest, with an empty `sheetData`. */
export function cutRows(source: string): { shell: string; rows: Row[] } {
  const text = source.includes('<!--')
    ? source.replace(/(<!\[CDATA\[[\s\S]*?(?:\]\]>|$))|<!--[\s\S]*?(?:-->|$)/g, '$1')
    : source;
  const open = /<((?:[\w.-]{1,40}:)?)sheetData(?:\s[^<>]*)?>/.exec(text);
  if (!open || open[0].endsWith('/>')) return { shell: text, rows: [] };
  const start = open.index + open[0].length;
  const end = text.lastIndexOf(`</${open[1]}sheetData`);
  if (end < start) throw new Error('the worksheet is cut off');
  const body = text.slice(start, end);
  const tags = [
    ...body.matchAll(/<!\[CDATA\[[\s\S]*?(?:\]\]>|$)|<(?:[\w.-]{1,40}:)?row(?=[\s/>])([^<>]*)/g),
  ].filter((tag) => tag[1] !== undefined);
  let r = -1;
  const rows = tags.map((tag, i) => {
    const row = body.slice(tag.index, tags[i + 1]?.index);
    // A row without a number has that of its first cell's address, else the next.
    const named = /\sr\s*=\s*["'](\d+)/.exec(tag[1]) ?? /\sr\s*=\s*["'][A-Z]+(\d+)/.exec(row);
    r = (Number(named?.[1]) || r + 2) - 1;
    return { r, text: row };
  });
  return { shell: text.slice(0, start) + text.slice(end), rows: rows.sort((a, b) => a.r - b.r) };
}

export const isEmptyRow = ({ text }: Row): boolean => /^<[^<>]*(?:\/>|><\/row>)\s*$/.test(text);

/** The column that a cell's address names; without one, the column after `previous`. */
export function columnOf(address: string | undefined, previous: number): number {
  const letters = address && /^\$?([A-Z]{1,4})/i.exec(address)?.[1];
  return letters ? columnIndex(letters) : previous + 1;
}

/** The row's element and its cells, all given their `r`. After a change: `row.text = printXml(element)`. */
export function parseRow(row: Row): { element: Element; cells: { c: number; element: Element }[] } {
  const element = parseXml(row.text);
  element.setAttribute('r', row.r + 1);
  let c = -1;
  const cells = children(element, 'c').map((cell) => {
    c = columnOf(attr(cell, 'r'), c);
    cell.setAttribute('r', cellName(row.r, c));
    return { c, element: cell };
  });
  return { element, cells };
}

/** The formulas that several cells share: one cell holds the text, the others only its number. */
export class SharedFormulas {
  readonly #sources = new Map<string, { text: string; r: number; c: number }>();

  define(id: string, text: string, r: number, c: number): void {
    this.#sources.set(id, { text, r, c });
  }

  /** Empty when no cell has defined it. */
  at(id: string, r: number, c: number): string {
    const source = this.#sources.get(id);
    return source ? translateFormula(source.text, r - source.r, c - source.c) : '';
  }
}

export const sharesFormulas = ({ text }: Row): boolean => /\st\s*=\s*["']shared["']/.test(text);

/** Gives every cell that shares a formula its own text, and answers whether there was one. */
export function spellOutShared(rows: readonly Row[]): boolean {
  const shared = new SharedFormulas();
  const parsed = rows.filter(sharesFormulas).map((row) => ({ row, ...parseRow(row) }));
  const formulas = parsed.flatMap(({ row: { r }, cells }) =>
    cells.flatMap(({ c, element }) => {
      const f = child(element, 'f');
      return f && attr(f, 't') === 'shared' ? [{ r, c, f, element }] : [];
    }),
  );
  for (const { r, c, f } of formulas) if (f.textContent) shared.define(attr(f, 'si'), f.textContent, r, c);
  for (const { r, c, f, element } of formulas) {
    setText(f, f.textContent || shared.at(attr(f, 'si'), r, c));
    for (const name of ['t', 'si', 'ref']) if (f.hasAttribute(name)) f.removeAttribute(name);
    if (!f.textContent) element.removeChild(f);
  }
  for (const { row, element } of parsed) row.text = printXml(element);
  return formulas.length > 0;
}
