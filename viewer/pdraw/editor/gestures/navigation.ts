// Moving the camera by hand: pan, pinch and wheel.
import type { Point } from '../../base/primitive.ts';
import { distance } from '../../moves/dimensions.ts';
import { isEditDrag } from '../editing.ts';
import { type Camera, wheelFactor, wheelPixels, zoomAt } from '../stage/camera.ts';
import { cam, settleCam, slideCam } from '../stage/viewport.ts';
import type { Editor, PanDrag } from '../state.ts';
import type { Pointer } from './drag.ts';

/** The camera under which the drawing has gone from one stage point to another. */
function panned({ x, y, k }: Camera, from: Point, to: Point): Camera {
  return { x: x - (to[0] - from[0]) / k, y: y - (to[1] - from[1]) / k, k };
}

export function startPan(editor: Editor, { pointerId }: Pointer, q: Point): void {
  editor.x.drag = { kind: 'pan', pointerId, q0: q, cam: { ...cam(editor)! } };
}

export function panDrag(editor: Editor, drag: PanDrag, q: Point): void {
  slideCam(editor, panned(drag.cam, drag.q0, q));
}

/** The distance and the midpoint of the two touches with the lowest ids. */
function span({ x }: Editor): { d: number; m: Point } {
  const [[, one], [, other]] = [...x.touches].sort(([a], [b]) => a - b);
  return { d: Math.max(1, distance(one, other)), m: [(one[0] + other[0]) / 2, (one[1] + other[1]) / 2] };
}

/** Also when a finger joins or leaves a pinch, which then goes on from where it is. */
export function startPinch(editor: Editor): void {
  const { d, m } = span(editor);
  editor.x.pinch = { d0: d, m0: m, cam0: { ...cam(editor)! } };
}

export function pinchStep(editor: Editor): void {
  const { d0, m0, cam0 } = editor.x.pinch!;
  const { d, m } = span(editor);
  slideCam(editor, panned(zoomAt(cam0, m0[0], m0[1], d / d0), m0, m));
}

type Wheel = Pick<WheelEvent, 'deltaX' | 'deltaY' | 'deltaMode' | 'shiftKey' | 'ctrlKey' | 'metaKey'>;

/** Zooms about the pointer; with Shift alone, pans sideways. */
export function wheelStep(editor: Editor, wheel: Wheel, q: Point): void {
  const camera = cam(editor)!;
  const sideways = wheel.shiftKey && !wheel.ctrlKey && !wheel.metaKey;
  const to = sideways
    ? panned(camera, [wheelPixels(wheel.deltaX || wheel.deltaY, wheel.deltaMode), 0], [0, 0])
    : zoomAt(camera, q[0], q[1], wheelFactor(wheel.deltaY, wheel.deltaMode));
  slideCam(editor, to);
  const { drag } = editor.x;
  if (drag?.kind === 'pan') Object.assign(drag, { q0: q, cam: to });
  // What a drag has lifted does not slide along.
  if (isEditDrag(drag)) settleCam(editor);
}
