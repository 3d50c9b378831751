// Turning a part, a box, an ellipse or a text by its rotation handle.
import { normDeg, setRot, signedDeg } from '../../base/frames.ts';
import type { Point } from '../../base/primitive.ts';
import { r2 } from '../../base/values.ts';
import { rotateShape, setItemGeom } from '../../moves/operations.ts';
import { itemById, shapeIn, shapeRes } from '../selection.ts';
import { frameOf } from '../stage/handles.ts';
import type { Modifiers } from '../stage/snapping.ts';
import { s2m } from '../stage/viewport.ts';
import type { Editor, HandleDragBase, RotateDrag } from '../state.ts';
import { dragUpdate, tip } from './drag.ts';

const angleAbout = ([cx, cy]: Point, [x, y]: Point) => (Math.atan2(y - cy, x - cx) * 180) / Math.PI;

export function startRotate(editor: Editor, base: HandleDragBase): RotateDrag {
  const { cx, cy } = frameOf(editor, base.id)!;
  const c: Point = [cx, cy];
  const it0 = itemById(editor, base.id);
  const rot0 = normDeg((it0 ?? shapeRes(editor, base.id))?.rot);
  return { kind: 'rotate', ...base, c, a0: angleAbout(c, s2m(editor, base.q0)), rot0, it0 };
}

/** To multiples of 15°; with Shift to whole degrees, with Alt freely. */
export function rotateDrag(editor: Editor, drag: RotateDrag, keys: Modifiers, q: Point): void {
  const { S, x } = editor;
  const step = keys.altKey ? 0.01 : keys.shiftKey ? 1 : 15;
  const total = r2(Math.round((drag.rot0 + angleAbout(drag.c, s2m(editor, q)) - drag.a0) / step) * step);
  tip(editor, q, `${signedDeg(total)}°`);
  dragUpdate(editor, drag, (moves) => {
    if (normDeg(total) === drag.rot0) return;
    const shape = shapeIn(editor, moves, drag.id);
    if (drag.it0) setItemGeom(moves, x.idx, S.tab, drag.it0, setRot(drag.it0, total));
    else if (shape) rotateShape(shape, total - drag.rot0, drag.c);
  });
}
