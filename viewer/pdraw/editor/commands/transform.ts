// Turning, mirroring, nudging and swapping the selection, and putting a part back. Locked elements stay, with a note.
import { centreOf, normDeg, rotPt, setRot } from '../../base/frames.ts';
import type { Placement } from '../../base/layout.ts';
import type { Point, Size } from '../../base/primitive.ts';
import { r2, str } from '../../base/values.ts';
import type { Shape } from '../../moves/document.ts';
import { resetItem as dropMove, rotateShape } from '../../moves/operations.ts';
import { roundPoint } from '../../moves/shape-style.ts';
import { lineEnds } from '../../moves/shapes.ts';
import { itemById, lockedNote, lockedSel, moveOne, selectedItems, shapeIn } from '../selection.ts';
import { type Editor, toast } from '../state.ts';
import { boundsOfAll, editView, freeIds, middleOf, setGeometry } from './elements.ts';

/** The top-left corner of a box of this size with its centre on the point. */
export const cornerFor = ({ w, h }: Size, [cx, cy]: Point) => ({ x: r2(cx - w / 2), y: r2(cy - h / 2) });

/** One element turns by `degrees` about its centre; several turn a quarter about the centre of their bounds. */
export function rotateSel(editor: Editor, degrees: number): void {
  lockedNote(editor, lockedSel(editor));
  const ids = freeIds(editor);
  const bounds = boundsOfAll(editor, ids);
  if (!bounds) return;
  const pivot = middleOf(bounds);
  const quarter = degrees >= 0 ? 90 : -90;
  const step = ids.length > 1 ? quarter : degrees;
  editView(editor, 'rotate', (moves) => {
    for (const id of ids) {
      const [pl, shape] = [itemById(editor, id), shapeIn(editor, moves, id)];
      if (pl) {
        const turned = setRot(pl, normDeg(pl.rot) + step);
        if (ids.length > 1) Object.assign(turned, cornerFor(turned, rotPt(centreOf(pl), pivot, step)));
        setGeometry(editor, moves, pl, turned);
      } else if (shape) rotateShape(shape, step, pivot);
    }
  });
}

/** About its own centre. Texts and dimensions stay readable as they are. */
function mirrorShape(shape: Shape, axis: 'x' | 'y'): void {
  if (shape.t === 'line' || shape.t === 'arrow') {
    const [[x1, y1], [x2, y2]] = lineEnds(shape).map(roundPoint);
    Object.assign(shape, axis === 'x' ? { x1: x2, x2: x1 } : { y1: y2, y2: y1 });
  } else if ((shape.t === 'rect' || shape.t === 'ellipse') && normDeg(shape.rot))
    shape.rot = normDeg(-normDeg(shape.rot));
}

/** Each element flips where it stands. */
export function mirrorSel(editor: Editor, axis: 'x' | 'y'): void {
  lockedNote(editor, lockedSel(editor));
  const flag = axis === 'x' ? 'mx' : 'my';
  editView(editor, 'mirror', (moves) => {
    for (const id of freeIds(editor)) {
      const [pl, shape] = [itemById(editor, id), shapeIn(editor, moves, id)];
      if (pl) setGeometry(editor, moves, pl, { [flag]: pl[flag] ? 0 : 1 });
      else if (shape) mirrorShape(shape, axis);
    }
  });
}

/** Moves the selection by so many millimetres. */
export function nudge(editor: Editor, dx: number, dy: number): void {
  editView(editor, 'move', (moves) => {
    for (const id of freeIds(editor)) moveOne(editor, moves, id, [dx, dy]);
  });
  lockedNote(editor, lockedSel(editor));
}

/** True, with the note, when any of the parts is locked. */
function refusesLocked(editor: Editor, parts: Placement[]): boolean {
  const locked = parts.filter((pl) => pl.lock).length;
  lockedNote(editor, locked);
  return locked > 0;
}

/** The two selected parts exchange their centres. */
export function swap(editor: Editor): boolean {
  const parts = selectedItems(editor).filter((pl) => pl.movable !== false);
  if (editor.S.sel.length !== 2 || parts.length !== 2) {
    toast(editor, editor.T('Swap needs two parts of the drawing.'));
    return false;
  }
  if (refusesLocked(editor, parts)) return false;
  const [a, b] = parts;
  return editView(editor, 'swap', (moves) => {
    setGeometry(editor, moves, a, cornerFor(a, centreOf(b)));
    setGeometry(editor, moves, b, cornerFor(b, centreOf(a)));
  });
}

/** Gives the one selected generated part its automatic place, size, turn and mirrors. */
export function resetItem(editor: Editor): boolean {
  const [pl] = editor.S.sel.length === 1 ? selectedItems(editor) : [];
  if (!pl || pl.added || pl.movable === false || refusesLocked(editor, [pl])) return false;
  return editView(editor, 'reset-item', (moves) => dropMove(moves, str(pl.skey)));
}
