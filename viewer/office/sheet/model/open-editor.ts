// Where the cell editor belongs after somebody else has changed the workbook.
import type { Edit } from '../../../codoc/grid.ts';
import { shiftFormula } from '../formulas/rewrite.ts';
import { movedPlace } from './moves.ts';
import type { Workbook } from './workbook.ts';

export interface OpenEditor {
  sheet: string;
  r: number;
  c: number;
  text: string;
  /** The cell's text when the editor opened. */
  original: string;
}

/** It stays on its cell, and its formula on the cells that it names. Null when its cell is gone. */
export function afterEdit(book: Workbook, { sheet, r, c, text, original }: OpenEditor, edit: Edit) {
  const home = book.sheet(sheet);
  const place = edit.kind === 'lines' && edit.sheet === sheet ? movedPlace(r, c, edit) : [r, c];
  if (!home || !place) return null;
  const moved = edit.kind === 'lines' && book.sheet(edit.sheet)?.name;
  const follow = (typed: string) =>
    typed.startsWith('=') && edit.kind === 'lines'
      ? shiftFormula(typed, home.name, moved || '', edit)
      : typed;
  return { sheet, r: place[0], c: place[1], text: follow(text), original: follow(original) };
}
