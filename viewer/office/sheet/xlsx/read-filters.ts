// The filters of a worksheet and its tables, with their criteria as the shown texts that they let through.
import { dateFromSerial } from 'numfmt';
import type { FileFilter, GridCell, GridSheet, Range } from '../../../codoc/grid.ts';
import { parseRange } from '../formulas/addresses.ts';
import { cellAt, cellValue, eachCell, hasContent, valueCell } from '../model/cells.ts';
import { linesIn } from '../model/commands/target.ts';
import { shownText } from '../model/display-text.ts';
import { optionalXml, type Worksheet } from './file.ts';
import { attr, child, children, decodeText, type Element, flagAttr, numberAttr } from './xml.ts';

type Test = (cell: GridCell | undefined) => boolean;

const DATE_PARTS = ['year', 'month', 'day', 'hour', 'minute', 'second'];

function listTest(list: Element): Test {
  const texts = new Set(children(list, 'filter').map((one) => decodeText(attr(one, 'val')).toLowerCase()));
  const dates = children(list, 'dateGroupItem').map((item) => {
    const parts = DATE_PARTS.slice(0, DATE_PARTS.indexOf(attr(item, 'dateTimeGrouping')) + 1);
    return parts.map((part) => numberAttr(item, part));
  });
  return (cell) => {
    const text = shownText(cell);
    if (!text) return flagAttr(list, 'blank');
    const date = typeof cell?.v === 'number' && dates.length > 0 ? dateFromSerial(cell.v) : [];
    const isOneOf = dates.some((parts) => parts.length > 0 && parts.every((part, i) => part === date[i]));
    return isOneOf || texts.has(text.toLowerCase());
  };
}

/** "*" stands for any characters and "?" for one; a "~" before them takes that away. */
const wildcard = (text: string): RegExp =>
  new RegExp(
    `^${text.replace(/~([*?~])|[\\^$.*+?()[\]{}|]/g, (sign, plain) => {
      if (plain) return `\\${plain}`;
      return sign === '*' ? '.*' : sign === '?' ? '.' : `\\${sign}`;
    })}$`,
    'is',
  );

const COMPARISONS: Record<string, ((a: number, b: number) => boolean) | undefined> = {
  lessThan: (a, b) => a < b,
  lessThanOrEqual: (a, b) => a <= b,
  greaterThan: (a, b) => a > b,
  greaterThanOrEqual: (a, b) => a >= b,
};

function ruleTest(rule: Element): Test {
  const [operator, text] = [attr(rule, 'operator'), decodeText(attr(rule, 'val')).trim()];
  const [number, pattern] = [text ? Number(text) : Number.NaN, wildcard(text)];
  const compare = COMPARISONS[operator];
  return (cell) => {
    const value = cellValue(cell);
    if (compare) return typeof value === 'number' && compare(value, number);
    return (value === number || pattern.test(shownText(cell))) !== (operator === 'notEqual');
  };
}

/** Null for a criterion that cannot be told from a value alone, or not any more. */
function testOf(criterion: Element): Test | null {
  switch (criterion.localName) {
    case 'filters':
      return listTest(criterion);
    case 'customFilters': {
      const tests = children(criterion, 'customFilter').map(ruleTest);
      const all = flagAttr(criterion, 'and');
      return (cell) => (all ? tests.every((test) => test(cell)) : tests.some((test) => test(cell)));
    }
    case 'top10': {
      const limit = numberAttr(criterion, 'filterVal');
      const sign = flagAttr(criterion, 'top', true) ? 1 : -1;
      return limit === undefined ? null : ({ v } = {}) => typeof v === 'number' && (v - limit) * sign >= 0;
    }
    default:
      return null;
  }
}

/** The range that a worksheet's or a table's filter covers. */
export const filterRange = (owner: Element | undefined): Range | undefined =>
  parseRange(attr(child(owner, 'autoFilter'), 'ref')) ?? undefined;

/** The columns with their criteria. One that only hides its button has none. */
export function criteriaOf(owner: Element | undefined, range: Range): [column: number, criterion: Element][] {
  return children(child(owner, 'autoFilter'), 'filterColumn').flatMap((column) => {
    const place = range.column[0] + (numberAttr(column, 'colId') ?? 0);
    return column.children.length > 0 ? [[place, column.children[0]] as [number, Element]] : [];
  });
}

/** Where a visible row does not fit a criterion, as one whose numbers another program shows otherwise, the row is right. */
function filterIn(owner: Element, range: Range, sheet: GridSheet): Omit<FileFilter, 'table' | 'closed'> {
  const rows = linesIn([range.row[0] + 1, Math.min(range.row[1], (sheet.data?.length ?? 0) - 1)]);
  const isShown = (r: number) => sheet.config?.rowhidden?.[r] === undefined;
  const [shown, hidden] = [rows.filter(isShown), rows.filter((r) => !isShown(r))];
  const [choices, others] = [new Map<number, Set<string>>(), new Map<number, Set<number>>()];
  const criteria = criteriaOf(owner, range);
  for (const [c, criterion] of criteria) {
    if (criterion.localName === 'colorFilter') continue;
    const test = testOf(criterion);
    const passing = test ? [...shown, ...hidden.filter((r) => test(valueCell(sheet, r, c)))] : shown;
    choices.set(c, new Set(passing.map((r) => shownText(valueCell(sheet, r, c)))));
  }
  // What only a colour hides must have it; of the other hidden rows those pass that look like a visible one.
  const isChosen = (r: number) =>
    [...choices].every(([c, texts]) => texts.has(shownText(valueCell(sheet, r, c))));
  for (const [c, { localName }] of criteria) {
    if (localName !== 'colorFilter') continue;
    const look = (r: number) => `${valueCell(sheet, r, c)?.bg} ${valueCell(sheet, r, c)?.fc}`;
    const looks = new Set(shown.map(look));
    others.set(c, new Set(hidden.filter((r) => isChosen(r) || !looks.has(look(r)))));
  }
  return { range, choices, others, chosen: new Map() };
}

function withCells(sheet: GridSheet): GridSheet {
  const data: GridCell[][] = [];
  eachCell(sheet, (cell, r, c) => {
    (data[r] ??= [])[c] = cell;
  });
  return { ...sheet, data };
}

/** The hidden name in which programs keep the range that a worksheet's own filter works on. */
export const filterName = ({ file, index }: Worksheet): Element | undefined =>
  children(child(file.root, 'definedNames'), 'definedName').find(
    (one) =>
      attr(one, 'name') === '_xlnm._FilterDatabase' &&
      file.tabs[numberAttr(one, 'localSheetId') ?? -1]?.worksheet?.index === index,
  );

/** An "advanced" filter has criteria in cells, and leaves only its name and the hidden rows. They count as the first column's. */
function advancedFilter(worksheet: Worksheet, { config }: GridSheet): FileFilter[] {
  const range = parseRange(filterName(worksheet)?.textContent.replace(/^.*!|\$/g, '') ?? '');
  if (!range || !flagAttr(child(worksheet.root, 'sheetPr'), 'filterMode')) return [];
  const hidden = linesIn(range.row).filter((r) => config?.rowhidden?.[r] !== undefined);
  if (hidden.length === 0) return [];
  const others = new Map([[range.column[0], new Set(hidden)]]);
  return [{ range, closed: true, choices: new Map(), others, chosen: new Map() }];
}

/** Those of a worksheet that was read as `sheet`. */
export async function readFilters(worksheet: Worksheet, sheet: GridSheet): Promise<FileFilter[]> {
  const { file, path, root } = worksheet;
  const parts = await file.package.related(path, 'table');
  const tables = await Promise.all(parts.map((part) => optionalXml(file.package, part)));
  const owners = [root, ...tables.filter((table) => table !== undefined)].filter(filterRange);
  const advanced = child(root, 'autoFilter') ? [] : advancedFilter(worksheet, sheet);
  if (owners.length === 0) return advanced;
  const own = withCells(sheet);
  const filters = owners.map((owner) => {
    const range = filterRange(owner)!;
    const below = linesIn(range.column).map((c) => cellAt(own, range.row[1] + 1, c));
    const closed = owner !== root || below.some(hasContent);
    const filter = { ...filterIn(owner, range, own), closed };
    return owner === root ? filter : { ...filter, table: tableName(owner) };
  });
  return [...advanced, ...filters];
}

export const tableName = (table: Element): string => attr(table, 'displayName') || attr(table, 'name');
