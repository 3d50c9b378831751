// The look of cells: font, colours, alignment and number format.
import { isValidFormat, tokenize } from 'numfmt';
import type { GridCell, TextRun } from '../../../../codoc/grid.ts';
import { cellValue, changed, formatOf, runsOf } from '../cells.ts';
import { isDateCode, isGeneral, shownText } from '../display-text.ts';
import type { BookEdit } from '../edits.ts';
import { kindOf } from '../values.ts';
import { Draft, type Restyle } from './draft.ts';
import { eachSelectedCell, eachSelectedPlace, firstCell, type Target, wholeLines } from './target.ts';

const FONT_FIELDS = ['ff', 'fs', 'bl', 'it', 'cl', 'un', 'fc'] as const;
const STYLE_FIELDS = [...FONT_FIELDS, 'bg', 'ht', 'vt', 'tb', 'tr'] as const;

/** A field that is given as undefined is taken away. */
export type Style = Pick<GridCell, (typeof STYLE_FIELDS)[number]>;
export type Switch = 'bl' | 'it' | 'cl' | 'un' | 'tb';

/** A font given to a cell with rich text goes to all its runs. */
function withStyle(cell: GridCell | undefined, style: Style): GridCell | null {
  const runs = runsOf(cell);
  if (!runs) return changed(cell, style);
  const font = Object.fromEntries(FONT_FIELDS.filter((key) => key in style).map((key) => [key, style[key]]));
  return changed(cell, {
    ...style,
    ct: { ...cell?.ct, s: runs.map((run) => (changed(run, font) ?? {}) as TextRun) },
  });
}

/** Whole rows and columns keep the new look for the cells that they get later. */
function restyle(target: Target, change: Restyle): BookEdit[] {
  const draft = new Draft(target);
  for (const d of ['r', 'c'] as const) draft.setFormats(d, wholeLines(target, d), change);
  eachSelectedPlace(target, (cell, r, c) => {
    const next = change(cell);
    if (next !== cell) draft.keep(r, c, next);
  });
  return draft.edits();
}

export const setStyle = (target: Target, style: Style): BookEdit[] =>
  restyle(target, (cell) => withStyle(cell, style));

/** Whether a cell is bold, italic, struck through, underlined or wrapped. */
export function isOn(cell: GridCell | undefined, key: Switch): boolean {
  if (key === 'tb') return String(cell?.tb) === '2';
  return (runsOf(cell) ?? [cell]).every((part) => Number(part?.[key]) === 1);
}

/** Off for all when the first cell has it, else on for all. */
export function toggleStyle(target: Target, key: Switch): BookEdit[] {
  return setStyle(target, { [key]: isOn(firstCell(target), key) ? undefined : key === 'tb' ? '2' : 1 });
}

function withFormat(cell: GridCell | null | undefined, fa: string): GridCell | null {
  const own = cell ?? undefined;
  if (runsOf(own)) return changed(cell, { ct: { ...cell?.ct, fa } });
  const value = cellValue(own);
  const bare = value === undefined && !cell?.f && isGeneral(fa);
  return changed(cell, { m: undefined, ct: bare ? undefined : { fa, t: kindOf(value, fa) } });
}

/** The cell's content and note in the look of another cell, or in none. */
export function withLookOf(cell: GridCell | undefined, model: GridCell | undefined): GridCell | null {
  const style = Object.fromEntries(STYLE_FIELDS.map((key) => [key, model?.[key]]));
  return withFormat(withStyle(cell, style), formatOf(model));
}

/**
 * A text that is just a number becomes one under a format for numbers or dates. Those that begin with a zero and another
 * digit are codes and telephone numbers: they stay as they are, with their format.
 */
export function setNumberFormat(target: Target, code: string): BookEdit[] {
  const forNumbers = code !== '@' && !isGeneral(code);
  return restyle(target, (cell) => {
    const text = forNumbers && !cell?.f && typeof cell?.v === 'string' ? cell.v.trim() : '';
    if (/^-?0\d+(?:\.\d+)?$/.test(text)) return cell;
    const isNumeral = /^-?\d{1,15}(?:\.\d+)?$/.test(text);
    return withFormat(isNumeral ? { ...cell, v: Number(text) } : cell, code);
  });
}

const DIGITS = new Set(['ZERO', 'HASH', 'QMARK']);

function sectionWithDecimals(tokens: { type: string; raw: string }[], by: 1 | -1): string {
  const parts = tokens.map(({ raw }) => raw);
  const exponent = tokens.findIndex(({ type }) => type === 'EXP');
  const types = tokens.slice(0, exponent < 0 ? undefined : exponent).map(({ type }) => type);
  const last = types.map((type) => DIGITS.has(type)).lastIndexOf(true);
  const point = types.indexOf('POINT');
  if (last < 0 || types.includes('SLASH')) return parts.join('');
  // The dash that an accounting format shows for zero is followed by one "?" for each decimal.
  if (point < 0 && types.every((type) => type === 'QMARK' || !DIGITS.has(type)))
    parts[last] = by > 0 ? '??' : '';
  else if (by > 0) parts[Math.max(last, point)] += point < 0 ? '.0' : '0';
  else if (point >= 0 && last > point) parts.fill('', last === point + 1 ? point : last, last + 1);
  return parts.join('');
}

/** The format code with one decimal more or less in each of its sections. */
function withDecimals(code: string, by: 1 | -1): string {
  const sections: { type: string; raw: string }[][] = [[]];
  for (const token of tokenize(code)) {
    if (token.type === 'BREAK') sections.push([]);
    else sections.at(-1)!.push(token);
  }
  return sections.map((tokens) => sectionWithDecimals(tokens, by)).join(';');
}

/** The first selected number tells the format that all get. */
export function changeDecimals(target: Target, by: 1 | -1): BookEdit[] {
  let model: GridCell | undefined;
  eachSelectedCell(target, (cell) => {
    if (typeof cell?.v === 'number') model ??= cell;
  });
  let code = formatOf(model ?? firstCell(target));
  if (isGeneral(code)) {
    const [, decimals = '', exponent] = /^-?\d*(\.\d+)?(E)?/.exec(shownText(model))!;
    code = `0${decimals.replace(/\d/g, '0')}${exponent ? 'E+00' : ''}`;
  }
  if (code === '@' || isDateCode(code) || !isValidFormat(code)) return [];
  const next = withDecimals(code, by);
  return restyle(target, (cell) =>
    formatOf(cell) === '@' || isDateCode(formatOf(cell)) ? cell : withFormat(cell, next),
  );
}
