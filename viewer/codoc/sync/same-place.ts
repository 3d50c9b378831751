// Whether a cell of the grid is still the same one where nobody tells how lines have moved: in a state that came as a whole,
// and after others have sorted, which arrives as plain cells.
import type { CellPlace, GridCell, GridSheet } from '../grid.ts';
import { cellText } from '../model/compare.ts';
import { gridCell, sharedCell, sharedSetting } from '../model/grid-sheets.ts';
import { keyRC } from '../model/lines.ts';
import type { SheetRecord } from '../records.ts';
import { shapeOf } from './sheet-repair.ts';

/** A formula reads the same whatever its result. */
const reading = (cell: GridCell | null) => cell?.f ?? cellText(cell);

/**
 * The same are cells whose row holds the same and whose column has the same head. `own` has the keys of the cells that the
 * person has changed: they are left out.
 */
export function samePlaces(
  sheet: GridSheet,
  record: SheetRecord,
  own: ReadonlySet<string>,
): (key: string) => boolean {
  const [rows, columns] = [
    Math.max(sheet.data?.length ?? 0, record.rows),
    Math.max(sheet.column, record.cols),
  ];
  const before = (key: string) => (own.has(key) ? '' : reading(gridCell(sheet, key)));
  const now = (key: string) => (own.has(key) ? '' : reading(sharedCell(record.c[key])));
  const head = (c: number, read: (key: string) => string) => {
    for (let r = 0; r < rows; r++) if (read(`${r},${c}`)) return read(`${r},${c}`);
    return '';
  };
  const isSameRow = (r: number) => {
    for (let c = 0; c < columns; c++) if (before(`${r},${c}`) !== now(`${r},${c}`)) return false;
    return true;
  };
  const known = new Map<string, boolean>();
  const ask = (line: string, look: () => boolean) => {
    const answer = known.get(line) ?? look();
    known.set(line, answer);
    return answer;
  };
  return (key) => {
    const [r, c] = keyRC(key);
    return ask(`row ${r}`, () => isSameRow(r)) && ask(`column ${c}`, () => head(c, before) === head(c, now));
  };
}

/** In another row a formula reads other cells. */
const content = (cell: GridCell | null) => (cell?.f ? shapeOf(cell.f) : cellText(cell));

/** Whether what stands beside a cell has gone to another row of the new state. The cells named in `own` stay, as above. */
export function hasRowMoved(
  sheet: GridSheet,
  { c: cells }: SheetRecord,
  own: ReadonlySet<string>,
  { r: row }: CellPlace,
): boolean {
  const before = (r: number, c: number) => content(gridCell(sheet, `${r},${c}`));
  const now = (r: number, c: number) => content(sharedCell(cells[`${r},${c}`]));
  const beside = Object.keys(sheet.data?.[row] ?? [])
    .map(Number)
    .filter((c) => !own.has(`${row},${c}`) && before(row, c));
  const holds = (r: number, read: typeof now) => beside.every((c) => read(r, c) === before(row, c));
  if (holds(row, now)) return false;
  for (const key in cells) {
    const [r, c] = keyRC(key);
    // There may have been another row like it.
    if (c === beside[0] && r !== row && holds(r, now) && !holds(r, before)) return true;
  }
  return false;
}

/** Whether the cell lies under a merge, which has the content of its first cell only. */
export const isCovered = ({ cfg }: SheetRecord, { r, c }: CellPlace): boolean =>
  Object.values(sharedSetting(cfg, 'merge') ?? {}).some(
    (merge) =>
      (r !== merge.r || c !== merge.c) &&
      r >= merge.r &&
      r < merge.r + merge.rs &&
      c >= merge.c &&
      c < merge.c + merge.cs,
  );
