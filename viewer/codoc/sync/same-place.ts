// Whether a cell of the grid is still the same one in a state that came as a whole: nobody knows how its lines have moved.
import type { GridCell, GridSheet } from '../grid.ts';
import { cellText } from '../model/compare.ts';
import { gridCell, sharedCell } from '../model/grid-sheets.ts';
import { keyRC } from '../model/lines.ts';
import type { SheetRecord } from '../records.ts';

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
