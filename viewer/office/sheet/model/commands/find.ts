// Finding text in cells and replacing it.
import type { GridCell, GridSheet } from '../../../../codoc/grid.ts';
import { cellAt, cellValue, eachCell, formatOf, runsOf } from '../cells.ts';
import { isDateCode, shownText } from '../display-text.ts';
import type { BookEdit } from '../edits.ts';
import { isHidden } from '../navigation.ts';
import { withEditedRuns } from '../rich-text.ts';
import { editText, looksLikeFormula, withContent, withTyped } from '../values.ts';
import type { Workbook } from '../workbook.ts';
import { Draft, editsOf } from './draft.ts';
import { Refusal } from './target.ts';
import { formulaOf, needLength } from './typing.ts';

export interface Query {
  text: string;
  matchCase?: boolean;
  wholeCell?: boolean;
  /** Looks at formulas instead of their results. Only then are they changed by replacing. */
  inFormulas?: boolean;
}

export interface Hit {
  sheet: string;
  r: number;
  c: number;
}

/** A digit finds its Arabic and its Western form. */
function patternOf({ text, matchCase, wholeCell }: Query): RegExp {
  const source = text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&').replace(/[0-9٠-٩]/g, (digit) => {
    const value = digit.charCodeAt(0) & 15;
    return `[${value}${String.fromCharCode(0x660 + value)}]`;
  });
  return new RegExp(wholeCell ? `^${source}$` : source, matchCase ? 'g' : 'gi');
}

const isPlainNumber = (cell: GridCell) =>
  typeof cell.v === 'number' && /^(?:General|[#0.,%]+)$/.test(formatOf(cell));

/** A number is found as it is shown and as it is typed. */
function textsOf(cell: GridCell, { inFormulas }: Query): string[] {
  if (cell.f && inFormulas) return [cell.f];
  return typeof cell.v === 'number'
    ? [shownText(cell), editText({ v: cell.v, ct: cell.ct })]
    : [shownText(cell)];
}

/** Sheet by sheet and row by row, without hidden cells. */
export function findAll(book: Workbook, sheets: readonly GridSheet[], query: Query): Hit[] {
  if (!query.text) return [];
  const pattern = patternOf(query);
  const hits: Hit[] = [];
  // Formatting numbers is the slow part, and most searches are for words.
  const isWord = /[^\d٠-٩.,%+e-]/i.test(query.text);
  for (const sheet of sheets)
    eachCell(sheet, (cell, r, c) => {
      if (isWord && isPlainNumber(cell) && !(cell.f && query.inFormulas)) return;
      if (!textsOf(cell, query).some((text) => text.search(pattern) >= 0)) return;
      if (!isHidden(book, sheet, 'r', r) && !isHidden(book, sheet, 'c', c))
        hits.push({ sheet: sheet.index, r, c });
    });
  return hits;
}

const NUMBER = /-?\d[\d,.]*/;

/** Whether a text that was typed into a cell gave a number, or where the cell shows dates a date. */
const isValue = (text: string, cell: GridCell | null): cell is GridCell =>
  typeof cell?.v === 'number' && (!isDateCode(formatOf(cell)) || /\d\D+\d/.test(text));

/** The same, and that it is the number or date meant: it may show more decimals or a full year, but no other day. */
function isMeant(text: string, cell: GridCell | null): boolean {
  const first = (one: string) => Number(/\d+/.exec(one)?.[0]);
  return isValue(text, cell) && first(shownText(cell)) === first(text);
}

/**
 * The cell with its shown text changed. Where the text that is typed for its value can be changed alike, it keeps what the
 * format hides, such as further decimals. Undefined when that leaves no number or date.
 */
function replacedNumber(cell: GridCell, change: (text: string) => string): GridCell | null | undefined {
  const [shown, typed] = [shownText(cell), editText(cell)];
  const [wanted, exact] = [change(shown), change(typed)];
  if (wanted === shown && exact === typed) return cell;
  if (wanted === '' || exact === '') return withTyped(cell, '');
  const precise = withTyped(cell, exact);
  if (isValue(exact, precise) && (wanted === shown || shownText(precise) === wanted)) return precise;
  const next = withTyped(cell, wanted);
  if (isMeant(wanted, next)) return next;
  // The format may add a unit, which cannot be typed.
  const bare = withTyped(cell, NUMBER.exec(wanted)?.[0] ?? '');
  const unit = (text: string) => text.replace(NUMBER, '');
  return isMeant(wanted, bare) && unit(shownText(bare ?? undefined)) === unit(wanted) ? bare : undefined;
}

/** A text stays a text, whatever it then reads like. Undefined when a number or date would be none any more. */
function replaced(
  cell: GridCell,
  query: Query,
  change: (text: string) => string,
): GridCell | null | undefined {
  if (cell.f) {
    const text = query.inFormulas ? change(cell.f) : cell.f;
    if (text === cell.f) return cell;
    if (!looksLikeFormula(text)) return withTyped(cell, text);
    const formula = formulaOf(text);
    if (!formula) throw new Refusal('Replacing would break a formula.');
    return withContent(cell, undefined, formula);
  }
  const value = cellValue(cell);
  if (typeof value === 'number') return replacedNumber(cell, change);
  const old = typeof value === 'string' ? value : editText(cell);
  const text = change(old);
  if (text === old) return cell;
  needLength(text);
  if (typeof value !== 'string') return withTyped(cell, text);
  const runs = runsOf(cell)?.map((run) => ({ ...run, v: change(run.v ?? '') }));
  if (text && runs?.map((run) => run.v).join('') === text) return { ...cell, ct: { ...cell.ct, s: runs } };
  return withEditedRuns(cell, withContent(cell, text || undefined));
}

/** `count` is the number of cells that change; `kept` of those that stay, since they would be no number or date any more. */
export function replaceIn(
  book: Workbook,
  hits: readonly Hit[],
  query: Query,
  replacement: string,
): { edits: BookEdit[]; count: number; kept: number } {
  const pattern = patternOf(query);
  const drafts = new Map(book.sheets().map((sheet) => [sheet.index, new Draft({ book, sheet })]));
  let [count, kept] = [0, 0];
  for (const { sheet, r, c } of query.text ? hits : []) {
    const draft = drafts.get(sheet);
    const cell = draft && cellAt(draft.sheet, r, c);
    if (!cell) continue;
    const next = replaced(cell, query, (text) => text.replace(pattern, () => replacement));
    if (next === cell) continue;
    if (next === undefined) kept++;
    else {
      draft.set(r, c, next);
      count++;
    }
  }
  return { edits: editsOf(book, [...drafts.values()]), count, kept };
}
