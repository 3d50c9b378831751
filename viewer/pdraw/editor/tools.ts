// The active tool, and dropping what a tool has begun.
import { dragCancel } from './editing.ts';
import type { Editor, Tool } from './state.ts';

/** Drops the shape or the dimension in progress, with the snap mark and the tip. */
export function dropDrafts(editor: Editor): void {
  Object.assign(editor.x, { draft: null, dim: null, press: null, mark: null, tipTxt: '' });
  editor.events.emit('overlay');
  editor.events.emit('status');
}

export function dropMeasurement(editor: Editor): void {
  Object.assign(editor.x, { measure: null, tipTxt: '' });
  editor.events.emit('overlay');
}

/** Cancels all that the pointer has begun: a drag, a shape, a dimension. */
export function cancelGestures(editor: Editor): void {
  dragCancel(editor);
  dropDrafts(editor);
}

export function setTool(editor: Editor, tool: Tool): void {
  const { x } = editor;
  x.tool = tool;
  if (tool !== 'measure') x.measure = null;
  cancelGestures(editor);
  editor.events.emit('tool');
}
