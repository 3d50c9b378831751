// Team marks on a page picture: between picture px (y down) and PDF points (y up), and which mark a tap means. Pure.
import { type Box, boxOf, type Point } from '../../kit/geometry.ts';
import { r2 } from '../../marks/geometry.ts';
import {
  disc,
  filledBox,
  type HitArea,
  hitAreaOf,
  meantAt,
  outlineOf,
  type PinSizes,
  pinShapes,
  SEEN_PX,
} from '../../marks/hit-test.ts';
import type { TeamMark } from '../../marks/record.ts';
import { RN_UNIT, rnLabelBox } from '../../marks/renumber-svg.ts';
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

/** What a mark's number stands in: a disc, or the head of a pin. `edge` is half the width of the line around it. */
export const badgeSizes = (u: number) => ({ radius: 11 * u, edge: u });
export const pinSizes = (u: number): PinSizes => ({ neck: 20 * u, half: 9 * u, radius: 13 * u, edge: u });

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

/** How far beside a mark a finger may land and still mean it, in screen px. */
const REACH_PX = 26;

/** What is painted of a mark, with the pale inside of a box apart; see `shapes.ts`. `px` is a screen px. */
function paintedOf(
  page: PageFrame,
  { mark, number }: NumberedMark,
  px: number,
  labelled: boolean,
): Pick<HitArea, 'painted' | 'pale'> {
  const u = unitOf(page);
  const box = boxOfMark(page, mark);
  const [left, top, right, bottom] = box;
  const { radius, edge } = badgeSizes(u);
  const badge = ({ x, y }: Point) => disc(x, y, radius + edge);
  const corner = badge({ x: left, y: top });
  switch (shapeOf(mark, labelled)) {
    case 'change':
      return { painted: [filledBox(box, 2 * u), filledBox(rnLabelBox(mark.rn!, number, box, u / RN_UNIT))] };
    case 'pin': {
      const tip = { x: (left + right) / 2, y: (top + bottom) / 2 };
      return { painted: pinShapes(tip, pinSizes(u)) };
    }
    case 'line': {
      const points = mark.points.map((point) => toPx(page, point));
      if (points.length === 0) return { painted: [corner] };
      return { painted: [{ points, reach: SEEN_PX * px }, badge(points[0])] };
    }
    case 'box': {
      const pale = filledBox(box);
      return { painted: [outlineOf(pale, SEEN_PX * px), corner], pale };
    }
    default:
      return { painted: [filledBox(box), corner] };
  }
}

/** The mark that a tap means. The marks are in the order of painting; `px` is a screen px in the picture. */
export function mkHit(
  page: PageFrame,
  marks: readonly NumberedMark[],
  at: Point,
  px: number,
  labelled: boolean,
): NumberedMark | null {
  const areas = marks.map((one): HitArea => {
    const shapes = paintedOf(page, one, px, labelled);
    const around = shapes.painted.map((shape) => ({ ...shape, reach: shape.reach + REACH_PX * px }));
    return hitAreaOf({ id: one.mark.id, ...shapes, around });
  });
  const area = meantAt(areas, at, px);
  return area && marks[areas.indexOf(area)];
}
