// Mouse, pen and fingers on the canvas. The picture takes every touch for itself, so scrolling is done here too: by
// two fingers, or by one that neither draws nor holds anything.
import { createPairs } from '../../kit/taps.ts';
import type { Point } from '../base/primitive.ts';
import { clone, r2 } from '../base/values.ts';
import { dropDraft, finishDraft, finishPoly, placePoint, select } from './edits.ts';
import { type Hit, hitTest } from './hit-test.ts';
import { elementOf, paintCanvas, paintFields, showChange } from './painting.ts';
import type { EditedSymbol } from './records.ts';
import { type DraggedKind, newPrim, primMove } from './shapes.ts';
import type { BlockEditor, Drag } from './state.ts';

/** Pixels: how far from a line a press still hits it, and how far it may stray before it is a drag. */
const FINGER = { reach: 14, slop: 8 };
const MOUSE = { reach: 4, slop: 0 };

const isMouse = (event: PointerEvent) => event.pointerType === 'mouse';
const precisionOf = (event: PointerEvent) => (isMouse(event) ? MOUSE : FINGER);

type Gesture = Omit<Drag, 'pointerId'>;

/** A press on the picture. */
interface Press {
  editor: BlockEditor;
  symbol: EditedSymbol;
  event: PointerEvent;
  picture: SVGSVGElement;
}

function symbolPoint({ picture }: Press, { clientX, clientY }: PointerEvent): Point {
  const { x, y } = new DOMPoint(clientX, clientY).matrixTransform(picture.getScreenCTM()?.inverse());
  return [x, y];
}

function snapped(press: Press, event = press.event): Point {
  const { snap } = press.editor.state;
  return symbolPoint(press, event).map((value) => r2(Math.round(value / snap) * snap)) as Point;
}

/** Answers a test of whether the pointer has by now left the place of its press. */
function strayWatch({ event: first }: Press): (event: PointerEvent) => boolean {
  let strayed = false;
  return ({ clientX, clientY }) =>
    (strayed ||= Math.hypot(clientX - first.clientX, clientY - first.clientY) > precisionOf(first).slop);
}

function drawing(press: Press, kind: DraggedKind): Gesture {
  const { editor } = press;
  const from = snapped(press);
  const strayed = strayWatch(press);
  editor.state.draft = newPrim(kind, from, from);
  return {
    move(event) {
      if (!strayed(event)) return;
      editor.state.draft = newPrim(kind, from, snapped(press, event));
      paintCanvas(editor);
    },
    end: () => finishDraft(editor),
    takeBack: () => dropDraft(editor),
  };
}

function moving(press: Press, { list, index }: Hit): Gesture {
  const { editor, symbol } = press;
  const thing = symbol.geom[list][index];
  const before = clone(thing);
  const strayed = strayWatch(press);
  let last = snapped(press);
  let moved = false;
  return {
    move(event) {
      const [x, y] = snapped(press, event);
      if (!strayed(event) || (x === last[0] && y === last[1])) return;
      primMove(thing, x - last[0], y - last[1]);
      [last, moved] = [[x, y], true];
      paintCanvas(editor);
    },
    end() {
      if (!moved) return;
      showChange(editor);
      paintFields(editor);
    },
    takeBack() {
      Object.assign(thing, before);
      paintCanvas(editor);
    },
  };
}

/** Scrolls the zoomed canvas, and with what it cannot take the column that it stands in on a phone. */
function scrolling(press: Press, onTap?: (event: PointerEvent) => void): Gesture {
  const { editor } = press;
  const strayed = strayWatch(press);
  let last = press.event;
  return {
    move(event) {
      const pane = elementOf(editor, '.pdb-canvas');
      if (!pane || !strayed(event)) return;
      const down = last.clientY - event.clientY;
      const room = down < 0 ? pane.scrollTop : pane.scrollHeight - pane.clientHeight - pane.scrollTop;
      pane.scrollBy(last.clientX - event.clientX, down);
      if (room < 1) elementOf(editor, '.pdb-root')?.scrollBy(0, down);
      last = event;
    },
    end(event) {
      if (event.type === 'pointerup' && !strayed(event)) onTap?.(event);
    },
    takeBack() {},
  };
}

function selecting(press: Press): Gesture {
  const { editor, symbol, event, picture } = press;
  const reach = precisionOf(event).reach / (picture.getScreenCTM()?.a ?? 1);
  const hit = hitTest(symbol, symbolPoint(press, event), reach);
  const holds = hit && editor.state.canEdit;
  if (hit?.list === 'prims') select(editor, hit.index);
  // A finger may only be on its way to the selected shape's fields.
  else if (!holds && !isMouse(event)) return scrolling(press, () => select(editor, -1));
  else if (!holds) select(editor, -1);
  return holds ? moving(press, hit) : scrolling(press);
}

export function listenToPointer(editor: BlockEditor): void {
  const { state, win } = editor;
  const taps = createPairs({ within: 350, near: 24 });
  /** The web view takes quick taps far apart for a double click. */
  let tapped = false;

  /** A mouse places its point at once. A finger does when it lifts, as it may yet scroll. */
  function placing(press: Press): Gesture | null {
    const at = snapped(press);
    if (isMouse(press.event)) {
      placePoint(editor, at);
      return null;
    }
    return scrolling(press, ({ clientX: x, clientY: y, timeStamp: time }) => {
      if (taps.second({ x, y, time }) && state.draft) finishPoly(editor);
      else placePoint(editor, at);
    });
  }

  function gestureOf(press: Press): Gesture | null {
    const { tool, canEdit } = state;
    if (!press.event.isPrimary) return scrolling(press);
    if (tool === 'select' || !canEdit) return selecting(press);
    return tool === 'line' || tool === 'rect' || tool === 'circle' || tool === 'arc'
      ? drawing(press, tool)
      : placing(press);
  }

  win.body.addEventListener('pointerdown', (event) => {
    const picture = (event.target as Element).closest<SVGSVGElement>('.pdb-canvas > svg');
    tapped = picture !== null && !isMouse(event);
    if (!picture || !state.cur || event.button !== 0) return;
    // Keys now belong to the canvas, not to the field or the button used last.
    picture.parentElement?.focus({ preventScroll: true });
    picture.setPointerCapture(event.pointerId);
    editor.drag?.takeBack();
    const gesture = gestureOf({ editor, symbol: state.cur, event, picture });
    editor.drag = gesture && { ...gesture, pointerId: event.pointerId };
  });
  win.body.addEventListener('pointermove', (event) => {
    if (editor.drag?.pointerId === event.pointerId) editor.drag.move(event);
  });
  // Left alone, a quick stroke starts an unseen fling, and the next tap only stops that.
  win.body.addEventListener(
    'touchmove',
    (event) => editor.drag && event.cancelable && event.preventDefault(),
    { passive: false },
  );
  for (const name of ['pointerup', 'pointercancel'] as const)
    win.body.addEventListener(name, (event) => {
      const { drag } = editor;
      if (drag?.pointerId !== event.pointerId) return;
      editor.drag = null;
      drag.end(event);
    });
  win.body.addEventListener('dblclick', ({ target }) => {
    if (tapped || state.draft?.t !== 'poly') return;
    // Each of its two presses has placed the point.
    if ((target as Element).closest('.pdb-canvas > svg')) state.draft.pts.pop();
    finishPoly(editor);
  });
}
