// Locking the position of the selected elements. Fixed parts have no lock.
import { str } from '../../base/values.ts';
import { setLock } from '../../moves/operations.ts';
import { itemById } from '../selection.ts';
import type { Editor } from '../state.ts';
import { editView, freeIds } from './elements.ts';

export function setLockSel(editor: Editor, on: boolean): boolean {
  const { sel, tab } = editor.S;
  return editView(editor, on ? 'lock' : 'unlock', (moves) => {
    for (const id of sel) {
      const pl = itemById(editor, id);
      if (!pl) setLock(moves, tab, 'shape', id, on);
      else if (pl.added) setLock(moves, tab, 'added', id, on);
      else if (pl.movable !== false) setLock(moves, tab, 'item', str(pl.skey), on);
    }
  });
}

/** A selection with anything free in it is locked whole. */
export const toggleLock = (editor: Editor) => setLockSel(editor, freeIds(editor).length > 0);
