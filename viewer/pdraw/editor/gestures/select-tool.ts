// The select tool: which gesture a press starts, and feeding the drag that runs.
import { isInMiddle, isWithin, plCorners } from '../../base/frames.ts';
import type { Point } from '../../base/primitive.ts';
import { distance } from '../../moves/dimensions.ts';
import { dragEnd, isEditDrag } from '../editing.ts';
import { canMove, curView, itemById, select, toggle } from '../selection.ts';
import { frameOf, type Handle, handleAt, handlesOf, isOnHandle } from '../stage/handles.ts';
import { hitTest } from '../stage/hit-test.ts';
import { pixelsToMm, s2m, settleCam } from '../stage/viewport.ts';
import type { Drag, Editor, HandleDragBase } from '../state.ts';
import { bandSelect, startBand } from './band.ts';
import { CLICK_SLOP, dragStart, type Pointer } from './drag.ts';
import { moveDrag, startMove } from './move.ts';
import { panDrag, startPan } from './navigation.ts';
import { pointDrag, startPoint } from './point.ts';
import { resizeDrag, startResize } from './resize.ts';
import { rotateDrag, startRotate } from './rotate.ts';

const HIT_PIXELS = 6;

const POINT_HANDLES = ['p1', 'p2', 'a', 'b', 'o'];

/** The pid or shape id under a stage point. */
export function elementAt(editor: Editor, q: Point): string | null {
  const view = curView(editor);
  const hit = view && hitTest(view, s2m(editor, q), pixelsToMm(editor, HIT_PIXELS));
  return hit && (hit.kind === 'shape' ? hit.id : hit.pid);
}

/**
 * Whether a press on a grip means a part, or a text or box of the user's, beside the selected part. Grips are the size of a finger, and on a board that is
 * seen whole they cover the neighbours.
 */
function isOnNeighbour(editor: Editor, q: Point): boolean {
  const selected = itemById(editor, editor.S.sel[0]);
  const other = elementAt(editor, q);
  if (!selected || other === null || other === selected.pid || !canMove(editor, other)) return false;
  const frame = frameOf(editor, other);
  if (!frame || plCorners(selected).every((corner) => isWithin(frame, corner))) return false;
  const isDrawnHere = handlesOf(editor).some((handle) => isOnHandle(handle, q));
  return (isDrawnHere ? isInMiddle : isWithin)(frame, s2m(editor, q));
}

function startHandle(editor: Editor, handle: Handle, pointer: Pointer, q: Point): void {
  const [id] = editor.S.sel;
  const held = handle.holds ?? (isOnHandle(handle, q) ? null : handle.q);
  const grab: Point | null = held && [held[0] - q[0], held[1] - q[1]];
  const base: HandleDragBase = { ...dragStart(editor, pointer, q, [id]), id, h: handle.name, grab };
  const start =
    handle.name === 'rot' ? startRotate : POINT_HANDLES.includes(handle.name) ? startPoint : startResize;
  editor.x.drag = start(editor, base);
}

/** `onGrip`: the press fell on an element of the overlay with a `data-h`. */
export function selectDown(editor: Editor, pointer: Pointer, q: Point, onGrip = false): void {
  const { sel } = editor.S;
  const adds = pointer.shiftKey || pointer.ctrlKey || pointer.metaKey;
  const nearHandles = onGrip && sel.length === 1 && !isOnNeighbour(editor, q);
  const handle = nearHandles && handleAt(editor, q, pointer.pointerType === 'touch');
  if (handle) return void startHandle(editor, handle, pointer, q);

  const id = nearHandles && !adds ? sel[0] : elementAt(editor, q);
  if (id === null) {
    if (!adds && sel.length) select(editor, []);
    (pointer.pointerType === 'touch' ? startPan : startBand)(editor, pointer, q);
  } else if (adds) toggle(editor, id);
  else {
    if (!sel.includes(id)) select(editor, [id]);
    if (canMove(editor, id)) startMove(editor, pointer, q, id);
  }
}

/** A finger or a pen never holds quite still, and a tap must not nudge a part onto the grid. */
const hasLeftPress = ({ q0 }: Drag, { pointerType }: Pointer, q: Point) =>
  distance(q, q0) >= (pointerType === 'touch' || pointerType === 'pen' ? CLICK_SLOP : 1);

export function dragStep(editor: Editor, drag: Drag, pointer: Pointer, q: Point): void {
  if (drag.kind === 'pan') return void panDrag(editor, drag, q);
  if (isEditDrag(drag) && !drag.changed && !hasLeftPress(drag, pointer, q)) return;
  if (drag.kind === 'band') drag.q1 = q;
  else if (drag.kind === 'move') moveDrag(editor, drag, pointer, q);
  else if (drag.kind === 'resize') resizeDrag(editor, drag, pointer, q);
  else if (drag.kind === 'rotate') rotateDrag(editor, drag, pointer, q);
  else pointDrag(editor, drag, pointer, q);
  editor.events.emit('dragged');
}

export function dragUp(editor: Editor, drag: Drag): void {
  if (drag.kind === 'band') return void bandSelect(editor, drag);
  dragEnd(editor);
  settleCam(editor);
  // A mere tap on a grip is meant for what shows there: the grips cover the neighbours of a small part.
  if ('grab' in drag && drag.grab && !drag.changed) {
    const id = elementAt(editor, drag.q0);
    select(editor, id === null ? [] : [id]);
  } else if (drag.kind === 'move' && !drag.changed) {
    // So is one between a small part and its handles.
    const id = elementAt(editor, drag.q0);
    if (id !== null && !editor.S.sel.includes(id)) select(editor, [id]);
  }
}
