// Spares a save the rows that are as they were at opening. Copying all cells to the worker and reading them there again
// takes several times as long as the rest of the save.
import type { BorderEntry, GridSheet, Range, WorkbookNames } from '../../../../codoc/grid.ts';
import { cellAt, eachCell } from '../../model/cells.ts';
import { placeOfKey } from '../../model/ranges.ts';
import { isFromSharedState, keysOfBoth, mergesOnlyIn, type Side, withData } from './changes.ts';
import { validNames } from './sheet-names.ts';
import { isPlainlySame } from './signature.ts';
import type { WorkbookToWrite } from './write.ts';

const rowsOfEntry = (entry: BorderEntry): Range['row'][] =>
  entry.rangeType === 'cell'
    ? [[entry.value.row_index, entry.value.row_index]]
    : entry.range.map(({ row }) => row);

/** The rows that may differ, and those whose cells the save asks for: of links, array formulas and tables' heads. */
function rowsOfInterest(sheet: GridSheet, old: GridSheet, names: WorkbookNames[]): Set<number> {
  const rows = new Set<number>();
  eachCell(sheet, (cell, r, c) => isPlainlySame(cell, cellAt(old, r, c)) || rows.add(r));
  eachCell(old, (_, r, c) => cellAt(sheet, r, c) || rows.add(r));
  for (const key of keysOfBoth(sheet.hyperlink, old.hyperlink)) rows.add(placeOfKey(key)[0]);
  for (const { sheet: index, range } of names.flatMap(({ arrays, tables }) => [...arrays, ...tables]))
    if (index === sheet.index) rows.add(range.row[0]).add(range.row[1]);

  // The grid adds its border entries at the end of the list.
  const [list = [], oldList = []] = [sheet.config?.borderInfo, old.config?.borderInfo];
  let same = 0;
  while (same < list.length && list[same] === oldList[same]) same++;
  for (const [first, last] of [...list.slice(same), ...oldList.slice(same)].flatMap(rowsOfEntry))
    for (let r = first; r <= last; r++) rows.add(r);
  return rows;
}

function onlyRows(sheet: GridSheet, rows: ReadonlySet<number>): GridSheet {
  const data: GridSheet['data'] = [];
  for (const r of rows) data[r] = sheet.data?.[r];
  const borderInfo = sheet.config?.borderInfo?.filter(
    (entry) => entry.rangeType !== 'cell' || rows.has(entry.value.row_index),
  );
  return { ...sheet, data, calcChain: undefined, config: { ...sheet.config, borderInfo } };
}

/**
 * `opened` is what was read from `base`. It is still the file's picture as long as no line has moved and no sheet was
 * renamed or removed; else the workbook is answered as it is.
 */
export function withoutUnchanged(
  workbook: WorkbookToWrite,
  opened: { sheets: readonly GridSheet[] | null; names: WorkbookNames | null },
): WorkbookToWrite {
  const { base, moves, names } = workbook;
  const { sheets: before, names: oldNames } = opened;
  if (!base || moves?.length || !names || !before || !oldNames) return workbook;
  const saved = validNames(
    workbook.sheets.map(({ name }) => name),
    [],
    before.map(({ name }) => name),
  );
  const keepsName = (old: GridSheet) =>
    workbook.sheets.some(
      ({ index, name }, i) => index === old.index && name === old.name && name === saved[i],
    );
  if (!before.every(keepsName)) return workbook;

  const known: Record<string, Side> = {};
  const sheets = workbook.sheets.map((given) => {
    const found = before.find(({ index }) => index === given.index);
    // The blank sheet of an empty workbook is not the file's, and under an undone merge lie cells that were not read.
    if (!found?.index.startsWith('x') || isFromSharedState(found) || mergesOnlyIn(found, given).length > 0)
      return given;
    const [sheet, old] = [given.data?.length ? given : withData(given), withData(found)];
    const rows = rowsOfInterest(sheet, old, [names, oldNames]);
    const arrays = oldNames.arrays.filter((array) => array.sheet === old.index).map(({ range }) => range);
    known[old.index] = { sheet: onlyRows(old, rows), arrays };
    return onlyRows(sheet, rows);
  });
  return { ...workbook, sheets, known };
}
