// Writes onto a worksheet that in which a sheet of the grid differs from it. One that does not differ keeps its bytes.
import type { GridSheet, Range } from '../../../../codoc/grid.ts';
import { MAX_ROWS } from '../../formulas/addresses.ts';
import { touchWorksheet, type Worksheet } from '../file.ts';
import { oedWsIn } from '../read-sheet.ts';
import { type RowChange, RowWriter } from './cells.ts';
import { type ChangedCell, changedCells, type Side, withData } from './changes.ts';
import { writeFilters } from './filters.ts';
import { writeLinks } from './links.ts';
import { writeNotes } from './notes.ts';
import { placedChild, setAttributes } from './schema.ts';
import {
  addMerges,
  changedLines,
  rowHeight,
  undoMerges,
  writeColumns,
  writeFrozen,
  writeTabColour,
} from './settings.ts';
import type { StyleList } from './style-list.ts';
import { fitTables, type RenamedColumn } from './tables.ts';

function sideOf(worksheet: Worksheet): Side {
  const arrays: Range[] = [];
  return { sheet: withData(oedWsIn(worksheet, worksheet.file.theme, 0, false, arrays)), arrays };
}

function rowChanges(cells: ChangedCell[], sheet: GridSheet, old: GridSheet): Map<number, RowChange> {
  const rows = new Map<number, RowChange>();
  const row = (r: number) => rows.get(r) ?? rows.set(r, { cells: [], attributes: {} }).get(r)!;
  for (const cell of cells)
    if (cell.parts.size > Number(cell.parts.has('note'))) row(cell.r).cells.push(cell);
  for (const [r, pixels] of changedLines(sheet, old, 'rowlen')) {
    const ht = pixels ? rowHeight(pixels) : undefined;
    if (r < MAX_ROWS) Object.assign(row(r).attributes, { ht, customHeight: ht && 1 });
  }
  for (const [r, value] of changedLines(sheet, old, 'rowhidden'))
    if (r < MAX_ROWS) row(r).attributes.hidden = value === undefined ? undefined : 1;
  return rows;
}

/**
 * `sheet` has its cells in a `data` of its own. Without `arrays` the file's array formulas stay such. Answers the
 * columns of tables that were renamed by their header cells.
 */
export async function oedSheetOut(
  worksheet: Worksheet,
  sheet: GridSheet,
  arrays: readonly Range[] | undefined,
  styles: StyleList,
  known?: Side,
  isLive = false,
): Promise<RenamedColumn[]> {
  const { root, tab } = worksheet;
  let file = known ?? sideOf(worksheet);
  const unmerged = undoMerges(root, sheet, file.sheet);
  // What lay hidden under a merge must not come to light unless the grid has it.
  if (unmerged) file = sideOf(worksheet);
  const old = file.sheet;

  const { tables, renamed } = await fitTables(worksheet, sheet, old);
  const cells = changedCells({ sheet, arrays: arrays ?? file.arrays, isLive }, file);
  const rows = rowChanges(cells, sheet, old);
  if (rows.size > 0) new RowWriter(worksheet, styles, tables).write(rows);
  const having = (part: 'link' | 'note') => cells.filter(({ parts }) => parts.has(part));
  await writeLinks(worksheet, having('link'));
  await writeNotes(worksheet, having('note'));

  const settings = [addMerges, writeColumns, writeFrozen, writeTabColour].map((write) =>
    write(root, sheet, old),
  );
  settings.push(await writeFilters(worksheet, sheet, old));
  if (unmerged || rows.size > 0 || cells.length > 0 || settings.includes(true)) {
    placedChild(root, 'sheetData');
    touchWorksheet(worksheet);
  }
  if ((sheet.hide === 1) !== (old.hide === 1))
    setAttributes(tab, { state: sheet.hide === 1 ? 'hidden' : 'visible' });
  return renamed;
}
