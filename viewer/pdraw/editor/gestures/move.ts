// Moving the selection.
import { centreOf, cornersOf } from '../../base/frames.ts';
import type { Point } from '../../base/primitive.ts';
import { distance } from '../../moves/dimensions.ts';
import { roundPoint } from '../../moves/shape-style.ts';
import { canMove, elBounds, lockedSel, moveOne } from '../selection.ts';
import type { SnapTarget } from '../stage/snap-targets.ts';
import { gridNear, type Modifiers, objectNear } from '../stage/snapping.ts';
import { pixelsToMm, s2m } from '../stage/viewport.ts';
import type { Editor, MoveDrag } from '../state.ts';
import { dragStart, dragUpdate, type Pointer, tip } from './drag.ts';

/** `id` is the element that was pressed. */
export function startMove(editor: Editor, pointer: Pointer, q: Point, id: string): void {
  const ids = editor.S.sel.filter((each) => canMove(editor, each));
  editor.x.drag = {
    kind: 'move',
    ...dragStart(editor, pointer, q, ids),
    p0: s2m(editor, q),
    ids,
    ref: elBounds(editor, id)!,
    dx: 0,
    dy: 0,
    nl: lockedSel(editor),
  };
}

interface SnappedOffset {
  offset: Point;
  target?: SnapTarget;
}

/** The offset that lands a corner or the centre of the pressed element on an object, else its top-left on the grid. */
function snapOffset(editor: Editor, { ref, excl }: MoveDrag, [dx, dy]: Point): SnappedOffset {
  const box = { x: ref.x0 + dx, y: ref.y0 + dy, w: ref.x1 - ref.x0, h: ref.y1 - ref.y0 };
  const landing = (from: Point, to: Point): Point => [dx + to[0] - from[0], dy + to[1] - from[1]];
  let best: SnappedOffset | undefined;
  let least = Infinity;
  for (const point of [...cornersOf(box), centreOf(box)]) {
    const target = objectNear(editor, point, excl);
    if (!target || distance(point, target.p) >= least) continue;
    least = distance(point, target.p);
    best = { offset: landing(point, target.p), target };
  }
  const corner: Point = [box.x, box.y];
  return best ?? { offset: landing(corner, gridNear(editor, corner) ?? corner) };
}

/** Shift keeps to the dominant axis, Alt snaps to nothing. */
function offsetAt(editor: Editor, drag: MoveDrag, keys: Modifiers, p: Point): SnappedOffset {
  // Back at the press nothing snaps, or a part that stands off the grid could not be put back.
  if (distance(p, drag.p0) < pixelsToMm(editor, 1)) return { offset: [0, 0] };
  const free: Point = [p[0] - drag.p0[0], p[1] - drag.p0[1]];
  const isAcross = Math.abs(free[0]) >= Math.abs(free[1]);
  const locked = ([dx, dy]: Point): Point => (!keys.shiftKey ? [dx, dy] : isAcross ? [dx, 0] : [0, dy]);
  const snapped = keys.altKey ? { offset: free } : snapOffset(editor, drag, locked(free));
  return { ...snapped, offset: roundPoint(locked(snapped.offset)) };
}

export function moveDrag(editor: Editor, drag: MoveDrag, keys: Modifiers, q: Point): void {
  const { offset, target } = offsetAt(editor, drag, keys, s2m(editor, q));
  const [dx, dy] = offset;
  editor.x.mark = target ?? null;
  tip(editor, q, `Δx ${dx} · Δy ${0 - dy} mm`);
  if (dx === drag.dx && dy === drag.dy) return;
  Object.assign(drag, { dx, dy });
  dragUpdate(editor, drag, (moves) => {
    if (dx || dy) for (const id of drag.ids) moveOne(editor, moves, id, offset);
  });
}
