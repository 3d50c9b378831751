// Team marks on a page picture: between picture px (y down) and PDF points (y up), and which mark a tap means. Pure.
import {
  type Box,
  boxOf,
  distanceToBox,
  distanceToSegment,
  type Point,
  straight,
} from '../../kit/geometry.ts';
import { r2 } from '../../marks/geometry.ts';
import type { TeamMark } from '../../marks/record.ts';
import type { PagePicture } from '../record.ts';

/** A picture's size and the crop box that it spans. */
export type PageFrame = Pick<PagePicture, 'w' | 'h' | 'ox' | 'oy' | 'pw' | 'ph'>;

/** A mark that is drawn, with its number on the page. */
export interface NumberedMark {
  mark: TeamMark;
  number: number;
}

/** Badges, pins and names are sized in this unit, so that they keep their size on the paper. */
export const unitOf = ({ w }: PageFrame): number => w / 1200;

export function toPdf({ w, h, ox = 0, oy = 0, pw, ph }: PageFrame, { x, y }: Point): [number, number] {
  return [r2(ox + (x / w) * (pw || w)), r2(oy + (1 - y / h) * (ph || h))];
}

export function toPx({ w, h, ox = 0, oy = 0, pw, ph }: PageFrame, [X, Y]: readonly number[]): Point {
  return { x: ((X - ox) / (pw || w)) * w, y: (1 - (Y - oy) / (ph || h)) * h };
}

/** A box of the picture as a mark's `rect`. */
export function rectOf(page: PageFrame, [left, top, right, bottom]: Box): TeamMark['rect'] {
  return [...toPdf(page, { x: left, y: bottom }), ...toPdf(page, { x: right, y: top })];
}

/** A mark's `rect` in picture px. */
export function boxOfMark(page: PageFrame, { rect: [x1, y1, x2, y2] }: TeamMark): Box {
  const [a, b] = [toPx(page, [x1, y2]), toPx(page, [x2, y1])];
  return boxOf(a.x, a.y, b.x, b.y);
}

/** What a mark is drawn as. `labelled`: the screen shows a renumber with its change, not as a plain box. */
export function shapeOf(
  mark: TeamMark,
  labelled: boolean,
): 'line' | 'pin' | 'box' | 'text' | 'change' | 'other' {
  if (mark.kind === 'renumber') return labelled && mark.rn ? 'change' : 'other';
  if (mark.tool === 'ink') return 'line';
  return mark.tool === 'pin' || mark.tool === 'box' || mark.tool === 'text' ? mark.tool : 'other';
}

/** A renumber's box with room for the label above it. */
export function changeBox(page: PageFrame, mark: TeamMark): Box {
  const u = unitOf(page);
  const [left, top, right, bottom] = boxOfMark(page, mark);
  return [left, top - 19 * u, Math.max(right, left + 90 * u), bottom];
}

/** How far a point is from a mark's line, box, pin, badge or label, in picture px. */
function distanceTo(page: PageFrame, mark: TeamMark, at: Point, labelled: boolean): number {
  const u = unitOf(page);
  const box = boxOfMark(page, mark);
  const [left, top, right, bottom] = box;
  const shape = shapeOf(mark, labelled);
  if (shape === 'change') return distanceToBox(at, changeBox(page, mark));
  if (shape === 'pin') {
    const tip = { x: (left + right) / 2, y: (top + bottom) / 2 };
    return Math.min(straight(at, tip), straight(at, { x: tip.x, y: tip.y - 22 * u }) - 13 * u);
  }
  if (shape === 'line' && mark.points.length > 0) {
    const points = mark.points.map((point) => toPx(page, point));
    const toBadge = straight(at, points[0]) - 11 * u;
    return points
      .slice(1)
      .reduce((least, b, i) => Math.min(least, distanceToSegment(at, points[i], b)), toBadge);
  }
  return Math.min(distanceToBox(at, box), straight(at, { x: left, y: top }) - 11 * u);
}

/** The mark nearest to a point within the tolerance (picture px); of equally near ones the lower number. */
export function mkHit(
  page: PageFrame,
  marks: readonly NumberedMark[],
  at: Point,
  tolerance: number,
  labelled: boolean,
): NumberedMark | null {
  let nearest: NumberedMark | null = null;
  let least = Number.POSITIVE_INFINITY;
  for (const candidate of marks) {
    const distance = distanceTo(page, candidate.mark, at, labelled);
    if (distance > tolerance || distance >= least) continue;
    nearest = candidate;
    least = distance;
  }
  return nearest;
}
