// The mouse, a trackpad or a pen on the cells.
import { clientPoint, type Point, straight } from '../../../../kit/geometry.ts';
import { createPairs } from '../../../../kit/taps.ts';
import type { Spot } from '../../model/navigation.ts';
import type { Grid } from '../state.ts';
import type { Hit } from '../view/hits.ts';
import { focusCells } from './actions.ts';
import { type Drag, fillDown, filling, fitLines, selecting, sizing, withScrolling } from './drags.ts';
import { askForMenu, isForOther, makeWay, selectionAt, setPointer, showLink } from './presses.ts';
import { choose, chosen } from './selection-moves.ts';
import { changeTyping, finishTyping, startTyping } from './typing.ts';

const SLOP_PX = 3;
/** One notch of a wheel, 100 px, zooms by a fifth. */
const ZOOM_PER_PX = Math.log(1.2) / 100;

/**
 * What one held button is doing, from pointerdown until release() ends its drag.
 */
interface Press {
  id: number;
  from: Point;
  drag: Drag;
  moved: boolean;
  /** What it does when the button comes up in the same place: at the first click, and at the second. */
  click?(): void;
  doubleClick?(): void;
}

/** In View a header has no edge to size it by. */
function hitOf({ view, editable }: Grid, at: Point): Hit | null {
  // A second look with a reach of 0 finds the header itself where the edge would have been.
  const hit = view.hitAt(at);
  return hit?.kind === 'edge' && !editable ? view.hitAt(at, 0) : hit;
}

function startSelecting(grid: Grid, hit: Hit, event: PointerEvent): Drag {
  const d = 'd' in hit ? hit.d : null;
  const adds = (event.ctrlKey || event.metaKey) && !event.shiftKey;
  // With Ctrl, a reference that was just pointed at stays and the next goes after a comma:
  // '=SUM(A1' with the caret at 7 becomes '=SUM(A1,' with the caret at 8.
  if (adds && grid.typing?.pointed) {
    const { text, caret } = grid.typing;
    changeTyping(grid, {
      text: `${text.slice(0, caret[1])},${text.slice(caret[1])}`,
      caret: [caret[1] + 1, caret[1] + 1],
    });
  }
  // Shift goes on from the present selection and its active cell, Ctrl puts the new range after
  // the old ones, and a plain press replaces them.
  const fresh = selectionAt(grid, hit);
  const start = event.shiftKey
    ? chosen(grid)
    : { ...fresh, ranges: [...(adds ? grid.selection.ranges : []), ...fresh.ranges] };
  const drag = selecting(grid, start, start.active, d);
  // The corner has chosen everything already, so moving on must neither shrink the selection nor
  // scroll.
  if (hit.kind === 'corner') {
    choose(grid, fresh);
    return { ...drag, scrolls: [], move: () => {} };
  }
  // A press without any movement has to select too, and with Shift it stretches to the pressed
  // place at once.
  drag.move(clientPoint(event));
  return drag;
}

/**
 * Null means that the press starts nothing, as when the typed text cannot be finished. The fill
 * handle is tested first because it lies over the cells, where a hit test would find a cell.
 */
function pressOf(grid: Grid, event: PointerEvent): Pick<Press, 'drag' | 'click' | 'doubleClick'> | null {
  const from = clientPoint(event);
  if ((event.target as HTMLElement).dataset.handle === 'fill')
    return { drag: filling(grid, from), doubleClick: () => fillDown(grid) };
  const hit = hitOf(grid, from);
  if (hit?.kind === 'edge' && grid.editable) {
    const doubleClick = () => fitLines(grid, hit.d, hit.line);
    return finishTyping(grid) ? { drag: sizing(grid, hit.d, hit.line, from), doubleClick } : null;
  }
  if (!hit || !makeWay(grid)) return null;
  const drag = startSelecting(grid, hit, event);
  // While a formula is being typed, with a modifier key or on a header, a press only selects: it
  // opens no link, filter or editor.
  if (grid.typing || event.shiftKey || event.ctrlKey || event.metaKey || !('r' in hit)) return { drag };
  if (hit.kind === 'filter') return { drag, click: () => grid.events.emit('filterAsked', hit.r, hit.c) };
  return { drag, click: () => showLink(grid), doubleClick: () => startTyping(grid) };
}

function connectWheel({ view }: Grid): void {
  /** Not rounded: a trackpad's small steps add up. */
  let zoom = view.zoom;
  const onWheel = (event: WheelEvent) => {
    if (!event.ctrlKey && !event.metaKey) return;
    event.preventDefault();
    // When the zoom was changed elsewhere, or the view did not follow, the sum starts again from
    // what the view has.
    if (Math.abs(zoom - view.zoom) > 0.01) zoom = view.zoom;
    // A deltaY of -100 multiplies the zoom by 1.2 and one of 100 divides it by 1.2, so equal steps
    // back and forth cancel out.
    zoom *= Math.exp(-event.deltaY * ZOOM_PER_PX);
    view.setZoom(zoom, clientPoint(event));
    view.events.emit('pinched', view.zoom);
  };
  // A passive listener could not call preventDefault, and the browser would zoom the page as well.
  view.element.addEventListener('wheel', onWheel, { passive: false });
}

export function connectMouse(grid: Grid, showNote: (spot: Spot | null) => void): void {
  const { element } = grid.view;
  const clicks = createPairs({ within: 450, near: 8 });
  let press: Press | null = null;
  /** The last press was the mouse's or the pen's, on the cells themselves. */
  let isOwn = false;

  // The press is cleared before its drag ends, so a release that comes in meanwhile cannot end it
  // twice.
  function release(done: boolean): void {
    const ended = press;
    press = null;
    ended?.drag.end(done);
  }

  function hover(event: PointerEvent): void {
    if (isForOther(grid, event)) return;
    const hit = hitOf(grid, clientPoint(event));
    element.dataset.edge = hit?.kind === 'edge' && grid.editable ? hit.d : '';
    showNote(hit && 'r' in hit ? hit : null);
  }

  element.addEventListener('pointerdown', (event) => {
    // A press that never got its pointerup is dropped before a new one begins.
    release(false);
    isOwn = event.pointerType !== 'touch' && !isForOther(grid, event);
    if (!isOwn || event.button !== 0) return;
    const meaning = pressOf(grid, event);
    setPointer(grid, 'mouse');
    // Asked only after pressOf, which may have finished the typing; an editor that is still open
    // keeps the focus.
    if (!grid.typing) focusCells(grid);
    if (!meaning) return;
    const from = clientPoint(event);
    press = {
      ...meaning,
      id: event.pointerId,
      from,
      drag: withScrolling(grid, meaning.drag, from),
      moved: false,
    };
    // The moves and the release keep coming here even when the pointer leaves the cells.
    element.setPointerCapture(event.pointerId);
  });
  element.addEventListener('pointermove', (event) => {
    if (event.pointerType === 'touch') return;
    if (press?.id !== event.pointerId) return hover(event);
    // Once set it stays set, so a drag that returns to its start does not count as a click.
    press.moved ||= straight(press.from, clientPoint(event)) > SLOP_PX;
    if (press.moved) press.drag.move(clientPoint(event));
  });
  element.addEventListener('pointerup', (event) => {
    if (press?.id !== event.pointerId) return;
    const { moved, from, click, doubleClick } = press;
    // The drag ends before the click acts, and the fields are read first because this clears
    // `press`.
    release(true);
    // A drag between two clicks keeps them from counting as a double click.
    if (moved) clicks.forget();
    else (clicks.second({ ...from, time: event.timeStamp }) ? doubleClick : click)?.();
  });
  element.addEventListener('pointercancel', () => release(false));
  grid.life.signal.addEventListener('abort', () => release(false));
  // The editor keeps the focus; and a pen, which also sends touches, selects in place of scrolling.
  element.addEventListener('mousedown', (event) => isOwn && event.preventDefault());
  // Without a press, as with a finger, the touch is left alone and can scroll.
  element.addEventListener('touchstart', (event) => press && event.preventDefault(), { passive: false });
  element.addEventListener('contextmenu', (event) => {
    // After a press that closed a menu, the cells get only this event.
    if (!isOwn && (event.button !== 2 || isForOther(grid, event))) return;
    event.preventDefault();
    // The menu may swallow the pointerup, so the drag is ended here.
    release(false);
    const hit = grid.view.hitAt(clientPoint(event), 0);
    if (hit) askForMenu(grid, clientPoint(event), hit);
  });
  connectWheel(grid);
}
