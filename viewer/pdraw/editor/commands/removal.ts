// Taking elements off the drawing. What the user added is deleted; a generated part is only hidden, and can come back.
import { str } from '../../base/values.ts';
import { hide, show } from '../../moves/operations.ts';
import { entriesOf } from '../../moves/stored-values.ts';
import { selChanged, selectedItems, selectedShapes } from '../selection.ts';
import { type Editor, toast } from '../state.ts';
import { editView, isBusbarLine } from './elements.ts';

/** A lock guards only the position: locked elements go like the others. */
export function deleteSel(editor: Editor): boolean {
  const { tab } = editor.S;
  const parts = selectedItems(editor);
  const shapeIds = new Set(selectedShapes(editor).map(({ id }) => id));
  const addedPids = new Set(parts.filter((pl) => pl.added).map(({ pid }) => pid));
  const deleted = editView(editor, 'delete', (moves) => {
    for (const bar of parts.filter(isBusbarLine)) hide(moves, str(bar.skey));
    if (shapeIds.size) moves.shapes[tab] = entriesOf(moves.shapes, tab).filter(({ id }) => !shapeIds.has(id));
    if (addedPids.size)
      moves.added[tab] = entriesOf(moves.added, tab).filter(({ pid }) => !addedPids.has(str(pid)));
  });
  if (parts.some((pl) => !pl.added && !isBusbarLine(pl)))
    toast(editor, editor.T('Generated items cannot be deleted — hide them instead.'));
  if (deleted) selChanged(editor);
  return deleted;
}

export function hideSel(editor: Editor): void {
  const generated = selectedItems(editor).filter((pl) => !pl.added);
  const parts = generated.filter((pl) => pl.role !== 'enclosure');
  if (parts.length < generated.length) toast(editor, editor.T('The enclosure cannot be hidden.'));
  const hidden = editView(editor, 'hide', (moves) => {
    for (const pl of parts) hide(moves, str(pl.skey));
  });
  if (hidden) selChanged(editor);
}

export const showItem = (editor: Editor, skey: string) =>
  editView(editor, 'show', (moves) => show(moves, skey));

/** The hidden parts of both views. */
export const showAll = (editor: Editor) => editView(editor, 'show', (moves) => void (moves.removed = []));
