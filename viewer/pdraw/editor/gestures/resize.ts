// Resizing a part, a box or an ellipse by one of its eight handles.
import { resizeFrame } from '../../base/frames.ts';
import type { Point } from '../../base/primitive.ts';
import { r2 } from '../../base/values.ts';
import { setItemGeom } from '../../moves/operations.ts';
import { itemById, shapeIn } from '../selection.ts';
import { frameOf } from '../stage/handles.ts';
import { type Modifiers, snapAt } from '../stage/snapping.ts';
import type { Editor, HandleDragBase, ResizeDrag } from '../state.ts';
import { dragUpdate, handlePoint, sizeText, tip } from './drag.ts';

export function startResize(editor: Editor, base: HandleDragBase): ResizeDrag {
  return { kind: 'resize', ...base, fr0: frameOf(editor, base.id)!, it0: itemById(editor, base.id) };
}

/** Shift keeps the proportions; Alt resizes about the centre, and snaps to nothing. */
export function resizeDrag(editor: Editor, drag: ResizeDrag, keys: Modifiers, q: Point): void {
  const { S, x } = editor;
  const { p, mark } = snapAt(editor, keys, handlePoint(drag, q), drag.excl);
  const { cx, cy, w, h } = resizeFrame(drag.fr0, drag.h, p, { ratio: keys.shiftKey, centre: keys.altKey });
  const box = { x: r2(cx - w / 2), y: r2(cy - h / 2), w, h };
  x.mark = mark;
  tip(editor, q, sizeText(w, h));
  dragUpdate(editor, drag, (moves) => {
    const shape = shapeIn(editor, moves, drag.id);
    if (drag.it0) setItemGeom(moves, x.idx, S.tab, drag.it0, box);
    else if (shape?.t === 'rect') Object.assign(shape, box);
    else if (shape?.t === 'ellipse') Object.assign(shape, { cx, cy, rx: r2(w / 2), ry: r2(h / 2) });
  });
}
