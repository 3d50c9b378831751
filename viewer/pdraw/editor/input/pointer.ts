// Mouse, pen and fingers on the stage. The handlers only choose a gesture and feed it.
import { preventFling } from '../../../kit/fling.ts';
import type { Point } from '../../base/primitive.ts';
import { dragCancel, isEditDrag } from '../editing.ts';
import { toolCancel, toolDown, toolMove, toolUp } from '../gestures/drawing-tools.ts';
import { pinchStep, startPan, startPinch, wheelStep } from '../gestures/navigation.ts';
import { dragStep, dragUp, selectDown } from '../gestures/select-tool.ts';
import { editable, select, selectedShapes } from '../selection.ts';
import { followStageSize, hasPage, local, settleCam } from '../stage/viewport.ts';
import type { Editor } from '../state.ts';

const PRIMARY = 0;
const MIDDLE = 1;

const usesDrawingTool = (editor: Editor) => editor.x.tool !== 'select' && editable(editor);

/** Notes a finger. True when it makes a pinch, which takes back what the first finger began. */
function touchDown(editor: Editor, event: PointerEvent, q: Point): boolean {
  const { x } = editor;
  // The first finger of a touch: no other is down, also if its end was never heard.
  if (event.isPrimary) Object.assign(x, { touches: new Map(), pinch: null, selBeforeTouch: editor.S.sel });
  x.touches.set(event.pointerId, q);
  if (x.touches.size < 2) return false;
  editor.events.emit('navigating');
  // Zooming in on a selected part must not select whatever the first finger happened to land on.
  const onlyLanded = !x.pinch && !(isEditDrag(x.drag) && x.drag.changed);
  dragCancel(editor);
  toolCancel(editor);
  if (onlyLanded && editor.S.sel !== x.selBeforeTouch) select(editor, x.selBeforeTouch);
  startPinch(editor);
  return true;
}

function touchUp(editor: Editor, { pointerId }: PointerEvent): void {
  const { x } = editor;
  if (!x.touches.delete(pointerId) || !x.pinch) return;
  if (x.touches.size >= 2) startPinch(editor);
  else {
    x.pinch = null;
    settleCam(editor);
  }
}

/** A palm beside the pen, or a finger beside the mouse. It starts nothing, and disturbs nothing. */
export function isIntruder({ x, els }: Editor, { pointerId }: PointerEvent): boolean {
  const owner = (x.drag ?? x.press)?.pointerId ?? pointerId;
  return owner !== pointerId && !x.touches.has(owner) && !!els?.stage.hasPointerCapture(owner);
}

/** The hand may come down before the pen that it holds: what it began is taken back. */
function forgetTouches(editor: Editor): void {
  toolCancel(editor);
  editor.x.touches.clear();
  editor.x.pinch = null;
}

function startGesture(editor: Editor, event: PointerEvent, q: Point): void {
  const { button, target } = event;
  dragCancel(editor);
  settleCam(editor);
  if (button === MIDDLE || editor.x.space || !editable(editor)) startPan(editor, event, q);
  else if (usesDrawingTool(editor)) toolDown(editor, event, q);
  else selectDown(editor, event, q, (target as Element).hasAttribute('data-h'));
}

function onDown(editor: Editor, event: PointerEvent, stage: HTMLElement): void {
  const { x } = editor;
  if (!hasPage(editor) || isIntruder(editor, event)) return;
  stage.focus({ preventScroll: true });
  const q = local(editor, event);
  const isPinch = event.pointerType === 'touch' && touchDown(editor, event, q);
  if (event.button !== PRIMARY && event.button !== MIDDLE) return;
  if (event.pointerType !== 'touch' && x.touches.size) forgetTouches(editor);

  // The mouse events that follow a press would scroll (middle button) or take the focus from a new text's field.
  if (event.button === MIDDLE || usesDrawingTool(editor)) event.preventDefault();
  // A handle leaves the page when its drag starts, and its touch events then reach nothing but itself.
  if (event.target !== stage) preventFling(event.target as Element);
  try {
    stage.setPointerCapture(event.pointerId);
  } catch {
    // Lifted meanwhile, or a test's.
  }
  if (!isPinch) startGesture(editor, event, q);
  editor.events.emit('overlay');
  editor.events.emit('status');
}

function onMove(editor: Editor, event: PointerEvent): void {
  const { x, events } = editor;
  if (!hasPage(editor)) return;
  const q = local(editor, event);
  if (x.touches.has(event.pointerId)) {
    x.touches.set(event.pointerId, q);
    if (x.pinch) return void pinchStep(editor);
  }
  if (x.drag && x.drag.pointerId !== event.pointerId) return;
  x.hover = q;
  if (x.drag) dragStep(editor, x.drag, event, q);
  else if (usesDrawingTool(editor)) {
    toolMove(editor, event, q);
    events.emit('overlay');
  }
  events.emit('status');
}

function onUp(editor: Editor, event: PointerEvent): void {
  const { x, events } = editor;
  touchUp(editor, event);
  if (x.drag?.pointerId === event.pointerId) dragUp(editor, x.drag);
  else if (x.press) {
    toolUp(editor, event, local(editor, event));
    events.emit('overlay');
    events.emit('status');
  }
  followStageSize(editor);
}

function onCancel(editor: Editor, event: PointerEvent): void {
  const { x } = editor;
  touchUp(editor, event);
  if (x.drag?.pointerId === event.pointerId) dragCancel(editor);
  if (x.press?.pointerId === event.pointerId) toolCancel(editor);
  editor.events.emit('overlay');
  followStageSize(editor);
}

function onLeave({ x, events }: Editor): void {
  x.hover = null;
  events.emit('status');
}

function onWheel(editor: Editor, event: WheelEvent): void {
  if (!hasPage(editor)) return;
  event.preventDefault();
  editor.events.emit('navigating');
  editor.x.hover = local(editor, event);
  wheelStep(editor, event, editor.x.hover);
}

function onDbl(editor: Editor): void {
  const isOneText = editor.S.sel.length === 1 && selectedShapes(editor)[0]?.t === 'text';
  if (isOneText && editable(editor) && editor.x.tool === 'select') editor.events.emit('editText');
}

export function connectPointer(editor: Editor): void {
  editor.events.on('attached', () => {
    const { stage } = editor.els!;
    const { signal } = editor.life;
    stage.addEventListener('pointerdown', (event) => onDown(editor, event, stage), { signal });
    stage.addEventListener('pointermove', (event) => onMove(editor, event), { signal });
    stage.addEventListener('pointerup', (event) => onUp(editor, event), { signal });
    stage.addEventListener('pointercancel', (event) => onCancel(editor, event), { signal });
    stage.addEventListener('pointerleave', () => onLeave(editor), { signal });
    stage.addEventListener('wheel', (event) => onWheel(editor, event), { signal, passive: false });
    stage.addEventListener('dblclick', () => onDbl(editor), { signal });
    preventFling(stage);
  });
}
