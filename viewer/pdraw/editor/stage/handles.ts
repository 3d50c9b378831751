// The handles of the one selected element: where they are on the stage, and which one a press means.
import { type Frame, framePoint, HANDLES, localPoint, plFrame, turnVector } from '../../base/frames.ts';
import type { Point } from '../../base/primitive.ts';
import { distance } from '../../moves/dimensions.ts';
import { along } from '../../moves/shape-style.ts';
import { lineEnds, shapeFrame } from '../../moves/shapes.ts';
import { canMove, editable, itemById, K, shapeRes } from '../selection.ts';
import type { Editor } from '../state.ts';
import type { Camera } from './camera.ts';
import { hitShape } from './hit-test.ts';
import { cam, m2s, pixelsToMm, s2m } from './viewport.ts';

export interface Handle {
  /** Its `data-h`. */
  name: string;
  /** Its centre in stage pixels. */
  q: Point;
  cls: string;
  /** The point of the frame that it holds, when it stands off that. */
  holds?: Point;
  /** Where the stem of the rotation handle begins. */
  stem?: Point;
}

/** In pixels: a square handle's side, the rotation handle's radius, and the length of its stem. */
export const HANDLE = { side: 9, radius: 5.5, stem: 24 };

/** In pixels. Handles would hide much of an element with a shorter side: they stand outside it. */
const ROOMY_SIDE = 32;

/** From the frame to the centre of a handle that stands outside, and the least distance between two of them. */
const STAND_OFF = 6;
const PITCH = 12;

/** The frame that the handles stand on at this zoom. */
function handleFrame(frame: Frame, k: number): Frame {
  if (Math.min(frame.w, frame.h) * k >= ROOMY_SIDE) return frame;
  const widened = (side: number) => Math.max(side + (2 * STAND_OFF) / k, (2 * PITCH) / k);
  return { ...frame, w: widened(frame.w), h: widened(frame.h) };
}

/** The frame of a placement, a box, an ellipse or a text. */
export function frameOf(editor: Editor, id: string): Frame | null {
  const [pl, shape] = [itemById(editor, id), shapeRes(editor, id)];
  return pl ? plFrame(pl) : shape ? shapeFrame(shape, K(editor)) : null;
}

/** Beyond the middle of the top edge, in the frame's own upward direction. */
function rotHandle(frame: Frame, onStage: (p: Point) => Point): Handle {
  const stem = onStage(framePoint(frame, 0.5, 0));
  return { name: 'rot', q: along(stem, turnVector([0, -1], frame.a), HANDLE.stem), cls: 'pde-hr', stem };
}

function frameHandles(frame: Frame, outer: Frame, onStage: (p: Point) => Point): Handle[] {
  const sides = Object.entries(HANDLES).map(([name, [sx, sy]]): Handle => {
    const [holds, q] = [frame, outer].map((each) => onStage(framePoint(each, (sx + 1) / 2, (sy + 1) / 2)));
    return { name, q, cls: `pde-h-${name}`, ...(distance(holds, q) > 1 && { holds }) };
  });
  return [...sides, rotHandle(outer, onStage)];
}

/** None unless exactly one element is selected, and it can move. */
export function handlesOf(editor: Editor, camera: Camera | null = cam(editor)): Handle[] {
  const [id, ...others] = editor.S.sel;
  if (id === undefined || others.length || !editable(editor) || !canMove(editor, id)) return [];
  const handle = (name: string, p: Point, cls: string): Handle => ({ name, q: m2s(editor, p, camera), cls });
  const shape = shapeRes(editor, id);
  if (shape?.t === 'line' || shape?.t === 'arrow')
    return lineEnds(shape).map((end, i) => handle(`p${i + 1}`, end, 'pde-hp'));
  if (shape?.t === 'dim')
    return [
      handle('a', shape._p1, 'pde-hp'),
      handle('b', shape._p2, 'pde-hp'),
      handle('o', shape._g.M, 'pde-ho'),
    ];

  const frame = frameOf(editor, id);
  if (!frame) return [];
  const onStage = (p: Point) => m2s(editor, p, camera);
  if (shape?.t === 'text') return [rotHandle(frame, onStage)];
  return frameHandles(frame, handleFrame(frame, camera?.k ?? 1), onStage);
}

/** On the handle as it is drawn, with its outline, rather than on the larger grip around it. */
export function isOnHandle({ q }: Handle, press: Point): boolean {
  return Math.max(Math.abs(press[0] - q[0]), Math.abs(press[1] - q[1])) <= HANDLE.side / 2 + 1;
}

/** Whether a press near this handle means the element itself. */
function meansElement(
  editor: Editor,
  handle: Handle,
  handles: Handle[],
  press: Point,
  byFinger: boolean,
): boolean {
  const [id] = editor.S.sel;
  const [frame, shape] = [frameOf(editor, id), shapeRes(editor, id)];
  if (frame) {
    const [x, y] = localPoint(frame, s2m(editor, press));
    const { w, h } = handleFrame(frame, cam(editor)?.k ?? 1);
    const isInside = Math.abs(x) <= w / 2 && Math.abs(y) <= h / 2;
    // A finger easily misses an element this small: it takes the handles from outside.
    const isTiny = Math.min(frame.w, frame.h) < pixelsToMm(editor, 2 * HANDLE.side);
    return isInside && ((byFinger && isTiny) || !isOnHandle(handle, press));
  }
  if (!shape || shape.t === 'dim' || isOnHandle(handle, press)) return false;
  // A short line is all grips: its middle moves it.
  const [start, end] = handles.map(({ q }) => q);
  const middle: Point = [(start[0] + end[0]) / 2, (start[1] + end[1]) / 2];
  const isOnLine = hitShape(shape, s2m(editor, press), pixelsToMm(editor, HANDLE.side), K(editor));
  return isOnLine && distance(press, middle) < distance(press, handle.q);
}

/**
 * What a press on a handle or a grip means. Grips are the size of a finger, and overlap each other and the element:
 * the nearest handle wins, but inside the frame the element does, and the answer is null.
 */
export function handleAt(editor: Editor, press: Point, byFinger: boolean): Handle | null {
  const handles = handlesOf(editor);
  const [nearest] = [...handles].sort((a, b) => distance(a.q, press) - distance(b.q, press));
  return nearest && !meansElement(editor, nearest, handles, press, byFinger) ? nearest : null;
}
