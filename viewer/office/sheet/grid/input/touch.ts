// A finger on the cells. The web view scrolls; a tap is its click, which never follows a scroll or stops a fling.
import { clientPoint, type Point, straight } from '../../../../kit/geometry.ts';
import { createPairs } from '../../../../kit/taps.ts';
import { holds } from '../../model/ranges.ts';
import { activeRange, type Grid } from '../state.ts';
import type { Hit } from '../view/hits.ts';
import { focusCells } from './actions.ts';
import { type Drag, filling, fitLines, movingHandle, sizing, withScrolling } from './drags.ts';
import { grippedLine } from './handles.ts';
import { isKeyboardUp, typeOver } from './keys.ts';
import { isOneCell } from './next-selection.ts';
import { askForMenu, isForOther, makeWay, selectionAt, setPointer, showLink } from './presses.ts';
import { choose } from './selection-moves.ts';
import { startTyping } from './typing.ts';

const SLOP_PX = 8;
const LONG_PRESS_MS = 500;

/** One finger, from its touch to its click. */
interface Touch {
  id: number;
  from: Point;
  hit: Hit | null;
  /** The handle or the grip that it came down on. */
  held: HTMLElement | null;
  drag: Drag | null;
  /** It was a drag, a long press or a part of a pinch: no tap. */
  spent: boolean;
  timer: ReturnType<typeof setTimeout>;
}

/** Headers' edges are for the mouse: a finger has the grip. */
function hitOf({ view }: Grid, at: Point): Hit | null {
  const hit = view.hitAt(at, 10);
  return hit?.kind === 'edge' ? view.hitAt(at, 0) : hit;
}

function dragOf(grid: Grid, { held, from }: Touch): Drag | null {
  const gripped = grippedLine(grid);
  if (!held) return null;
  if (!held.dataset.handle) return gripped && sizing(grid, gripped.d, gripped.line, from);
  const drag = grid.filling
    ? filling(grid, from)
    : movingHandle(grid, held.dataset.handle === 'start' ? 0 : 1, from);
  return withScrolling(grid, drag, from);
}

function selectByTap(grid: Grid, hit: Hit, keepsKeyboard: boolean): void {
  choose(grid, selectionAt(grid, hit));
  if (grid.typing) return;
  if (keepsKeyboard) typeOver(grid);
  else {
    focusCells(grid);
    if (hit.kind === 'cell') showLink(grid);
    grid.events.emit('picked');
  }
}

/** While the keyboard is up, the editor goes along to the tapped cell. */
function tap(grid: Grid, hit: Hit): void {
  const { typing, selection, book } = grid;
  const isOnSelected =
    hit.kind === 'cell' && isOneCell(book.active, selection) && holds(activeRange(grid), hit.r, hit.c);
  if (!makeWay(grid)) return;
  if (isOnSelected && grid.editable && !typing && !grid.filling) startTyping(grid);
  else if (hit.kind === 'filter' && !grid.typing) grid.events.emit('filterAsked', hit.r, hit.c);
  else selectByTap(grid, hit, !!typing && isKeyboardUp() && hit.kind === 'cell');
}

export function connectTouch(grid: Grid): void {
  const { element, events } = grid.view;
  const gripTaps = createPairs({ within: 400, near: 30 });
  let touch: Touch | null = null;

  function spend(done = false): void {
    if (!touch) return;
    const { drag } = touch;
    clearTimeout(touch.timer);
    Object.assign(touch, { spent: true, drag: null, held: null });
    drag?.end(done);
  }

  function longPress(): void {
    if (!touch?.hit || touch.spent || touch.held) return;
    const { from, hit } = touch;
    spend();
    askForMenu(grid, from, hit);
  }

  element.addEventListener('pointerdown', (event) => {
    spend();
    if (!event.isPrimary) return;
    touch = null;
    if (event.pointerType !== 'touch' || isForOther(grid, event)) return;
    setPointer(grid, 'finger');
    const from = clientPoint(event);
    const held = (event.target as Element).closest<HTMLElement>('[data-handle], .size-grip');
    const timer = setTimeout(longPress, LONG_PRESS_MS);
    touch = { id: event.pointerId, from, hit: hitOf(grid, from), held, drag: null, spent: false, timer };
  });
  element.addEventListener('pointermove', (event) => {
    if (touch?.id !== event.pointerId) return;
    if (!touch.spent && straight(touch.from, clientPoint(event)) > SLOP_PX) {
      clearTimeout(touch.timer);
      touch.drag = dragOf(grid, touch);
      touch.spent = !!touch.drag;
    }
    touch.drag?.move(clientPoint(event));
  });
  element.addEventListener('pointerup', (event) => {
    if (touch?.id !== event.pointerId) return;
    clearTimeout(touch.timer);
    if (touch.drag) spend(true);
  });
  element.addEventListener('pointercancel', () => spend());
  events.on('pinchStarted', spend);
  grid.life.signal.addEventListener('abort', () => spend());

  // Left to the web view, a quick drag ends in a fling that moves nothing but swallows the next tap.
  for (const handle of element.querySelectorAll('[data-handle], .size-grip'))
    handle.addEventListener('touchmove', (event) => touch?.drag && event.preventDefault(), {
      passive: false,
    });
  // No click follows a long press: it would press the menu that has opened under the finger.
  element.addEventListener('touchend', (event) => touch?.spent && event.cancelable && event.preventDefault());
  element.addEventListener('contextmenu', (event) => {
    if (!touch) return;
    event.preventDefault();
    longPress();
  });
  // The editor keeps the focus, and so the keyboard.
  element.addEventListener('mousedown', (event) => touch && event.preventDefault());
  element.addEventListener('click', ({ timeStamp: time }) => {
    if (!touch || touch.spent) return;
    const { hit, held, from } = touch;
    const gripped = held && !held.dataset.handle && grippedLine(grid);
    spend();
    if (!gripped) return void (hit && tap(grid, hit));
    if (gripTaps.second({ ...from, time })) fitLines(grid, gripped.d, gripped.line);
  });
}
