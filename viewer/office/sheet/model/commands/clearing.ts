// Emptying cells of their contents or their formats.
import { borderLookup } from '../borders.ts';
import { hasContent } from '../cells.ts';
import type { BookEdit } from '../edits.ts';
import { withContent } from '../values.ts';
import { Draft } from './draft.ts';
import { withLookOf } from './formats.ts';
import { eachSelectedCell, eachSelectedPlace, type Target, wholeLines } from './target.ts';

/** Values, formulas and links go; formats and notes stay. */
export function clearContents(target: Target): BookEdit[] {
  const draft = new Draft(target);
  eachSelectedCell(target, (cell, r, c) => {
    if (hasContent(cell)) draft.keep(r, c, withContent(cell, undefined));
    draft.setLink(r, c, undefined);
  });
  return draft.edits();
}

/** Fonts, colours, number formats, borders and merges go. */
export function clearFormats(target: Target): BookEdit[] {
  const draft = new Draft(target);
  const borders = borderLookup(target.sheet);
  for (const d of ['r', 'c'] as const) draft.setFormats(d, wholeLines(target, d), () => null);
  eachSelectedPlace(target, (cell, r, c) => {
    if (cell) draft.keep(r, c, withLookOf(cell, undefined));
    if (borders(r, c)) draft.setBorders(r, c, undefined);
  });
  for (const range of target.ranges) draft.unmerge(range);
  return draft.edits();
}
