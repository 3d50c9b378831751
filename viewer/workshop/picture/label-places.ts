// Keeps the labels of boxes in the pane, and from covering those boxes and each other. In screen px; pure.
import type { Box, Point } from '../../kit/geometry.ts';

export interface LabelToPlace {
  /** Where its top-left corner stands when nothing is in the way. */
  wanted: Point;
  width: number;
  height: number;
  /** What it names. */
  of: Box;
}

const GAP = 6;

const shared = (a: Box, b: Box) =>
  Math.max(0, Math.min(a[2], b[2]) - Math.max(a[0], b[0])) *
  Math.max(0, Math.min(a[3], b[3]) - Math.max(a[1], b[1]));

/** The wanted place, then beside, under and over the box. */
function placesOf({ wanted, width, height, of: [left, top, right, bottom] }: LabelToPlace): Point[] {
  const middle = (top + bottom - height) / 2;
  const beside = [right + GAP, left - GAP - width].map((x) => ({ x, y: middle }));
  const rows = [bottom + GAP, top - GAP - height].flatMap((y) =>
    [left, right - width].map((x) => ({ x, y })),
  );
  return [wanted, ...beside, ...rows];
}

/** Each label's top-left corner: the first place that covers nothing and is not cut off, else the least bad one. */
export function placeLabels(labels: readonly LabelToPlace[], boxes: readonly Box[], pane: Box): Point[] {
  const taken = [...boxes];
  return labels.map((label) => {
    const [best] = placesOf(label)
      .map(({ x, y }) => {
        const box: Box = [x, y, x + label.width, y + label.height];
        // The label of a box that is out of sight need not be seen.
        const cutOff = shared(label.of, pane) > 0 ? shared(box, box) - shared(box, pane) : 0;
        return { box, covered: Math.round(taken.reduce((sum, other) => sum + shared(box, other), cutOff)) };
      })
      .sort((a, b) => a.covered - b.covered);
    taken.push(best.box);
    return { x: best.box[0], y: best.box[1] };
  });
}
