// The marks over a page of the submittal as a finger meets them: the shapes that `svg.ts` draws, and the room around
// them for a finger that misses. In page units.
import type { Box, Point } from '../kit/geometry.ts';
import { markUnit, type PageView, rectToVp } from './geometry.ts';
import { disc, filledBox, type HitArea, outlineOf, type Shape } from './hit-test.ts';
import type { TeamMark } from './record.ts';
import { rnLabelBox } from './renumber-svg.ts';
import { TEXT_SIZE } from './text.ts';

/** Half the least size of what a finger has to hit, and of a line that it sees, in screen px. */
export const HIT_PX = 22;
const LINE_PX = 1.5;

/** What the shapes of a mark depend on. */
interface Pen {
  u: number;
  /** Half the width of the mark's line. */
  line: number;
  /** The least radius of what a finger has to hit. */
  finger: number;
}

type Areas = Omit<HitArea, 'id'>;

/** A place that a finger may miss by so much, and at any zoom by its own size. */
const aim = (x: number, y: number, radius: number, { finger }: Pen) => disc(x, y, Math.max(radius, finger));

const badge = ({ x, y }: Point, { u }: Pen) => disc(x, y, 7.6 * u);

function pin([left, top, right, bottom]: Box, pen: Pen): Areas {
  const { u } = pen;
  const x = (left + right) / 2;
  const y = (top + bottom) / 2;
  const neck = y - 13 * u;
  const point = [
    { x, y },
    { x: x - 6 * u, y: neck },
    { x: x + 6 * u, y: neck },
  ];
  return {
    painted: [disc(x, neck - 6 * u, 9.1 * u), { points: point, reach: 0.6 * u, filled: true }],
    around: [aim(x, y - 10 * u, 10 * u, pen)],
  };
}

function box(rect: Box, pen: Pen): Areas {
  const [x, y] = rect;
  const pale = filledBox(rect);
  return {
    painted: [outlineOf(pale, pen.line), badge({ x, y }, pen)],
    pale,
    around: [aim(x, y, 7 * pen.u, pen)],
  };
}

function ink(points: readonly Point[], [left, top]: Box, pen: Pen): Areas {
  const start = points[0] ?? { x: left, y: top };
  const line = (reach: number): Shape[] => (points.length > 0 ? [{ points, reach }] : []);
  return {
    painted: [...line(pen.line), badge(start, pen)],
    around: [...line(Math.max(pen.line, 0.6 * pen.finger)), aim(start.x, start.y, 7 * pen.u, pen)],
  };
}

function textBox([left, top, right, bottom]: Box, pen: Pen): Areas {
  const { u } = pen;
  const paper = filledBox([
    left,
    top,
    Math.max(right, left + 8 * u),
    Math.max(bottom, top + 1.3 * TEXT_SIZE * u),
  ]);
  return { painted: [paper, badge({ x: left, y: top }, pen)], around: [aim(left, top, 7 * u, pen)] };
}

/** `number` is the mark's, `scale` the screen px in a page unit. */
export function hitArea(mark: TeamMark, number: number, view: PageView, scale: number): HitArea {
  const { id, tool, rn } = mark;
  const u = markUnit(view.width);
  const pen: Pen = {
    u,
    line: Math.max(((mark.width || 2) * u) / 2, LINE_PX / scale),
    finger: HIT_PX / scale,
  };
  const rect = rectToVp(view, mark.rect);
  if (mark.kind === 'renumber' && rn) {
    const [left, top, right, bottom] = rect;
    return {
      id,
      painted: [filledBox(rect, 2 * u), filledBox(rnLabelBox(rn, number, rect, u))],
      around: [aim((left + right) / 2, (top + bottom) / 2, 6 * u, pen)],
    };
  }
  if (tool === 'box') return { id, ...box(rect, pen) };
  if (tool === 'text') return { id, ...textBox(rect, pen) };
  if (tool !== 'ink') return { id, ...pin(rect, pen) };
  const points = mark.points.map(([px, py]) => {
    const [x, y] = view.convertToViewportPoint(px, py);
    return { x, y };
  });
  return { id, ...ink(points, rect, pen) };
}
