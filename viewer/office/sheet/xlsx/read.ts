// A whole XLSX file as the grid's sheets, with what its formulas need and what the person should be told of it.

import type { GridSheet, Range, WorkbookNames } from '../../../codoc/grid.ts';
import { TooLarge } from '../../base/archive.ts';
import { parseRange } from '../formulas/addresses.ts';
import { blankSheet } from '../model/blank.ts';
import type { Table } from '../model/names.ts';
import { openXlsx, optionalXml, type Worksheet, type XlsxFile } from './file.ts';
import { withoutPrefixes } from './read-cell.ts';
import { readFilters, tableName } from './read-filters.ts';
import { isHidden, MOST_CELLS, oedWsIn } from './read-sheet.ts';
import { type OldFormat, withRegionalDates } from './regional-dates.ts';
import { attr, child, children, decodeText, type Element, numberAttr } from './xml.ts';

export interface ReadWorkbook {
  sheets: GridSheet[];
  names: WorkbookNames;
  /** English words for what a save drops. */
  losses: string[];
  /** The file holds what a save keeps but the grid does not show. */
  keeps: boolean;
  /** The file to save onto, where that is another than the one given. */
  mended?: Uint8Array;
}

function activeOf({ root, tabs, worksheets }: XlsxFile): Worksheet {
  const stored =
    tabs[numberAttr(child(child(root, 'bookViews'), 'workbookView'), 'activeTab') ?? 0]?.worksheet;
  return [stored, ...worksheets].find((one) => one && !isHidden(one.tab)) ?? worksheets[0];
}

/** The sheets in tab order. `arrays` receives the ranges of their array formulas. */
function oedWbIn(file: XlsxFile, arrays: WorkbookNames['arrays'] = []): GridSheet[] {
  if (file.worksheets.length === 0) return [blankSheet()];
  const active = activeOf(file);
  let count = 0;
  return file.worksheets.map((worksheet, order) => {
    const ranges: Range[] = [];
    const sheet = oedWsIn(worksheet, file.theme, order, worksheet === active, ranges);
    count += sheet.celldata!.length;
    if (count > MOST_CELLS) throw new TooLarge(`the workbook has more than ${MOST_CELLS} cells`);
    for (const range of ranges) arrays.push({ sheet: sheet.index, range });
    return sheet;
  });
}

function definedNames({ root, tabs }: XlsxFile): WorkbookNames['names'] {
  return children(child(root, 'definedNames'), 'definedName').flatMap((element) => {
    const [name, scope] = [decodeText(attr(element, 'name')), numberAttr(element, 'localSheetId')];
    const sheet = scope === undefined ? null : tabs[scope]?.worksheet?.index;
    const formula = withoutPrefixes(element.textContent.trim()).replace(/^=/, '');
    return name && formula && sheet !== undefined ? [{ name, sheet, formula }] : [];
  });
}

/** The table that a table part describes; nothing when the part is missing or damaged. */
export function tableIn(root: Element | undefined, sheet: string): Table | undefined {
  const range = parseRange(attr(root, 'ref'));
  if (!range) return undefined;
  return {
    name: tableName(root!),
    sheet,
    range,
    columns: children(child(root, 'tableColumns'), 'tableColumn').map((one) => decodeText(attr(one, 'name'))),
    header: numberAttr(root, 'headerRowCount') !== 0,
    totals: (numberAttr(root, 'totalsRowCount') ?? 0) > 0,
  };
}

export async function tablesOf(file: XlsxFile): Promise<Table[]> {
  const tables: Table[] = [];
  for (const { path, index } of file.worksheets)
    for (const part of await file.package.related(path, 'table')) {
      const table = tableIn(await optionalXml(file.package, part), index);
      if (table) tables.push(table);
    }
  return tables;
}

/** A save leaves every other part in the file: charts, pivot tables, slicers and outside links too. */
const oedXlsxLosses = (file: XlsxFile): string[] =>
  file.package.paths().some((path) => /vbaProject\.bin$/i.test(path)) ? ['macros'] : [];

const oedXlsxKeeps = (file: XlsxFile): boolean =>
  file.package.paths().some((path) => /^xl\/(media|drawings)\//i.test(path)) ||
  file.worksheets.some(({ root }) => child(root, 'dataValidations') ?? child(root, 'conditionalFormatting'));

/** `from`: the format of which the server's converter has made it. */
export async function readXlsx(given: Uint8Array, from?: OldFormat): Promise<ReadWorkbook> {
  const bytes = from ? await withRegionalDates(given, from) : given;
  const file = await openXlsx(bytes);
  const arrays: WorkbookNames['arrays'] = [];
  const sheets = oedWbIn(file, arrays);
  for (const [i, worksheet] of file.worksheets.entries()) {
    const filters = await readFilters(worksheet, sheets[i]);
    if (filters.length > 0) sheets[i].filters = filters;
  }
  const names = { names: definedNames(file), tables: await tablesOf(file), arrays };
  const warnings = { losses: oedXlsxLosses(file), keeps: oedXlsxKeeps(file) };
  return { sheets, names, ...warnings, ...(bytes !== given && { mended: bytes }) };
}
