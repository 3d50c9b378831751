// Dragging one point of a shape: an end of a line, an end of a dimension, or its dimension line.
import type { Point } from '../../base/primitive.ts';
import { distance, ortho } from '../../moves/dimensions.ts';
import type { LineShape, ResolvedDimension } from '../../moves/document.ts';
import { roundPoint } from '../../moves/shape-style.ts';
import { lineEnds } from '../../moves/shapes.ts';
import { indexOf, shapeIn, shapeRes } from '../selection.ts';
import { offsetThrough } from '../stage/drafts.ts';
import { type Modifiers, snapAt } from '../stage/snapping.ts';
import { s2m } from '../stage/viewport.ts';
import type { Editor, HandleDragBase, PointDrag } from '../state.ts';
import { endOf } from './dimension.ts';
import { dragUpdate, handlePoint, lengthText, tip } from './drag.ts';

export function startPoint(editor: Editor, base: HandleDragBase): PointDrag {
  return { kind: 'pt', ...base, sh0: shapeRes(editor, base.id)! };
}

/** Shift locks the line to a multiple of 45°. */
function lineFields(editor: Editor, drag: PointDrag, line: LineShape, keys: Modifiers, q: Point) {
  const { p, mark } = snapAt(editor, keys, q, drag.excl);
  const otherEnd = lineEnds(line)[drag.h === 'p1' ? 1 : 0];
  const [x, y] = roundPoint(keys.shiftKey ? ortho(otherEnd, p) : p);
  editor.x.mark = mark;
  return drag.h === 'p1' ? { x1: x, y1: y } : { x2: x, y2: y };
}

function dimensionFields(
  editor: Editor,
  drag: PointDrag,
  { _g }: ResolvedDimension,
  keys: Modifiers,
  q: Point,
) {
  if (drag.h === 'o') return { off: offsetThrough(s2m(editor, q), _g.P1, _g.n) };
  const snap = snapAt(editor, keys, q, drag.excl);
  editor.x.mark = snap.mark;
  return { [drag.h]: endOf(snap) };
}

export function pointDrag(editor: Editor, drag: PointDrag, keys: Modifiers, q: Point): void {
  const { sh0, id } = drag;
  const at = handlePoint(drag, q);
  const fields =
    sh0.t === 'dim'
      ? dimensionFields(editor, drag, sh0, keys, at)
      : lineFields(editor, drag, sh0 as LineShape, keys, at);
  dragUpdate(editor, drag, (moves) => Object.assign(shapeIn(editor, moves, id) ?? {}, fields));
  const now = indexOf(drag.lift!.redrawn).shapes.get(id) ?? sh0;
  const length = now.t === 'dim' ? now._g.val : distance(...lineEnds(now as LineShape));
  tip(editor, q, `${lengthText(editor, length)} mm`);
}
