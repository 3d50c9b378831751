// Filling cells from their neighbours, as dragging the selection's handle does.
import { dateFromSerial, dateToSerial } from 'numfmt';
import type { GridCell, Range } from '../../../../codoc/grid.ts';
import { borderLookup } from '../borders.ts';
import { cellAt, cellValue, changed, formatOf, type Value } from '../cells.ts';
import { isDateCode } from '../display-text.ts';
import type { BookEdit } from '../edits.ts';
import { cellOrFormat } from '../line-formats.ts';
import { mergesIn } from '../merges.ts';
import { AXIS, contains, heightOf, keyOf, rangeOfMerge, union, widthOf } from '../ranges.ts';
import { rounded, withContent } from '../values.ts';
import { copiedCell } from './clipboard.ts';
import { Draft } from './draft.ts';
import {
  linesIn,
  needRoom,
  needWholeMerges,
  onlyRange,
  Refusal,
  sparedRows,
  type Target,
  unfilteredRows,
} from './target.ts';

/** The value at each place; the cells that it was made from stand at 0, 1, 2 and so on. */
type Series = (place: number) => Value;

/** The straight line that fits the numbers best. */
function trend(numbers: number[], loneStep: number): (place: number) => number {
  const middle = (numbers.length - 1) / 2;
  const mean = numbers.reduce((sum, number) => sum + number, 0) / numbers.length;
  const spread = numbers.reduce((sum, _, i) => sum + (i - middle) ** 2, 0);
  const step = spread
    ? numbers.reduce((sum, number, i) => sum + (i - middle) * (number - mean), 0) / spread
    : loneStep;
  const start = rounded(mean - step * middle);
  return (place) => {
    const value = start + rounded(step) * place;
    return Math.abs(value) < Math.abs(step) * 1e-10 ? 0 : rounded(value);
  };
}

/** Dates on the same day of their months, or each on its last, go on month by month. */
function monthly(serials: number[]): Series | null {
  const dates = serials.map((serial) => dateFromSerial(serial));
  const atEnds = serials.every((serial) => dateFromSerial(serial + 1)[2] === 1);
  const months = dates.map(([year, month]) => year * 12 + month - 1);
  if (!(months[1] - months[0]) || !(atEnds || dates.every((date) => date[2] === dates[0][2]))) return null;
  const monthAt = trend(months, 1);
  const firstOf = (month: number) => dateToSerial([Math.floor(month / 12), (month % 12) + 1, 1]) ?? 0;
  return (place) => {
    const month = Math.round(monthAt(place));
    return Math.min(firstOf(month) + (atEnds ? 31 : dates[0][2]) - 1, firstOf(month + 1) - 1);
  };
}

const MONTHS = 'January February March April May June July August September October November December'.split(
  ' ',
);
const DAYS = 'Sunday Monday Tuesday Wednesday Thursday Friday Saturday'.split(' ');
const CYCLES = [
  MONTHS,
  DAYS,
  ...[MONTHS, DAYS].map((names) => names.map((name) => name.slice(0, 3))),
  'يناير فبراير مارس أبريل مايو يونيو يوليو أغسطس سبتمبر أكتوبر نوفمبر ديسمبر'.split(' '),
  'الأحد الاثنين الثلاثاء الأربعاء الخميس الجمعة السبت'.split(' '),
];

const modulo = (number: number, size: number) => ((number % size) + size) % size;

function named(texts: string[]): Series | null {
  for (const names of CYCLES) {
    const places = texts.map((text) => names.findIndex((name) => name.toLowerCase() === text.toLowerCase()));
    if (places.includes(-1)) continue;
    const step = places.length > 1 ? places[1] - places[0] : 1;
    const inCapitals = texts[0] === texts[0].toUpperCase();
    return (place) => {
      const name = names[modulo(places[0] + step * place, names.length)];
      return inCapitals ? name.toUpperCase() : name;
    };
  }
  return null;
}

/** Texts that differ only in the number they end with: "Q1", "DB-07". */
function numbered(texts: string[]): Series | null {
  const parts = texts.map((text) => /^(.*\D|)(\d{1,15})$/s.exec(text));
  const [first] = parts;
  if (!first || parts.some((part) => part?.[1] !== first[1])) return null;
  const numberAt = trend(
    parts.map((part) => Number(part![2])),
    1,
  );
  const digits = first[2].startsWith('0') ? first[2].length : 1;
  return (place) => first[1] + String(Math.abs(Math.round(numberAt(place)))).padStart(digits, '0');
}

/** Null when the cells are just repeated, as a single number is. */
function seriesOf(cells: GridCell[]): Series | null {
  const values = cells.map((cell) => cell.v);
  if (values.every((value) => typeof value === 'string')) return named(values) ?? numbered(values);
  if (!values.every((value) => typeof value === 'number')) return null;
  if (!isDateCode(formatOf(cells[0]))) return values.length > 1 ? trend(values, 0) : null;
  return monthly(values) ?? trend(values, values[0] < 1 ? 1 / 24 : 1);
}

/** What goes at each place of a line that starts with `cells`. Formulas and empty cells between the values are repeated. */
function continued(cells: (GridCell | undefined)[]): (place: number) => Value | undefined {
  const places = cells.flatMap((cell, i) => (cell && !cell.f && cellValue(cell) !== undefined ? i : []));
  const series = places.length > 0 ? seriesOf(places.map((i) => cells[i]!)) : null;
  const ranks = new Map(places.map((place, rank) => [place, rank]));
  return (place) => {
    const rank = ranks.get(modulo(place, cells.length));
    return rank === undefined ? undefined : series?.(Math.floor(place / cells.length) * places.length + rank);
  };
}

function repeatMerges(draft: Draft, source: Range, whole: Range, d: 'r' | 'c'): void {
  const size = d === 'r' ? heightOf(source) : widthOf(source);
  const [first, last] = whole[AXIS[d]];
  for (const merge of mergesIn(draft.sheet, source))
    for (let line = first + modulo(merge[d] - first, size); line <= last; line += size) {
      const copy = { ...merge, [d]: line };
      if (contains(whole, rangeOfMerge(copy))) draft.merge(copy);
    }
}

/** Extends the selection along one direction as far as `to` reaches. With `series` off the cells are only copied. */
export function fill(target: Target, to: Range, series = true): BookEdit[] {
  const { sheet } = target;
  const source = onlyRange(target);
  const reach = union(source, to);
  const d = heightOf(reach) > heightOf(source) ? 'r' : 'c';
  const whole = { ...source, [AXIS[d]]: reach[AXIS[d]] };
  needRoom(whole);
  needWholeMerges(sheet, source);
  needWholeMerges(sheet, whole);
  const [rows, columns] = [unfilteredRows(target, whole), linesIn(whole.column)];
  const [along, across] = d === 'r' ? [rows, columns] : [columns, rows];
  const from = along.filter((line) => line >= source[AXIS[d]][0] && line <= source[AXIS[d]][1]);
  if (from.length === 0) return [];
  const start = along.indexOf(from[0]);
  const borders = borderLookup(sheet);
  const draft = new Draft(target);
  for (const other of across) {
    const spot = (line: number): [number, number] => (d === 'r' ? [line, other] : [other, line]);
    const cells = from.map((line) => cellOrFormat(sheet, ...spot(line)));
    const valueAt = series ? continued(cells) : undefined;
    along.forEach((line, i) => {
      if (i >= start && i < start + from.length) return;
      const model = modulo(i - start, from.length);
      const [[r, c], [fromRow, fromColumn]] = [spot(line), spot(from[model])];
      const value = valueAt?.(i - start);
      const next =
        value === undefined
          ? copiedCell(cells[model], r - fromRow, c - fromColumn)
          : withContent(cells[model], value);
      draft.keep(r, c, changed(next, { ps: cellAt(sheet, r, c)?.ps }));
      draft.setBorders(r, c, borders(fromRow, fromColumn));
      draft.setLink(r, c, sheet.hyperlink?.[keyOf(fromRow, fromColumn)]);
    });
  }
  draft.unmerge(whole);
  if (rows.length < heightOf(whole) && mergesIn(sheet, whole).length > 0)
    throw new Refusal('Merged cells cannot be filled while a filter hides rows among them.');
  repeatMerges(draft, source, whole, d);
  return draft.edits();
}

/** Ctrl+D and Ctrl+R: copies the selection's first line into its others, or the line before it into a single one. */
export function fillFromFirst(target: Target, d: 'r' | 'c'): BookEdit[] {
  const range = onlyRange(target);
  const lines = d === 'r' ? unfilteredRows(target, range) : linesIn(range.column);
  if (lines.length === 0) return [];
  let [line] = lines;
  const spared = sparedRows(target);
  if (lines.length === 1)
    do line--;
    while (d === 'r' && spared.has(line));
  return line < 0 ? [] : fill({ ...target, ranges: [{ ...range, [AXIS[d]]: [line, line] }] }, range, false);
}
