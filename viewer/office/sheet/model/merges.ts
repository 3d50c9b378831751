// The merged cells of a sheet. `config.merge` holds them; the `mc` markers on the cells are made from it.
import type { GridCell, GridSheet, Merge, Range } from '../../../codoc/grid.ts';
import { cellAt, changed, eachCellIn } from './cells.ts';
import { contains, keyOf, overlaps, rangeOf, rangeOfMerge, union } from './ranges.ts';

export const mergesOf = (sheet: GridSheet): Merge[] => Object.values(sheet.config?.merge ?? {});

export const mergesIn = (sheet: GridSheet, range: Range): Merge[] =>
  mergesOf(sheet).filter((merge) => overlaps(range, rangeOfMerge(merge)));

export function mergeAt(sheet: GridSheet, r: number, c: number): Merge | undefined {
  const marker = cellAt(sheet, r, c)?.mc;
  return marker && sheet.config?.merge?.[keyOf(marker.r, marker.c)];
}

/** The cell, or the merge that it belongs to. */
export function extentAt(sheet: GridSheet, r: number, c: number): Range {
  const merge = mergeAt(sheet, r, c);
  return merge ? rangeOfMerge(merge) : rangeOf(r, c);
}

export const cutsMerge = (sheet: GridSheet, range: Range): boolean =>
  mergesIn(sheet, range).some((merge) => !contains(range, rangeOfMerge(merge)));

/** The range grown until it cuts no merge, as a selection does. */
export function withWholeMerges(sheet: GridSheet, range: Range): Range {
  const grown = mergesIn(sheet, range).map(rangeOfMerge).reduce(union, range);
  return contains(range, grown) ? range : withWholeMerges(sheet, grown);
}

/** Puts a record into the sheet's matrix as it is. */
export function putCell(sheet: GridSheet, r: number, c: number, cell: GridCell | null): void {
  const data = (sheet.data ??= []);
  if (cell) (data[r] ??= [])[c] = cell;
  else delete data[r]?.[c];
}

export function unmark(sheet: GridSheet, merge: Merge): void {
  eachCellIn(sheet, rangeOfMerge(merge), (cell, r, c) =>
    putCell(sheet, r, c, changed(cell, { mc: undefined })),
  );
}

export function mark(sheet: GridSheet, merge: Merge): void {
  const covered = { r: merge.r, c: merge.c };
  for (let r = merge.r; r < merge.r + merge.rs; r++)
    for (let c = merge.c; c < merge.c + merge.cs; c++)
      putCell(sheet, r, c, { ...cellAt(sheet, r, c), mc: r === merge.r && c === merge.c ? merge : covered });
}
