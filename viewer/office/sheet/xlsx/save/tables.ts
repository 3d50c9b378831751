// Keeps a worksheet's tables in step with their cells. A file is refused whose header cell is not its column's name.
import type { GridCell, GridSheet } from '../../../../codoc/grid.ts';
import { cellAt, cellValue, formatOf, isCovered, sameContent } from '../../model/cells.ts';
import { shownText } from '../../model/display-text.ts';
import type { Table } from '../../model/names.ts';
import { optionalXml, type Worksheet } from '../file.ts';
import { tableIn } from '../read.ts';
import { child, children, type Element, encodeText, removeElement } from '../xml.ts';
import { setAttributes } from './schema.ts';

export interface RenamedColumn {
  table: string;
  from: string;
  to: string;
}

const MOST_CHARACTERS = 255;

/** XML would turn the line breaks of an attribute into blanks. */
export const attributeText = (text: string): string =>
  encodeText(text).replaceAll('\n', '_x000a_').replaceAll('\t', '_x0009_');

/** Each column's name: its header cell's text where that has changed, and no two alike. */
function headerNames({ columns, range }: Table, sheet: GridSheet, old: GridSheet): string[] {
  const typed = columns.map((_, i) => {
    const [cell, before] = [sheet, old].map((one) => cellAt(one, range.row[0], range.column[0] + i));
    return sameContent(cell, before) ? '' : shownText(cell).slice(0, MOST_CHARACTERS);
  });
  const taken = new Set(columns.filter((_, i) => !typed[i]).map((name) => name.toLowerCase()));
  return typed.map((text, i) => {
    if (!text) return columns[i];
    let name = text;
    for (let n = 2; taken.has(name.toLowerCase()); n++) name = text.slice(0, MOST_CHARACTERS - 5) + n;
    taken.add(name.toLowerCase());
    return name;
  });
}

/** Makes a header cell that was changed or is empty the plain text of its column's name. */
function setHeader(sheet: GridSheet, old: GridSheet, r: number, c: number, name: string): void {
  const cell = cellAt(sheet, r, c);
  const value = cellValue(cell);
  if (value !== undefined && (sameContent(cell, cellAt(old, r, c)) || (value === name && !cell?.f))) return;
  const mc = isCovered(cell) ? undefined : cell?.mc;
  (sheet.data![r] ??= [])[c] = { ...cell, mc, f: undefined, v: name, ct: { fa: formatOf(cell), t: 'g' } };
}

/** The table must not promise another label or total than its cell has. */
function setTotal(column: Element, cell: GridCell | undefined): void {
  const label = !cell?.f && typeof cell?.v === 'string' && cell.v ? attributeText(cell.v) : undefined;
  setAttributes(column, { totalsRowLabel: label, totalsRowFunction: undefined });
  removeElement(child(column, 'totalsRowFormula'));
}

/** Changes the header cells of `sheet` where they cannot stay as they are. */
export async function fitTables(
  { file, path, index }: Worksheet,
  sheet: GridSheet,
  old: GridSheet,
): Promise<{ tables: Table[]; renamed: RenamedColumn[] }> {
  const [tables, renamed]: [Table[], RenamedColumn[]] = [[], []];
  for (const part of await file.package.related(path, 'table')) {
    const root = await optionalXml(file.package, part);
    const table = tableIn(root, index);
    if (!table) continue;
    tables.push(table);
    const [top, bottom] = table.range.row;
    const names = table.header ? headerNames(table, sheet, old) : table.columns;
    children(child(root, 'tableColumns'), 'tableColumn').forEach((column, i) => {
      const c = table.range.column[0] + i;
      if (table.header) setHeader(sheet, old, top, c, names[i]);
      if (names[i] !== table.columns[i]) {
        renamed.push({ table: table.name, from: table.columns[i], to: names[i] });
        column.setAttribute('name', attributeText(names[i]));
        file.package.touch(part);
      }
      if (table.totals && !sameContent(cellAt(sheet, bottom, c), cellAt(old, bottom, c))) {
        setTotal(column, cellAt(sheet, bottom, c));
        file.package.touch(part);
      }
    });
  }
  return { tables, renamed };
}
