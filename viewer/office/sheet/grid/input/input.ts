// Connects all that a person does to the cells: fingers, the mouse, keys, typing and the clipboard.
import type { Grid } from '../state.ts';
import { connectClipboard } from './clipboard.ts';
import { connectEditor } from './editor.ts';
import { connectFormulaBar } from './formula-bar.ts';
import { connectHandles } from './handles.ts';
import { connectKeys } from './keys.ts';
import { connectMouse } from './mouse.ts';
import { connectNoteCard } from './note-card.ts';
import { connectTouch } from './touch.ts';
import { connectTyping } from './typing.ts';
import './input.css';

export function connectInput(grid: Grid): void {
  connectTyping(grid);
  connectFormulaBar(grid);
  connectEditor(grid);
  connectHandles(grid);
  connectClipboard(grid);
  connectKeys(grid);
  connectTouch(grid);
  connectMouse(grid, connectNoteCard(grid));
}
