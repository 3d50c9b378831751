// Typing into a cell: how it begins, changes and ends. The fields that show it are in editor.ts and formula-bar.ts.
import type { Change } from '../../../../codoc/grid.ts';
import { toast } from '../../../base/page.ts';
import { t } from '../../../base/texts.ts';
import { cellAt } from '../../model/cells.ts';
import { Refusal } from '../../model/commands/target.ts';
import { editText, typeInto, typeIntoAll } from '../../model/commands/typing.ts';
import type { BookEdit } from '../../model/edits.ts';
import { afterEdit } from '../../model/open-editor.ts';
import { rangeOf } from '../../model/ranges.ts';
import { type Grid, showSheet, type Typing } from '../state.ts';
import type { Selection } from '../view/selection.ts';
import { referenceTo, takesReference } from './references.ts';

/** Opens the editor on the active cell, with the cell's text or with `text` in its place. */
export function startTyping(grid: Grid, text?: string): void {
  if (!grid.editable || grid.typing) return;
  grid.typingLost = false;
  const { r, c } = grid.selection.active;
  const original = editText(cellAt(grid.book.active, r, c));
  const { length } = text ?? original;
  grid.typing = {
    sheet: grid.shown,
    r,
    c,
    text: text ?? original,
    original,
    caret: [length, length],
    overwriting: text !== undefined,
    pointed: null,
    mistake: '',
  };
  grid.events.emit('typed');
}

export function changeTyping(grid: Grid, fields: Partial<Typing>): void {
  if (!grid.typing) return;
  grid.typing = { ...grid.typing, pointed: null, mistake: '', ...fields };
  grid.events.emit('typed');
}

/** Whether pointing at cells now writes their address into the formula. */
export const isPointing = ({ typing }: Grid): boolean =>
  !!typing && (!!typing.pointed || takesReference(typing.text, typing.caret));

/** Puts the address of the selection's last range at the caret, in place of the one pointed at before. */
export function pointAt(grid: Grid, selection: Selection): void {
  if (!grid.typing) return;
  const { text, caret, pointed, sheet } = grid.typing;
  const from = pointed?.from ?? caret[0];
  const before = text.slice(0, from) + referenceTo(grid.book.active, selection.ranges.at(-1)!, sheet);
  changeTyping(grid, {
    text: before + text.slice(caret[1]),
    caret: [before.length, before.length],
    pointed: { from, selection },
  });
}

function close(grid: Grid, edits: BookEdit[]): void {
  const { sheet } = grid.typing!;
  grid.typing = null;
  showSheet(grid, sheet);
  grid.book.apply(edits, 'person');
  grid.events.emit('typed');
}

export function cancelTyping(grid: Grid): void {
  if (grid.typing) close(grid, []);
}

function editsOf(grid: Grid, { sheet: index, r, c, text, original }: Typing, intoAll: boolean): BookEdit[] {
  const target = { book: grid.book, sheet: grid.book.sheet(index)!, ranges: [rangeOf(r, c)] };
  const selection = index === grid.shown ? grid.selection : grid.selections.get(index)!;
  if (intoAll) return typeIntoAll({ ...target, ranges: selection.ranges }, { r, c }, text);
  // An editor that was only opened must not take back what somebody else has written meanwhile.
  return text === original ? [] : typeInto(target, text);
}

/** Gives the text to its cell, or to all selected ones. False: it was refused, and the editor stays open and says why. */
export function finishTyping(grid: Grid, intoAll = false): boolean {
  if (!grid.typing) return true;
  try {
    close(grid, editsOf(grid, grid.typing, intoAll));
    return true;
  } catch (failure) {
    if (!(failure instanceof Refusal)) throw failure;
    changeTyping(grid, { mistake: t(failure.message) });
    return false;
  }
}

/** Closes the editor where it cannot stay open. A formula with a mistake is kept as a text. */
export function leaveTyping(grid: Grid): void {
  if (finishTyping(grid)) return;
  const { text, mistake } = grid.typing!;
  changeTyping(grid, { text: `'${text}` });
  const isKept = finishTyping(grid);
  cancelTyping(grid);
  toast(isKept ? `${mistake} ${t('It was kept as text.')}` : mistake, 'warn');
}

export const tellLost = () =>
  toast(t('Somebody has moved or deleted the cell that you were typing in.'), 'warn');

/** The cell is another one now, or gone. Whoever types on must not write over what stands in its place. */
export function loseTyping(grid: Grid): void {
  cancelTyping(grid);
  grid.typingLost = true;
  tellLost();
}

function followPeer(grid: Grid, { edits }: Change): void {
  for (const edit of edits) {
    const { typing } = grid;
    if (!typing) return;
    const editor = afterEdit(grid.book, typing, edit);
    if (!editor) loseTyping(grid);
    else if (edit.kind === 'lines') {
      const caret = typing.caret.map((at) => at && at + editor.text.length - typing.text.length);
      changeTyping(grid, { ...editor, caret: caret as Typing['caret'] });
    }
  }
}

export function connectTyping(grid: Grid): void {
  grid.events.on('changed', (change) => change.by === 'peer' && followPeer(grid, change));
}
