// Ranges of cells, and the keys "r_c" that a sheet's maps go by.
import type { Merge, Range } from '../../../codoc/grid.ts';

export const keyOf = (r: number, c: number): string => `${r}_${c}`;

export function placeOfKey(key: string): [r: number, c: number] {
  const [r, c] = key.split('_');
  return [Number(r), Number(c)];
}

/** The range between two corners, in any order; one cell when only one is given. */
export const rangeOf = (r: number, c: number, r2 = r, c2 = c): Range => ({
  row: [Math.min(r, r2), Math.max(r, r2)],
  column: [Math.min(c, c2), Math.max(c, c2)],
});

export const rangeOfMerge = ({ r, c, rs, cs }: Merge): Range => rangeOf(r, c, r + rs - 1, c + cs - 1);

export const heightOf = ({ row }: Range): number => row[1] - row[0] + 1;
export const widthOf = ({ column }: Range): number => column[1] - column[0] + 1;
export const areaOf = (range: Range): number => heightOf(range) * widthOf(range);

export const holds = ({ row, column }: Range, r: number, c: number): boolean =>
  r >= row[0] && r <= row[1] && c >= column[0] && c <= column[1];

export const contains = (outer: Range, { row, column }: Range): boolean =>
  holds(outer, row[0], column[0]) && holds(outer, row[1], column[1]);

export const overlaps = (a: Range, b: Range): boolean =>
  a.row[0] <= b.row[1] && b.row[0] <= a.row[1] && a.column[0] <= b.column[1] && b.column[0] <= a.column[1];

/** The smallest range that holds both. */
export const union = (a: Range, b: Range): Range => ({
  row: [Math.min(a.row[0], b.row[0]), Math.max(a.row[1], b.row[1])],
  column: [Math.min(a.column[0], b.column[0]), Math.max(a.column[1], b.column[1])],
});

export function intersection(a: Range, b: Range): Range | null {
  if (!overlaps(a, b)) return null;
  return {
    row: [Math.max(a.row[0], b.row[0]), Math.min(a.row[1], b.row[1])],
    column: [Math.max(a.column[0], b.column[0]), Math.min(a.column[1], b.column[1])],
  };
}

export const AXIS = { r: 'row', c: 'column' } as const;
