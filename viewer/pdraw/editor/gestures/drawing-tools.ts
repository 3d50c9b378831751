// Feeds the pointer to the tool that draws or measures. A finger may be the first of a pinch or a long press, so what it
// begins can be taken back, and it adds a shape only when it lifts.
import type { Point } from '../../base/primitive.ts';
import { clone } from '../../base/values.ts';
import { distance } from '../../moves/dimensions.ts';
import { snapAt } from '../stage/snapping.ts';
import type { Editor } from '../state.ts';
import { dimClick, dimMove } from './dimension.ts';
import { CLICK_SLOP, type Pointer } from './drag.ts';
import { createDown, createText, draftMove, draftUp } from './draw.ts';
import { measureClick, measureMove } from './measure.ts';

function click(editor: Editor, pointer: Pointer, q: Point): void {
  const { tool } = editor.x;
  if (tool === 'measure') measureClick(editor, pointer, q);
  else if (tool === 'dim') dimClick(editor, pointer, q);
  else if (tool === 'text') createText(editor, pointer, q);
  else if (tool !== 'select') createDown(editor, tool, pointer, q);
}

export function toolDown(editor: Editor, pointer: Pointer, q: Point): void {
  const { x } = editor;
  const { tool, draft, dim, measure } = x;
  const addsShape = tool === 'text' || dim?.st === 2 || !!draft?.click;
  const deferred = addsShape && pointer.pointerType === 'touch';
  x.press = { pointerId: pointer.pointerId, q0: q, was: clone({ draft, dim, measure }), deferred };
  if (!deferred) click(editor, pointer, q);
}

export function toolMove(editor: Editor, pointer: Pointer, q: Point): void {
  const { x } = editor;
  const { press, draft, dim, measure } = x;
  const isFinger = pointer.pointerType === 'touch';
  if (isFinger && (press?.pointerId !== pointer.pointerId || distance(q, press.q0) < CLICK_SLOP)) return;
  if (draft) draftMove(editor, draft, pointer, q);
  else if (dim) dimMove(editor, dim, pointer, q);
  else if (measure && !measure.done) measureMove(editor, measure, pointer, q);
  else x.mark = snapAt(editor, pointer, q).mark;
}

export function toolUp(editor: Editor, pointer: Pointer, q: Point): void {
  const { x } = editor;
  const { press, draft } = x;
  if (press?.pointerId !== pointer.pointerId) return;
  x.press = null;
  if (press.deferred) click(editor, pointer, q);
  else if (draft && !draft.click) draftUp(editor, draft, pointer, q);
}

/** Takes back what the pointer that is down has begun. */
export function toolCancel({ x }: Editor): void {
  if (x.press) Object.assign(x, x.press.was, { press: null, mark: null, tipTxt: '' });
}
