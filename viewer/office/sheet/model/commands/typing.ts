// Typing into cells.
import type { GridCell, GridSheet } from '../../../../codoc/grid.ts';
import { referencesOf } from '../../formulas/references.ts';
import { translateFormula } from '../../formulas/rewrite.ts';
import { tidyFormula } from '../../formulas/typed-formula.ts';
import { cellAt, formatOf, isCovered } from '../cells.ts';
import { isDateCode, isGeneral } from '../display-text.ts';
import type { BookEdit } from '../edits.ts';
import { cellOrFormat } from '../line-formats.ts';
import { extentAt } from '../merges.ts';
import type { Spot } from '../navigation.ts';
import { withEditedRuns } from '../rich-text.ts';
import { DATE, editText, looksLikeFormula, withContent, withTyped } from '../values.ts';
import { Draft } from './draft.ts';
import { eachSelectedPlace, needRoom, Refusal, rangesOf, type Target } from './target.ts';

export { editText };

const MAX_TEXT = 32_767;
const MAX_FORMULA = 8192;

const RESULT_FORMATS = new Map([
  ...['TODAY', 'DATE', 'EDATE', 'EOMONTH', 'WORKDAY'].map((name) => [name, DATE] as const),
  ['NOW', `${DATE} h:mm`],
  ['TIME', 'h:mm'],
]);
/** Their result is of the same kind as what they read. SUBTOTAL may also count. */
const SAME_KIND = new Set(['SUM', 'AVERAGE', 'MIN', 'MAX', 'SUBTOTAL']);
const COUNTING = /SUBTOTAL\((?:10)?[23],/i;

/** The format that a new formula gives a cell without one: a total of prices is a price, a date plus days a date. */
function resultFormat(sheet: GridSheet, formula: string): string | undefined {
  const { functions, ranges } = referencesOf(formula);
  const formats = ranges.map(({ sheets, range }) =>
    formatOf(sheets.length > 0 ? undefined : cellAt(sheet, range.row[0], range.column[0])),
  );
  if (/[*/^&<>=]/.test(formula.slice(1))) return undefined;
  const dates =
    formats.filter(isDateCode).length + functions.filter((name) => RESULT_FORMATS.has(name)).length;
  if (dates > 1 && formula.includes('-')) return undefined;
  if (functions.every((name) => SAME_KIND.has(name)) && !COUNTING.test(formula))
    return formats[0] === '@' ? undefined : formats[0];
  return RESULT_FORMATS.get(functions[0]);
}

export function withFormula(sheet: GridSheet, cell: GridCell | undefined, formula: string): GridCell | null {
  if (cell?.f === formula) return cell;
  return withContent(
    cell,
    undefined,
    formula,
    isGeneral(formatOf(cell)) ? resultFormat(sheet, formula) : undefined,
  );
}

/** Whether a cell takes the text as a formula. One that has a formula does so under any format. */
export const takesFormula = (cell: GridCell | undefined, text: string): boolean =>
  looksLikeFormula(text) && (formatOf(cell) !== '@' || !!cell?.f);

export function needLength(text: string): void {
  if (text.length > MAX_TEXT) throw new Refusal('A cell holds at most 32,767 characters.');
}

export const formulaOf = (text: string): string | null =>
  text.length > MAX_FORMULA ? null : tidyFormula(text);

/** Types into every selected cell, as Ctrl+Enter does. A formula is meant for the cell `at` and follows to the others. */
export function typeIntoAll(target: Target, at: Spot, typed: string): BookEdit[] {
  const text = typed.replace(/\r\n?/g, '\n');
  needLength(text);
  rangesOf(target).forEach(needRoom);
  const formula = takesFormula(cellOrFormat(target.sheet, at.r, at.c), text) ? formulaOf(text) : undefined;
  if (formula === null) throw new Refusal('This formula is not complete or has a mistake.');
  const draft = new Draft(target);
  eachSelectedPlace(target, (cell, r, c) => {
    if (isCovered(cell)) return;
    if (formula)
      draft.set(r, c, withFormula(target.sheet, cell, translateFormula(formula, r - at.r, c - at.c)));
    else if (text !== editText(cell)) draft.keep(r, c, withEditedRuns(cell, withTyped(cell, text)));
    if (text === '') draft.setLink(r, c, undefined);
  });
  return draft.edits();
}

/** Types into one cell, the selection's first unless `at` is given. The text that `editText` gave changes nothing. */
export function typeInto(target: Target, text: string, at?: Spot): BookEdit[] {
  const [first] = target.ranges;
  const extent = extentAt(target.sheet, at?.r ?? first.row[0], at?.c ?? first.column[0]);
  const [r, c] = [extent.row[0], extent.column[0]];
  if (text === editText(cellAt(target.sheet, r, c))) return [];
  // The row may have been hidden while the person was typing.
  return typeIntoAll({ ...target, ranges: [extent], withHidden: true }, { r, c }, text);
}
