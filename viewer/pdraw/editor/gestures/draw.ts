// Drawing a line, an arrow, a box or an ellipse, by a drag or by two clicks; placing a text; adding a finished shape.
import type { Point } from '../../base/primitive.ts';
import { num } from '../../base/values.ts';
import { distance, ortho } from '../../moves/dimensions.ts';
import type { MovesDocument, Shape } from '../../moves/document.ts';
import { roundPoint } from '../../moves/shape-style.ts';
import { lineEnds } from '../../moves/shapes.ts';
import { edit } from '../editing.ts';
import { appendShapes, hasRoomForShapes } from '../new-shapes.ts';
import { DEFAULT_TEXT_SIZE } from '../preferences.ts';
import { select } from '../selection.ts';
import { makeShape, PREVIEW_ID, shStyle } from '../stage/drafts.ts';
import { type Modifiers, snapAt } from '../stage/snapping.ts';
import { type Editor, isAlive, type ShapeDraft, type ShapeTool } from '../state.ts';
import { dropDrafts, setTool } from '../tools.ts';
import { CLICK_SLOP, lengthText, sizeText, tip } from './drag.ts';

/** Millimetres. Anything shorter, narrower or lower was drawn by accident. */
export const SMALLEST_SHAPE = 0.5;

/** Adds a shape to the open view as one step, and selects it. False when the view is full. */
export function addShape(editor: Editor, shape: Shape, keepTool = false): boolean {
  const append = (moves: MovesDocument) => appendShapes(editor, moves, [shape]);
  if (!hasRoomForShapes(editor, 1) || !edit(editor, 'shape-add', append)) return false;
  select(editor, [shape.id]);
  if (!keepTool) setTool(editor, 'select');
  return true;
}

const isLine = (tool: ShapeTool) => tool === 'line' || tool === 'arrow';

function squared([x0, y0]: Point, [x, y]: Point): Point {
  const side = Math.max(Math.abs(x - x0), Math.abs(y - y0));
  return [x0 + (x < x0 ? -side : side), y0 + (y < y0 ? -side : side)];
}

/** Takes the second point. Shift locks a line to a multiple of 45°, and makes a box or an ellipse square. */
function draftPoint(editor: Editor, draft: ShapeDraft, keys: Modifiers, q: Point): void {
  const { p, mark } = snapAt(editor, keys, q);
  editor.x.mark = mark;
  draft.p1 = !keys.shiftKey ? p : isLine(draft.tool) ? ortho(draft.p0, p) : squared(draft.p0, p);
}

function extentOf(shape: ReturnType<typeof makeShape>): number {
  if (shape.t === 'rect') return Math.min(shape.w, shape.h);
  return shape.t === 'ellipse' ? 2 * Math.min(shape.rx, shape.ry) : distance(...lineEnds(shape));
}

function commitDraft(editor: Editor, draft: ShapeDraft, keys: Modifiers, q: Point): void {
  draftPoint(editor, draft, keys, q);
  const shape = makeShape(editor, draft);
  dropDrafts(editor);
  if (extentOf(shape) >= SMALLEST_SHAPE) addShape(editor, shape);
}

export function createDown(editor: Editor, tool: ShapeTool, keys: Modifiers, q: Point): void {
  const { x } = editor;
  if (x.draft?.click) commitDraft(editor, x.draft, keys, q);
  else {
    const { p, mark } = snapAt(editor, keys, q);
    x.draft = { tool, p0: p, p1: p, q0: q, click: false };
    x.mark = mark;
  }
}

export function draftMove(editor: Editor, draft: ShapeDraft, keys: Modifiers, q: Point): void {
  draftPoint(editor, draft, keys, q);
  const { p0, p1 } = draft;
  if (isLine(draft.tool)) tip(editor, q, `${lengthText(editor, distance(p0, p1))} mm`);
  else tip(editor, q, sizeText(Math.abs(p1[0] - p0[0]), Math.abs(p1[1] - p0[1])));
}

/** A drag ends the shape. After a mere click it waits for a second one. */
export function draftUp(editor: Editor, draft: ShapeDraft, keys: Modifiers, q: Point): void {
  if (distance(q, draft.q0) < CLICK_SLOP) draft.click = true;
  else commitDraft(editor, draft, keys, q);
}

export function createText(editor: Editor, keys: Modifiers, q: Point): void {
  const [x, y] = roundPoint(snapAt(editor, keys, q).p);
  const { c, lw } = shStyle(editor);
  const ts = num(editor.x.style.ts, DEFAULT_TEXT_SIZE);
  const look = { ts, b: 0, anchor: 'start', bg: 0, rot: 0, st: { c, lw }, layer: 'user' } as const;
  if (!addShape(editor, { id: PREVIEW_ID, t: 'text', x, y, text: editor.T('Text'), ...look })) return;
  // Later than the press itself, which gives the focus to the stage.
  setTimeout(() => isAlive(editor) && editor.events.emit('editText'));
}
