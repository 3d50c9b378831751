// Moves a worksheet's tables, with their columns and the rows that serve as headers and totals.
import type { Range } from '../../../codoc/grid.ts';
import { rangeName } from '../formulas/addresses.ts';
import { movedTable, type Table } from '../model/names.ts';
import { optionalXml, type Worksheet } from './file.ts';
import { keepChildren, moveRanges } from './move-ranges.ts';
import type { Relationship } from './package.ts';
import { tableIn } from './read.ts';
import type { Shift } from './shift.ts';
import {
  attr,
  child,
  children,
  createElement,
  type Element,
  encodeText,
  numberAttr,
  relationshipId,
  removeElement,
} from './xml.ts';

/**
 * Works from the inside out: the target's own query tables are looked up through it, so they go
 * before it does. It serves a lost table as well as a query table that only leaves its table.
 */
async function removePart({ file }: Worksheet, owner: string, relationship: Relationship): Promise<void> {
  for (const inner of await file.package.related(relationship.target, 'queryTable'))
    await file.package.remove(inner);
  file.package.removeRelationship(owner, relationship);
  await file.package.remove(relationship.target);
}

/** A query fills fixed columns: with others the table is a plain one. */
async function dropQuery(worksheet: Worksheet, path: string, root: Element): Promise<void> {
  if (attr(root, 'tableType') !== 'queryTable') return;
  for (const element of [root, ...children(child(root, 'tableColumns'), 'tableColumn')])
    for (const name of ['tableType', 'connectionId', 'queryTableFieldId', 'uniqueName'])
      if (element.hasAttribute(name)) element.removeAttribute(name);
  for (const one of await worksheet.file.package.relationships(path))
    if (one.kind === 'querytable') await removePart(worksheet, path, one);
}

/** Answers whether a column came or went. */
function setColumns(list: Element, before: Range, after: Table, shift: Shift): boolean {
  const old = children(list, 'tableColumn');
  // Keys are the places where the old columns now lie. With columns inserted at 0 and then at 2, a
  // table on A:B has its elements under 1 and 3, so place 2 finds none and gets a new element.
  // Deleted columns share the key null, which is not looked up.
  const byColumn = new Map(old.map((element, i) => [shift.line('c', before.column[0] + i), element]));
  // New ids go on from the highest one in use. The leading 0 keeps a list without columns from
  // giving -Infinity.
  let id = Math.max(0, ...old.map((element) => numberAttr(element, 'id') ?? 0));
  const columns = after.columns.map(
    (name, i) =>
      byColumn.get(after.range.column[0] + i) ??
      createElement(list, 'tableColumn', { id: ++id, name: encodeText(name) }),
  );
  // Compares the elements themselves, so a table that only moved as a whole keeps its list, and
  // its query too.
  if (columns.length === old.length && columns.every((element, i) => element === old[i])) return false;
  for (const element of old) removeElement(element);
  list.append(columns);
  list.setAttribute('count', columns.length);
  return true;
}

function setRange(root: Element, { range, header, totals }: Table): void {
  root.setAttribute('ref', rangeName(range));
  if (!totals && root.hasAttribute('totalsRowCount')) root.removeAttribute('totalsRowCount');
  const filter = child(root, 'autoFilter');
  // The filter leaves out the totals row: a table on rows 0 to 5 with totals is filtered on 0 to
  // 4.
  filter?.setAttribute('ref', rangeName({ ...range, row: [range.row[0], range.row[1] - Number(totals)] }));
  if (header) return;
  root.setAttribute('headerRowCount', 0);
  removeElement(filter);
}

/** Answers the tables as they were and as they are, without those that are gone. */
export async function moveTables(
  worksheet: Worksheet,
  shift: Shift,
): Promise<{ before: Table[]; after: Table[] }> {
  const parts = worksheet.file.package;
  const tables = { before: [] as Table[], after: [] as Table[] };
  for (const relationship of await parts.relationships(worksheet.path)) {
    const root = relationship.kind === 'table' ? await optionalXml(parts, relationship.target) : undefined;
    const before = tableIn(root, worksheet.index);
    if (!root || !before) continue;
    // Each move is applied to the result of the one before, and a table once lost stays null.
    const after = shift.moves.reduce<Table | null>((table, move) => table && movedTable(table, move), before);
    // Also done for a table that turns out to be gone, so the two lists may differ in length and
    // do not pair up by index.
    tables.before.push(before);
    if (!after) {
      const list = child(worksheet.root, 'tableParts');
      if (list && !keepChildren(list, (one) => relationshipId(one) !== relationship.id)) removeElement(list);
      await removePart(worksheet, worksheet.path, relationship);
      continue;
    }
    tables.after.push(after);
    if (JSON.stringify(after) === JSON.stringify(before)) continue;
    // Has to run before `setRange`: it reads the filter's old `ref` to renumber the filter's
    // columns, and would shift a `ref` that is already new a second time. The root's own `ref` is
    // left to `setRange`.
    moveRanges(root, shift);
    setRange(root, after);
    const list = child(root, 'tableColumns');
    if (list && setColumns(list, before.range, after, shift))
      await dropQuery(worksheet, relationship.target, root);
    parts.touch(relationship.target);
  }
  return tables;
}
