// How far the list of a file's own filter reaches when rows stand below it: over added articles, not over totals and notes.
import type { FileFilter, GridCell, GridSheet, Range } from '../../../../codoc/grid.ts';
import { cellAt, cellValue, hasContent, valueCell } from '../cells.ts';
import { isTotal } from './sort.ts';
import { linesIn } from './target.ts';

/** Typed as numbers, they look like an article that lacks something. In Arabic a set, as of generators, begins like a total. */
const TOTAL_WORDS =
  /^\W*(?:(?:grand|net|sub)[\s-]*)?(?:total|sum|amount|vat|discount)\b|^\s*(?:ال)?(?:[إا]جمال|مجموع(?![ةا])|مبلغ|صافي|ضريب|خصم)/i;

const isNumber = (cell: GridCell | undefined) => typeof cell?.v === 'number';

/** The columns that at least half of the rows fill, each with whether it holds numbers. */
function usualColumns(sheet: GridSheet, rows: readonly number[], columns: readonly number[]) {
  const usual = new Map<number, boolean>();
  for (const c of columns) {
    const filled = rows.map((r) => valueCell(sheet, r, c)).filter(hasContent);
    if (filled.length > 0 && filled.length * 2 >= rows.length)
      usual.set(c, filled.filter(isNumber).length * 2 > filled.length);
  }
  return usual;
}

/** Tells what a row is by what articles have: those that are `known`, and those that it was asked about before. */
function rowKinds(sheet: GridSheet, known: readonly number[], columns: readonly number[]) {
  const usual = usualColumns(sheet, known, columns);
  const hasNumbers = [...usual.values()].includes(true);
  const textsOfArticles = new Set<string>();

  function kindOf(r: number, texts: readonly string[]): 'article' | 'total' | 'note' {
    const alike = [...usual].filter(([c, ofNumbers]) => {
      // A text across several columns fills only the first.
      const { mc } = cellAt(sheet, r, c) ?? {};
      const cell = mc && mc.c !== c ? undefined : valueCell(sheet, r, c);
      return hasContent(cell) && (!!cell!.f || isNumber(cell) === ofNumbers);
    });
    const isWhole = alike.length === usual.size && usual.size > 2;
    const label = columns.map((c) => cellValue(cellAt(sheet, r, c))).find((value) => value !== undefined);
    if (!isWhole && TOTAL_WORDS.test(String(label))) return 'total';
    const hasNumber = alike.some(([, ofNumbers]) => ofNumbers);
    if (alike.length * 2 > usual.size && (hasNumber || !hasNumbers)) return 'article';
    // One without a price still has the make or the unit of others. A signature has nothing in common with them.
    return alike.length > 1 && texts.some((text) => textsOfArticles.has(text)) ? 'article' : 'note';
  }

  return (r: number) => {
    const texts = columns.flatMap((c) => {
      const value = cellValue(valueCell(sheet, r, c));
      return typeof value === 'string' ? `${c} ${value}` : [];
    });
    const kind = kindOf(r, texts);
    if (kind === 'article') for (const text of texts) textsOfArticles.add(text);
    return kind;
  };
}

/** The list with the articles that follow it without a gap, up to its total. */
export function withArticlesBelow(sheet: GridSheet, { range, closed }: FileFilter): Range {
  const isFilled = (r: number, c: number) => hasContent(valueCell(sheet, r, c));
  const [header, end] = range.row;
  // It may filter only some of the list's columns.
  let [left, right] = range.column;
  while (isFilled(header, left - 1)) left--;
  while (isFilled(header, right + 1)) right++;
  const list: Range = { ...range, column: [left, right] };
  const columns = linesIn(list.column);
  const hasSome = (r: number) => columns.some((c) => isFilled(r, c));
  const isFirstTotal = (r: number) => isTotal(sheet, r, list, true) && !isTotal(sheet, r - 1, list, true);
  if (isFirstTotal(end) || (closed && !hasSome(end))) return range;
  let below = end;
  while (hasSome(below + 1) && !isFirstTotal(below + 1)) below++;
  if (below === end) return range;
  const kindOf = rowKinds(sheet, linesIn([header + 1, end > header ? end : below]), columns);
  let last = end;
  for (let r = header + 1; r <= below; r++) {
    const kind = kindOf(r);
    if (kind === 'total' && r >= end) break;
    if (kind === 'article' && r > end) last = r;
  }
  return { ...range, row: [header, last] };
}
