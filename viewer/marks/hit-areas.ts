// The marks over a page of the submittal as a finger meets them: the shapes that `svg.ts` draws, and the room around
// them for a finger that misses. In page units.
import type { Box, Point } from '../kit/geometry.ts';
import { markUnit, type PageView, rectToVp } from './geometry.ts';
import {
  disc,
  filledBox,
  type HitArea,
  hitAreaOf,
  outlineOf,
  pinShapes,
  SEEN_PX,
  type Shape,
} from './hit-test.ts';
import type { RenumberChange, TeamMark } from './record.ts';
import { rnLabelBox } from './renumber-svg.ts';
import { LINE_PITCH, MEASURED_AT, paintedLines, TEXT_SIZE, textWidth } from './text.ts';

/** Half the least size of what a finger has to hit, in screen px. */
export const HIT_PX = 22;

/** What the shapes of a mark depend on. */
interface Pen {
  u: number;
  /** Half the width of the mark's line. */
  line: number;
  /** The least radius of what a finger has to hit. */
  finger: number;
}

type Areas = Omit<HitArea, 'id' | 'bounds'>;

/** A place that a finger may miss by so much, and at any zoom by its own size. */
const aim = (x: number, y: number, radius: number, { finger }: Pen) => disc(x, y, Math.max(radius, finger));

const badge = ({ x, y }: Point, { u }: Pen) => disc(x, y, 7.6 * u);

function pin([left, top, right, bottom]: Box, pen: Pen): Areas {
  const { u } = pen;
  const x = (left + right) / 2;
  const y = (top + bottom) / 2;
  return {
    painted: pinShapes({ x, y }, { neck: 13 * u, half: 6 * u, radius: 8.5 * u, edge: 0.6 * u }),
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

function textBox(mark: TeamMark, [left, top, right, bottom]: Box, pen: Pen): Areas {
  const { u } = pen;
  const end = Math.max(right, left + 8 * u);
  const paper = filledBox([left, top, end, Math.max(bottom, top + 1.3 * TEXT_SIZE * u)]);
  // The words of other programs may run on beyond their paper.
  const words = paintedLines(mark, right - left, u).map(({ text, rtl }, i) => {
    const length = ((textWidth(text) * TEXT_SIZE) / MEASURED_AT) * u;
    const [from, to] = rtl ? [end - length, end] : [left, left + length];
    return filledBox([from, top + i * LINE_PITCH * u, to, top + (i + 1) * LINE_PITCH * u]);
  });
  return {
    painted: [paper, ...words, badge({ x: left, y: top }, pen)],
    around: [aim(left, top, 7 * u, pen)],
  };
}

function renumber(change: RenumberChange, number: number, rect: Box, pen: Pen): Areas {
  const { u } = pen;
  const [left, top, right, bottom] = rect;
  return {
    painted: [filledBox(rect, 2 * u), filledBox(rnLabelBox(change, number, rect, u), 0.4 * u)],
    around: [aim((left + right) / 2, (top + bottom) / 2, 6 * u, pen)],
  };
}

function areasOf(mark: TeamMark, number: number, view: PageView, pen: Pen): Areas {
  const rect = rectToVp(view, mark.rect);
  if (mark.kind === 'renumber' && mark.rn) return renumber(mark.rn, number, rect, pen);
  if (mark.tool === 'box') return box(rect, pen);
  if (mark.tool === 'text') return textBox(mark, rect, pen);
  if (mark.tool !== 'ink') return pin(rect, pen);
  const points = mark.points.map((point) => {
    const [x, y] = view.convertToViewportPoint(...point);
    return { x, y };
  });
  return ink(points, rect, pen);
}

/** `number` is the mark's, `scale` the screen px in a page unit. */
export function hitArea(mark: TeamMark, number: number, view: PageView, scale: number): HitArea {
  const u = markUnit(view.width);
  const line = Math.max(((mark.width || 2) * u) / 2, SEEN_PX / scale);
  const pen: Pen = { u, line, finger: HIT_PX / scale };
  return hitAreaOf({ id: mark.id, ...areasOf(mark, number, view, pen) });
}
