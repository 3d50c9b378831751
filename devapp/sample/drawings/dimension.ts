/*
 * Draws dimension lines with arrows, extension lines and a text, either across or upright. Both
 * expect the smaller coordinate first, because the difference decides whether text and arrows fit
 * between the ends.
 */
import { LINE, type Pen, widthOf, type XY } from './pen.ts';

const SIZE = 2.8;
const ARROW = 1.8;

/** A dimension line between two points of one height, `below` them (negative: above). */
export function across(pen: Pen, x1: number, x2: number, y: number, below: number, text: string): void {
  const at = y + below;
  const side = Math.sign(below);
  // The sign puts a gap of 1 before each extension line and lets it run 1 past the dimension line,
  // on either side.
  for (const x of [x1, x2]) hair(pen, [x, y + side], [x, at + side]);
  const fits = x2 - x1 > widthOf(text, SIZE) + 2 * ARROW;
  // Directions lead from the tip to the tail; when space is short, the arrows move outside and
  // point inwards.
  for (const [x, way] of [
    [x1, 1],
    [x2, -1],
  ] as const)
    arrow(pen, [x, at], [fits ? way : -way, 0]);
  hair(pen, [fits ? x1 : x1 - 4, at], [fits ? x2 : x2 + 4, at]);
  pen.text((x1 + x2) / 2, at - 0.8, text, { size: SIZE, align: 'middle' });
}

/** A dimension line between two heights, `right` of them (negative: left). The text reads upwards. */
export function upright(pen: Pen, y1: number, y2: number, x: number, right: number, text: string): void {
  const at = x + right;
  const side = Math.sign(right);
  for (const y of [y1, y2]) hair(pen, [x + side, y], [at + side, y]);
  const fits = y2 - y1 > widthOf(text, SIZE) + 2 * ARROW;
  for (const [y, way] of [
    [y1, 1],
    [y2, -1],
  ] as const)
    arrow(pen, [at, y], [0, fits ? way : -way]);
  hair(pen, [at, fits ? y1 : y1 - 4], [at, fits ? y2 : y2 + 4]);
  if (fits) pen.text(at - 0.8, (y1 + y2) / 2, text, { size: SIZE, turn: 90, align: 'middle' });
  else pen.text(at + 1, (y1 + y2) / 2 + 1, text, { size: SIZE });
}

const hair = (pen: Pen, a: XY, b: XY) => pen.line([a, b], { width: LINE.hair });

/**
 * The tip is at the point given, and the base lies 0.35 to either side.
 */
function arrow(pen: Pen, [x, y]: XY, [dx, dy]: XY): void {
  pen.shape(
    [
      [x, y],
      [x + dx * ARROW + dy * 0.35, y + dy * ARROW + dx * 0.35],
      [x + dx * ARROW - dy * 0.35, y + dy * ARROW - dx * 0.35],
    ],
    { width: 0, fill: '#000' },
  );
}
