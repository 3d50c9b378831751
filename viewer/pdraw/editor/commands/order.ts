// Bring to front and Send to back. Only shapes and added symbols have an order of their own.
import { str } from '../../base/values.ts';
import type { PerView } from '../../moves/document.ts';
import { entriesOf } from '../../moves/stored-values.ts';
import type { Editor } from '../state.ts';
import { editView } from './elements.ts';

export function reorder(editor: Editor, front: boolean): boolean {
  const { sel, tab } = editor.S;
  const selected = new Set(sel);
  const sort = <T>(lists: PerView<T[]>, idOf: (entry: T) => string) => {
    const entries = entriesOf(lists, tab);
    const taken = entries.filter((entry) => selected.has(idOf(entry)));
    const others = entries.filter((entry) => !selected.has(idOf(entry)));
    if (taken.length) lists[tab] = front ? others.concat(taken) : taken.concat(others);
  };
  return editView(editor, 'order', (moves) => {
    sort(moves.shapes, ({ id }) => id);
    sort(moves.added, ({ pid }) => str(pid));
  });
}
