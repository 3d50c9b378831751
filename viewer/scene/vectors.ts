// Points, directions and boxes as plain lists.
import type { Box3 } from 'three';

/** A point or a direction in the model's space: metres, x to the right, y up, z towards the viewer. */
export type Vec3 = readonly [x: number, y: number, z: number];

/** A box between two corners; empty when a lower corner lies above the upper one. */
export interface Extent {
  min: Vec3;
  max: Vec3;
}

/** a + b × times. */
export const plus = (a: Vec3, b: Vec3, times = 1): Vec3 => [
  a[0] + b[0] * times,
  a[1] + b[1] * times,
  a[2] + b[2] * times,
];

export const minus = (a: Vec3, b: Vec3): Vec3 => plus(a, b, -1);

export const dot = (a: Vec3, b: Vec3): number => a[0] * b[0] + a[1] * b[1] + a[2] * b[2];

export const cross = (a: Vec3, b: Vec3): Vec3 => [
  a[1] * b[2] - a[2] * b[1],
  a[2] * b[0] - a[0] * b[2],
  a[0] * b[1] - a[1] * b[0],
];

export const distance = (a: Vec3, b: Vec3): number => Math.hypot(...minus(a, b));

/** A direction of length 1; `instead` where the vector is too short to have one (its squared length below `least`). */
export function unit(a: Vec3, least: number, instead: Vec3): Vec3 {
  const square = dot(a, a);
  if (square < least) return instead;
  return plus([0, 0, 0], a, 1 / Math.sqrt(square));
}

export const isEmpty = ({ min, max }: Extent): boolean => min.some((value, i) => value > max[i]);

export const middle = ({ min, max }: Extent): Vec3 => plus([0, 0, 0], plus(min, max), 0.5);

export const sides = ({ min, max }: Extent): Vec3 => minus(max, min);

export const corners = ({ min, max }: Extent): Vec3[] =>
  [0, 1, 2, 3, 4, 5, 6, 7].map((n) => [
    (n & 1 ? max : min)[0],
    (n & 2 ? max : min)[1],
    (n & 4 ? max : min)[2],
  ]);

/** The smallest box that holds them all; empty when there are none. */
export function around(boxes: Iterable<Extent>): Extent {
  const low: [number, number, number] = [Infinity, Infinity, Infinity];
  const high: [number, number, number] = [-Infinity, -Infinity, -Infinity];
  for (const { min, max } of boxes)
    for (let axis = 0; axis < 3; axis++) {
      if (min[axis] < low[axis]) low[axis] = min[axis];
      if (max[axis] > high[axis]) high[axis] = max[axis];
    }
  return { min: low, max: high };
}

/** A box of the 3D library as plain numbers. */
export const extentOf = ({ min, max }: Box3): Extent => ({ min: min.toArray(), max: max.toArray() });
