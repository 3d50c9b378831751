// The active tool, and dropping what a tool has begun.
import { dragCancel } from './editing.ts';
import { editable } from './selection.ts';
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

const DRAG_HINT = 'Drag to draw (Shift: straight / square) · Esc: cancel';

const HINTS: Record<Exclude<Tool, 'dim'>, string> = {
  select:
    'Click to select · drag on empty space: select an area (Shift / Ctrl: add) · middle button or Space + drag: pan · wheel: zoom',
  line: DRAG_HINT,
  arrow: DRAG_HINT,
  rect: DRAG_HINT,
  ellipse: DRAG_HINT,
  text: 'Click to place the text',
  measure: 'Click two points to measure · Esc clears',
};

/** By the number of points that are set. */
const DIMENSION_HINTS = [
  'Click the first point',
  'Click the second point',
  'Move to place the dimension line and click · Tab: horizontal / vertical / aligned · Shift: keep the type',
];

/** What the user can do next. */
export function hintText(editor: Editor): string {
  const { T, x, phone } = editor;
  if (!editable(editor)) return T(phone ? 'Phone: view only — pinch to zoom, drag to pan.' : 'View only');
  return T(x.tool === 'dim' ? DIMENSION_HINTS[x.dim?.st ?? 0] : HINTS[x.tool]);
}
