// Merging cells and splitting them again.
import type { GridSheet, Range } from '../../../../codoc/grid.ts';
import { cellAt, eachCellIn, hasContent } from '../cells.ts';
import type { BookEdit } from '../edits.ts';
import { withWholeMerges } from '../merges.ts';
import type { Spot } from '../navigation.ts';
import { areaOf, heightOf, keyOf, overlaps, widthOf } from '../ranges.ts';
import { Draft } from './draft.ts';
import { needRoom, PART_OF_ARRAY, Refusal, rangesOf, type Target, unfilteredRows } from './target.ts';

const blocksOf = (target: Target) =>
  rangesOf(target)
    .map((range) => withWholeMerges(target.sheet, range))
    .filter((range) => areaOf(range) > 1);

function filledIn(sheet: GridSheet, range: Range): Spot[] {
  const spots: Spot[] = [];
  eachCellIn(sheet, range, (cell, r, c) => hasContent(cell) && spots.push({ r, c }));
  return spots;
}

/** Whether merging would drop values: only the first one stays. */
export const mergeLosesValues = (target: Target): boolean =>
  blocksOf(target).some((range) => filledIn(target.sheet, range).length > 1);

export function mergeCells(target: Target): BookEdit[] {
  const { book, sheet } = target;
  const blocks = blocksOf(target);
  const reaches = (things: { sheet: string; range: Range }[]) =>
    things.some((one) => one.sheet === sheet.index && blocks.some((block) => overlaps(block, one.range)));
  if (blocks.length === 0) throw new Refusal('Select at least two cells to merge.');
  if (blocks.some((block, i) => blocks.slice(0, i).some((other) => overlaps(block, other))))
    throw new Refusal('Ranges that overlap cannot be merged.');
  if (reaches(book.names.tables)) throw new Refusal('Cells of a table cannot be merged.');
  if (reaches(book.names.arrays)) throw new Refusal(PART_OF_ARRAY);
  if (blocks.some((block) => unfilteredRows(target, block).length < heightOf(block)))
    throw new Refusal('Cells cannot be merged while a filter hides some of their rows.');
  const draft = new Draft(target);
  for (const block of blocks) {
    needRoom(block);
    const [top, left] = [block.row[0], block.column[0]];
    const [kept = { r: top, c: left }] = filledIn(sheet, block);
    eachCellIn(sheet, block, (_, r, c) => {
      draft.set(r, c, null);
      draft.setLink(r, c, undefined);
    });
    draft.set(top, left, cellAt(sheet, kept.r, kept.c));
    draft.setLink(top, left, sheet.hyperlink?.[keyOf(kept.r, kept.c)]);
    draft.unmerge(block);
    draft.merge({ r: top, c: left, rs: heightOf(block), cs: widthOf(block) });
  }
  return draft.edits();
}

export function unmergeCells(target: Target): BookEdit[] {
  const draft = new Draft(target);
  for (const range of target.ranges) draft.unmerge(range);
  return draft.edits();
}
