// The keyboard and the mouse wheel.

import { ui } from '../base/elements.ts';
import { sheet } from '../base/sheet.ts';
import { openFind } from '../find/find.ts';
import { removeMark, undo } from '../marking/changes.ts';
import { rotateView, setZoom } from '../pages/navigation.ts';
import { S } from '../state.ts';
import { backStep } from './back.ts';

const typing = (target: EventTarget | null) =>
  target instanceof Element && target.matches('input, textarea, select');

/** The keyboard of a tablet or a desk. */
export function onKey(event: KeyboardEvent): void {
  const { key, shiftKey, altKey, target } = event;
  const command = event.ctrlKey || event.metaKey;
  if (command && key.toLowerCase() === 'f') {
    event.preventDefault();
    openFind();
    return;
  }
  if (key === 'Escape') {
    if (backStep()) event.preventDefault();
    return;
  }
  if (typing(target) || sheet.now) return;
  if (command && !shiftKey && key.toLowerCase() === 'z') {
    event.preventDefault();
    undo();
  }
  if ((key === 'Delete' || key === 'Backspace') && S.sel && S.markup && !S.busy) removeMark(S.sel);
  if (key.toLowerCase() === 'r' && !command && !altKey) rotateView(shiftKey ? -1 : 1);
}

/** With Ctrl held the wheel zooms the drawing about the pointer, not the page. */
export function onWheel(event: WheelEvent): void {
  if (!event.ctrlKey || !S.doc) return;
  event.preventDefault();
  const { left, top } = ui.viewer.getBoundingClientRect();
  setZoom(S.zoom * Math.exp(-0.002 * event.deltaY), event.clientX - left, event.clientY - top);
}
