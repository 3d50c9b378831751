// Which mark a finger means. Pure, and the same on the pages of the submittal and on page pictures; lengths are in the
// units of the surface that the marks are drawn on.
import {
  type Box,
  boxAround,
  boxOf,
  distanceBetween,
  distanceToSegment,
  encloses,
  overlap,
  type Point,
} from '../kit/geometry.ts';

/** A line through these points, so far to each side of it; a single point is a disc. */
export interface Shape {
  points: readonly Point[];
  reach: number;
  /** The line is closed, and what it encloses belongs to the shape. */
  filled?: boolean;
}

/** A mark as a finger meets it. */
export interface HitArea {
  id: string;
  /** It is only this handle of the mark. */
  handle?: string;
  /** What is painted of it: lines, numbers, words with the paper under them. */
  painted: readonly Shape[];
  /** The box around that. */
  bounds: Box;
  /** The inside of a box, so pale that the drawing is read through it. */
  pale?: Shape;
  /** Where a finger that misses it may still mean it; the points are what the finger aims at. */
  around: readonly Shape[];
}

/** Half the width of the thinnest line that a finger can be on, in screen px. */
export const SEEN_PX = 1.5;
/** How far beside a smaller mark a finger may land within a box and still mean it, in screen px. */
const NEAR_PX = 12;

export const disc = (x: number, y: number, reach: number): Shape => ({ points: [{ x, y }], reach });

export const filledBox = ([left, top, right, bottom]: Box, reach = 0): Shape => ({
  points: [
    { x: left, y: top },
    { x: right, y: top },
    { x: right, y: bottom },
    { x: left, y: bottom },
  ],
  reach,
  filled: true,
});

/** The sizes of a map pin: its neck lies so far above the tip and half as wide, the head is a circle on it. */
export interface PinSizes {
  neck: number;
  half: number;
  radius: number;
  /** Half the width of its outline. */
  edge: number;
}

export function pinShapes({ x, y }: Point, { neck, half, radius, edge }: PinSizes): Shape[] {
  const top = y - neck;
  const cone = [
    { x, y },
    { x: x - half, y: top },
    { x: x + half, y: top },
  ];
  const head = disc(x, top - Math.sqrt(radius ** 2 - half ** 2), radius + edge);
  return [head, { points: cone, reach: edge, filled: true }];
}

/** The line around a filled shape, so far to each side of it. */
export const outlineOf = ({ points }: Shape, reach: number): Shape => ({
  points: [...points, points[0]],
  reach,
});

export function hitAreaOf(area: Omit<HitArea, 'bounds'>): HitArea {
  const boxes = area.painted.flatMap(({ points, reach }) =>
    points.map(({ x, y }): Box => [x - reach, y - reach, x + reach, y + reach]),
  );
  return { ...area, bounds: boxAround(boxes) ?? [0, 0, 0, 0] };
}

/** How far the way from a to b stays away from the points and lines of a shape; 0 where it enters a filled one. */
function distance(a: Point, b: Point, { points, filled }: Shape): number {
  if (filled && encloses(points, a)) return 0;
  if (points.length === 1) return distanceToSegment(points[0], a, b);
  const corners = filled ? [...points, points[0]] : points;
  return corners
    .slice(1)
    .reduce((least, corner, i) => Math.min(least, distanceBetween(a, b, corners[i], corner)), Infinity);
}

const touches = (shape: Shape, a: Point, b = a) => distance(a, b, shape) <= shape.reach;

function middleOf({ bounds: [left, top, right, bottom] }: HitArea): Point {
  return { x: (left + right) / 2, y: (top + bottom) / 2 };
}

const sizeOf = ({ bounds: [left, top, right, bottom] }: HitArea) => (right - left) * (bottom - top);

/** Clearly smaller: marks of one size come out a little different at different places. */
const smaller = (a: HitArea, b: HitArea) => sizeOf(a) < 0.999 * sizeOf(b);

/** Of marks of one size the last wins: it lies on top. */
const smallest = (areas: readonly HitArea[]): HitArea | null =>
  areas.reduce<HitArea | null>((least, area) => (least && smaller(least, area) ? least : area), null);

/** The area that is the least way away; null when all of them are farther than `most`. */
function nearest(areas: readonly HitArea[], away: (area: HitArea) => number, most: number): HitArea | null {
  let found: HitArea | null = null;
  let least = most;
  for (const area of areas) {
    const way = away(area);
    if (way > least) continue;
    found = area;
    least = way;
  }
  return found;
}

/** The mark that is visibly under a finger, the smallest of several. The areas are in the order of painting. */
export const paintedAt = (areas: readonly HitArea[], at: Point): HitArea | null =>
  smallest(areas.filter(({ painted }) => painted.some((shape) => touches(shape, at))));

/**
 * The mark that a finger means: what is painted under it; else the box whose pale inside it is in, unless a smaller mark
 * in there is only just beside it; else, where nothing is painted, the nearest in reach. `px` is a screen px here.
 */
export function meantAt(areas: readonly HitArea[], at: Point, px: number): HitArea | null {
  const painted = paintedAt(areas, at);
  if (painted) return painted;
  const box = smallest(areas.filter(({ pale }) => pale && touches(pale, at)));
  if (box) {
    const inside = areas.filter((area) => smaller(area, box) && touches(box.pale!, middleOf(area)));
    const gap = ({ painted, pale }: HitArea) =>
      Math.min(
        ...[...painted, ...(pale ? [pale] : [])].map((shape) => distance(at, at, shape) - shape.reach),
      );
    return nearest(inside, gap, NEAR_PX * px) ?? box;
  }
  const aim = ({ around }: HitArea) =>
    Math.min(...around.filter((shape) => touches(shape, at)).map((shape) => distance(at, at, shape)));
  return nearest(areas, aim, Number.MAX_VALUE);
}

/** The marks whose painted parts are crossed on the way from a to b. */
export function crossedBy(areas: readonly HitArea[], a: Point, b: Point): HitArea[] {
  const way = boxOf(a.x, a.y, b.x, b.y);
  return areas.filter(
    ({ bounds, painted }) => overlap(bounds, way) && painted.some((shape) => touches(shape, a, b)),
  );
}
