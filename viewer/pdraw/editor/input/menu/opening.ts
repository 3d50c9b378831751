// What opens the context menu (the right button, the menu key, a long press) and what closes it from outside.
import type { Point } from '../../../base/primitive.ts';
import { clamp, r2 } from '../../../base/values.ts';
import { boundsOfAll, middleOf } from '../../commands/elements.ts';
import type { PressPoint } from '../../contract.ts';
import { elementAt } from '../../gestures/select-tool.ts';
import type { LongPress } from '../../menu-rows.ts';
import { editable, itemById, select } from '../../selection.ts';
import { hasPage, local, m2s, s2m } from '../../stage/viewport.ts';
import type { Editor } from '../../state.ts';
import { cancelGestures } from '../../tools.ts';
import { isIntruder } from '../pointer.ts';
import { ctxClose, ctxOpen, ctxRefresh, currentMenu } from './menu.ts';
import { subjectIds } from './subject.ts';

const LONG_PRESS_MS = 550;

/** A finger that moves so far is dragging. */
const LONG_PRESS_PX = 8;

/** So long after a long press or the menu key the platform may still send its own context-menu event. */
const ECHO_MS = 1500;

/** So long after the finger of a long press lifts, the platform may still send a click for it. */
const GHOST_CLICK_MS = 1000;

function pressPoint(editor: Editor, q: Point): PressPoint | null {
  const [x, y] = s2m(editor, q).map(r2);
  return hasPage(editor) ? { x, y, view: editor.S.tab } : null;
}

/** Makes what lies under the press the menu's subject. A press on one of several selected things keeps them all. */
function selectByPress(editor: Editor, q: Point, keepOnMiss: boolean): void {
  const { S, x } = editor;
  const id = elementAt(editor, q);
  if (!editable(editor)) x.ctxId = id && itemById(editor, id) ? id : null;
  else if (id && !S.sel.includes(id)) select(editor, [id]);
  else if (!id && !keepOnMiss && S.sel.length) select(editor, []);
}

/** At the middle of the subject, or of the stage. */
export function openFromKeys(editor: Editor): void {
  const { els, x } = editor;
  if (!els || !hasPage(editor)) return;
  const bounds = boundsOfAll(editor, subjectIds(editor));
  const [qx, qy] = bounds ? m2s(editor, middleOf(bounds)) : [x.cw / 2, x.ch / 2];
  const q: Point = [clamp(qx, 0, x.cw), clamp(qy, 0, x.ch)];
  const { left, top } = els.stage.getBoundingClientRect();
  ctxOpen(editor, left + q[0], top + q[1], { at: pressPoint(editor, q), kbd: true });
}

function onContextMenu(editor: Editor, event: MouseEvent): void {
  event.preventDefault();
  const { drag, dim, draft, lp } = editor.x;
  const menu = currentMenu(editor);
  const isEcho = (menu?.kbd || menu?.touch) && Date.now() - menu.t < ECHO_MS;
  // Under a resting finger the platform's event may come before our own timer.
  if (drag || dim || draft || lp || isEcho || !hasPage(editor)) return;
  if (event.button !== 2 && !event.clientX && !event.clientY) return void openFromKeys(editor);
  const q = local(editor, event);
  selectByPress(editor, q, event.shiftKey || event.ctrlKey || event.metaKey);
  ctxOpen(editor, event.clientX, event.clientY, { at: pressPoint(editor, q) });
}

function cancelLongPress({ x }: Editor): void {
  clearTimeout(x.lp?.timer);
  x.lp = null;
}

/** A pen has no right button either. */
function startLongPress(
  editor: Editor,
  { pointerType, isPrimary, button, pointerId, clientX, clientY }: PointerEvent,
): void {
  if ((pointerType !== 'touch' && pointerType !== 'pen') || !isPrimary || button !== 0) return;
  const timer = window.setTimeout(() => fireLongPress(editor, press), LONG_PRESS_MS);
  const press = (editor.x.lp = { pointerId, clientX, clientY, timer, fired: false });
}

function fireLongPress(editor: Editor, press: LongPress): void {
  if (editor.x.pinch) return;
  const q = local(editor, press);
  press.fired = true;
  cancelGestures(editor);
  selectByPress(editor, q, false);
  editor.x.noClick = Date.now();
  ctxOpen(editor, press.clientX, press.clientY, { at: pressPoint(editor, q), kbd: true, touch: true });
}

function followLongPress(editor: Editor, event: PointerEvent): void {
  const { lp } = editor.x;
  if (lp?.pointerId !== event.pointerId) return;
  if (event.type !== 'pointermove') {
    if (lp.fired) editor.x.noClick = Date.now();
    cancelLongPress(editor);
  } else if (!lp.fired && Math.hypot(event.clientX - lp.clientX, event.clientY - lp.clientY) >= LONG_PRESS_PX)
    cancelLongPress(editor);
}

/** The mouse-down that comes with the click would move the focus. */
function swallowGhostClick({ x }: Editor, event: MouseEvent): void {
  if (!x.noClick || Date.now() - x.noClick > GHOST_CLICK_MS) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  if (event.type === 'click') x.noClick = 0;
}

/** A new press anywhere. Its click is the user's own, however soon it comes. */
function onPagePress(editor: Editor, { target, pointerType }: PointerEvent): void {
  cancelLongPress(editor);
  editor.x.noClick = 0;
  const menu = currentMenu(editor);
  if (!menu || [menu.el, menu.sub?.el].some((el) => el?.contains(target as Node))) return;
  ctxClose(editor);
  // On a phone little lies beside the menu but Save and Publish: the tap that closes it presses nothing.
  if (pointerType === 'touch') editor.x.noClick = Date.now();
}

export function connectMenu(editor: Editor): void {
  const { events, life, x } = editor;
  const first = { capture: true, signal: life.signal };
  document.addEventListener('pointerdown', (event) => onPagePress(editor, event), first);
  for (const type of ['pointermove', 'pointerup', 'pointercancel'] as const)
    document.addEventListener(type, (event) => followLongPress(editor, event), first);
  for (const type of ['mousedown', 'click'] as const)
    document.addEventListener(type, (event) => swallowGhostClick(editor, event), first);
  window.addEventListener('blur', () => ctxClose(editor), { signal: life.signal });
  window.addEventListener('resize', () => ctxRefresh(editor), { signal: life.signal });

  events.on('attached', () => {
    const { stage } = editor.els!;
    stage.addEventListener('contextmenu', (event) => onContextMenu(editor, event), first);
    stage.addEventListener(
      'pointerdown',
      (event) => isIntruder(editor, event) || startLongPress(editor, event),
      first,
    );
  });
  events.on('navigating', () => ctxClose(editor));
  for (const event of ['loaded', 'shown', 'destroyed'] as const)
    events.on(event, () => {
      ctxClose(editor);
      cancelLongPress(editor);
      x.ctxId = null;
    });
}
