// Writes the filters that the person has chosen anew or taken off. All others stay as they are in the file.
import { dateFromSerial } from 'numfmt';
import type { ChosenValues, FileFilter, GridSheet, Range } from '../../../../codoc/grid.ts';
import { rangeName } from '../../formulas/addresses.ts';
import { valueCell } from '../../model/cells.ts';
import { bodyOf, listOf, withChoices } from '../../model/commands/filter.ts';
import { linesIn } from '../../model/commands/target.ts';
import { shownText } from '../../model/display-text.ts';
import { isAtWork, isFiltering } from '../../model/filters.ts';
import { optionalXml, type Worksheet } from '../file.ts';
import { criteriaOf, filterName, filterRange, readFilters, tableName } from '../read-filters.ts';
import {
  appendElement,
  attr,
  child,
  children,
  createElement,
  type Element,
  numberAttr,
  removeElement,
  setText,
} from '../xml.ts';
import { isFromSharedState } from './changes.ts';
import { placedChild, setAttributes } from './schema.ts';
import { attributeText } from './tables.ts';

function writeValues(column: Element, { texts, dates }: ChosenValues): void {
  column.childNodes = [];
  const list = appendElement(column, 'filters', texts.includes('') ? { blank: 1 } : undefined);
  for (const text of texts) if (text) appendElement(list, 'filter', { val: attributeText(text) });
  for (const date of dates) {
    const [year, month, day, hour, minute, second] = dateFromSerial(date);
    const time = Number.isInteger(date) ? {} : { hour, minute, second };
    const dateTimeGrouping = Number.isInteger(date) ? 'day' : 'second';
    appendElement(list, 'dateGroupItem', { year, month, day, ...time, dateTimeGrouping });
  }
}

/** The element for a column, which the filter counts from its own first. */
function columnElement(filter: Element, id: number): Element {
  const columns = children(filter, 'filterColumn');
  const idOf = (column: Element) => numberAttr(column, 'colId') ?? 0;
  const found = columns.find((column) => idOf(column) === id);
  if (found) return found;
  const next = columns.find((column) => idOf(column) > id);
  const other = filter.children.find(({ localName }) => localName !== 'filterColumn');
  return filter.insertBefore(createElement(filter, 'filterColumn', { colId: id }), next ?? other ?? null);
}

/** Answers whether the filter of a worksheet or table had to change. */
function writeFilter(owner: Element, range: Range, filter: FileFilter | undefined): boolean {
  const element = child(owner, 'autoFilter')!;
  if (!filter) {
    removeElement(element);
    return true;
  }
  const cleared = criteriaOf(owner, range).filter(([c]) => !filter.choices.has(c) && !filter.others.has(c));
  for (const [, criterion] of cleared) {
    const column = criterion.parentNode as Element;
    column.childNodes = [];
    // It may still say that the column has no button.
    if (column.attributes.length === 1) removeElement(column);
  }
  for (const [c, values] of filter.chosen) writeValues(columnElement(element, c - range.column[0]), values);
  return cleared.length + filter.chosen.size > 0;
}

function writeName(worksheet: Worksheet): void {
  const { file, root } = worksheet;
  const list = child(file.root, 'definedNames');
  const name = filterName(worksheet);
  if (!name) return;
  const range = attr(child(root, 'autoFilter'), 'ref').replace(/([A-Z]+)(\d+)/g, '$$$1$$$2');
  if (range) setText(name, name.textContent.replace(/[^!]*$/, range));
  else removeElement(name);
  if (list?.children.length === 0) removeElement(list);
}

/**
 * The fewest choices that hide just the rows that are hidden in a filter's list. Null when its columns do not tell them
 * apart, as when rows were hidden by hand.
 */
function choicesFor(sheet: GridSheet, filter: FileFilter): Map<number, Set<string>> | null {
  const isHidden = (r: number) => sheet.config?.rowhidden?.[r] !== undefined;
  const rows = bodyOf(sheet, filter);
  const texts = rows.map((r) => linesIn(filter.range.column).map((c) => shownText(valueCell(sheet, r, c))));
  const text = (r: number, c: number) => texts[r - rows[0]][c - filter.range.column[0]];
  const [shown, hidden] = [rows.filter((r) => !isHidden(r)), rows.filter(isHidden)];
  if (hidden.length === 0) return new Map();
  const columns = linesIn(filter.range.column).map(
    (c) => [c, new Set(shown.map((r) => text(r, c)))] as const,
  );
  const choices = new Map(columns);
  const isEnough = () => hidden.every((r) => [...choices].some(([c, texts]) => !texts.has(text(r, c))));
  if (!isEnough()) return null;
  // Those with criteria already are the likeliest, then those with few values, such as makes.
  const rank = (c: number) => (isFiltering(filter, c) ? 0 : new Set(rows.map((r) => text(r, c))).size);
  const ranked = columns.map(([c, texts]) => ({ c, texts, rank: rank(c) }));
  for (const { c, texts } of ranked.sort((a, b) => b.rank - a.rank)) {
    choices.delete(c);
    if (!isEnough()) choices.set(c, texts);
  }
  return choices;
}

/**
 * The shared state of a live workbook tells only which rows are hidden. Where a list's are others than the file's, its
 * filter gets the criteria for them: rows that no filter seems to hide would not be spared once the file is opened.
 */
async function sharedFilters(worksheet: Worksheet, sheet: GridSheet, old: GridSheet): Promise<FileFilter[]> {
  const filters = await readFilters(worksheet, old);
  return filters.map((stored) => {
    const filter = { ...stored, range: listOf(sheet, stored) };
    const hiddenIn = ({ config }: GridSheet) =>
      bodyOf(sheet, filter).filter((r) => config?.rowhidden?.[r] !== undefined);
    const choices = hiddenIn(sheet).join() === hiddenIn(old).join() ? null : choicesFor(sheet, filter);
    const idle = { ...filter, choices: new Map(), others: new Map() };
    return choices ? withChoices(sheet, idle, choices) : stored;
  });
}

/** Answers whether the worksheet's own part has changed. */
export async function writeFilters(worksheet: Worksheet, sheet: GridSheet, old: GridSheet): Promise<boolean> {
  const { file, path, root } = worksheet;
  const filters = isFromSharedState(sheet) ? await sharedFilters(worksheet, sheet, old) : sheet.filters;
  if (!filters) return false;
  const write = (owner: Element, table?: string) => {
    const filter = filters.find((one) => one.table === table);
    // The list may have grown, and an "advanced" filter becomes an ordinary one.
    if (owner === root && filter && filter.chosen.size > 0)
      placedChild(root, 'autoFilter').setAttribute('ref', rangeName(filter.range));
    const range = filterRange(owner);
    return !!range && writeFilter(owner, range, filter);
  };
  for (const part of await file.package.related(path, 'table')) {
    const table = await optionalXml(file.package, part);
    if (table && write(table, tableName(table))) file.package.touch(part);
  }
  const own = filters.find(({ table }) => !table);
  const isAdvancedCleared = !!own && !isAtWork(own) && !child(root, 'autoFilter');
  if (!write(root) && !isAdvancedCleared) return false;
  writeName(worksheet);
  const filterMode = own && isAtWork(own) ? 1 : undefined;
  if (filterMode || child(root, 'sheetPr')) setAttributes(placedChild(root, 'sheetPr'), { filterMode });
  return true;
}
