// Where the camera has to stand to see something whole. Pure.
import type { DirectionName, Sides } from './contract.ts';
import {
  around,
  corners,
  cross,
  distance,
  dot,
  type Extent,
  middle,
  minus,
  plus,
  unit,
  type Vec3,
} from './vectors.ts';

/** From the target towards the camera. From above, the panel's front lies at the bottom of the screen. */
export const DIRS: Record<DirectionName, Vec3> = {
  front: [0, 0, 1],
  back: [0, 0, -1],
  side: [1, 0, 0],
  top: [0, 1, 0.001],
  iso: [1, 0.75, 1.25],
};

/** The direction of that name, of length 1; iso for a name that is none. */
export const directionOf = (name: string): Vec3 =>
  unit(Object.hasOwn(DIRS, name) ? DIRS[name as DirectionName] : DIRS.iso, 0, DIRS.iso);

/** The camera of a view: vertical field of view as the tangent of its half, and width by height. */
export interface Lens {
  tan: number;
  aspect: number;
}

/** Where the camera stands, what it looks at, and between which distances it sees. */
export interface Eye {
  position: Vec3;
  target: Vec3;
  near: number;
  far: number;
}

/** The directions right and up on the screen, for a camera that looks along `direction` with the head up. */
function screenAxes(direction: Vec3): { right: Vec3; up: Vec3 } {
  const right = unit(cross([0, 1, 0], direction), 1e-10, [1, 0, 0]);
  return { right, up: unit(cross(direction, right), 0, [0, 1, 0]) };
}

/** The near and far planes that suit a camera so far from its target. */
export const planesFor = (away: number, radius: number) => ({
  near: Math.max(0.001, away / 200),
  far: Math.max(50 * away, 30 * radius),
});

/**
 * The planes after the user has zoomed, so that a small part seen close up is not cut away. Null while the present
 * near plane is good enough.
 */
export function planesAfterZoom(
  away: number,
  near: number,
  radius: number,
): { near: number; far: number } | null {
  const better = Math.max(0.0005, away / 250);
  return Math.abs(better - near) > 0.25 * near
    ? { near: better, far: Math.max(60 * away, 30 * radius) }
    : null;
}

/** How a box is framed. */
export interface BoxFraming {
  direction: Vec3;
  lens: Lens;
  /** A part gets more air around it and may be seen from closer than the whole model. */
  part: boolean;
  /** Height of the stage and of the strip at its bottom that something covers, pixels. */
  height: number;
  cover: number;
  /** Half the diagonal of the model. */
  radius: number;
  /** The controls let the camera no closer. */
  minDistance: number;
}

/** The pixels of the strip that count as covered: at most 60 % of the stage. */
export const coveredStrip = (cover: number, height: number) =>
  Math.min(Math.max(cover, 0), 0.6 * (height || 1));

/** The nearest place from which every corner of the box is seen in the free area, perspective included. */
export function frameBox(box: Extent, framing: BoxFraming): Eye {
  const { direction, lens, part, height, cover, radius, minDistance } = framing;
  const { right, up } = screenAxes(direction);
  const margin = part ? 1.3 : 1.15;
  const stage = height || 1;
  const tanV = (lens.tan * Math.max(0.4, (stage - cover) / stage)) / margin;
  const tanH = (lens.tan * Math.max(0.1, lens.aspect)) / margin;
  const target = middle(box);
  const needed = corners(box).map((corner) => {
    const from = minus(corner, target);
    return Math.max(Math.abs(dot(from, right)) / tanH, Math.abs(dot(from, up)) / tanV) + dot(from, direction);
  });
  const away = Math.max(...needed, part ? 0.03 : 0.1, 1.5 * minDistance);
  return { position: plus(target, direction, away), target, ...planesFor(away, radius) };
}

/** How points are fitted into a frame over the stage: sizes in pixels, `margin` as a share of the frame on each side. */
export interface PointFraming {
  direction: Vec3;
  tan: number;
  frameWidth: number;
  frameHeight: number;
  stageHeight: number;
  margin: number;
  /** What is kept free at the frame's sides, where that is more than the margin. */
  beside?: Sides;
  minDistance: number;
}

export const NO_STRIPS: Sides = { left: 0, right: 0, top: 0, bottom: 0 };

/** Sides wide enough for both. */
export const widest = (a: Sides, b: Sides): Sides => ({
  left: Math.max(a.left, b.left),
  right: Math.max(a.right, b.right),
  top: Math.max(a.top, b.top),
  bottom: Math.max(a.bottom, b.bottom),
});

/** How far points may lie from the target towards each side of the frame, as tangents. */
function openings(framing: PointFraming): Sides {
  const { tan, frameWidth, frameHeight, stageHeight, margin, beside = NO_STRIPS } = framing;
  const air = Math.min(Math.max(margin, 0), 0.3);
  const opening = (length: number, strip: number) => {
    const size = Math.max(1, length);
    return ((2 * tan) / stageHeight) * (size / 2 - Math.max(air * size, Math.min(strip, 0.4 * size)));
  };
  return {
    left: opening(frameWidth, beside.left),
    right: opening(frameWidth, beside.right),
    top: opening(frameHeight, beside.top),
    bottom: opening(frameHeight, beside.bottom),
  };
}

/**
 * The nearest camera that sees all points within the frame, solved at once: with the target moved by (x, y) and the
 * camera at distance D, a point at (a, b, s) in the camera's axes is inside when −left (D − s) ≤ a − x ≤ right (D − s),
 * likewise for b.
 */
export function framePoints(points: readonly Vec3[], framing: PointFraming): Eye {
  const { direction, minDistance } = framing;
  const { left, right: rightwards, top, bottom } = openings(framing);
  const box = around(points.map((point) => ({ min: point, max: point })));
  const size = Math.max(0.05, distance(box.min, box.max));
  const centre = middle(box);
  const { right, up } = screenAxes(direction);
  let [aMax, aMin, bMax, bMin, sMax] = [-Infinity, Infinity, -Infinity, Infinity, -Infinity];
  for (const point of points) {
    const from = minus(point, centre);
    const [a, b, s] = [dot(from, right), dot(from, up), dot(from, direction)];
    aMax = Math.max(aMax, a + rightwards * s);
    aMin = Math.min(aMin, a - left * s);
    bMax = Math.max(bMax, b + top * s);
    bMin = Math.min(bMin, b - bottom * s);
    sMax = Math.max(sMax, s);
  }
  const away = Math.max(
    (aMax - aMin) / (left + rightwards),
    (bMax - bMin) / (top + bottom),
    sMax + 0.02 * size,
    1.5 * minDistance,
  );
  const x = (aMax + aMin + (left - rightwards) * away) / 2;
  const y = (bMax + bMin + (bottom - top) * away) / 2;
  const target = plus(plus(centre, right, x), up, y);
  return {
    position: plus(target, direction, away),
    target,
    near: Math.max(0.001, Math.min(away / 200, (away - sMax) * 0.5)),
    far: 50 * away + 4 * size,
  };
}

/** Where the outermost points are drawn on a stage of that height, pixels from its upper left corner. */
export function outline(
  points: readonly Vec3[],
  { position, target }: Eye,
  { tan, aspect }: Lens,
  height: number,
): Sides {
  const direction = unit(minus(position, target), 0, [0, 0, 1]);
  const { right, up } = screenAxes(direction);
  const sides: Sides = { left: Infinity, right: -Infinity, top: Infinity, bottom: -Infinity };
  for (const point of points) {
    const from = minus(point, position);
    const scale = height / 2 / tan / -dot(from, direction);
    const x = (height * aspect) / 2 + dot(from, right) * scale;
    const y = height / 2 - dot(from, up) * scale;
    sides.left = Math.min(sides.left, x);
    sides.right = Math.max(sides.right, x);
    sides.top = Math.min(sides.top, y);
    sides.bottom = Math.max(sides.bottom, y);
  }
  return sides;
}
