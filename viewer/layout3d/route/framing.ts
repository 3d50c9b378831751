// From where the camera first looks at a route.
import { cross, distance, type Extent, middle, plus, unit, type Vec3 } from '../../scene/vectors.ts';
import { CFG } from './settings.ts';

/** The first look at a route comes from the door side, turned a little so that the depth shows. */
const FIRST: Vec3 = [0.28, 0.22, 1];
const UP: Vec3 = [0, 1, 0];

export interface Sight {
  /** From the target towards the camera, and the camera's up; null for the first look at a route. */
  from: { towards: Vec3; up: Vec3 } | null;
  /** Tangent of half the vertical field of view; width by height of the stage. */
  tan: number;
  aspect: number;
  /** The share of the stage's height that is free above the card. */
  free: number;
  /** The share of its width that tools cover at the right side; below 0 at the left. */
  aside: number;
}

/** Where the camera stands and looks so that a box fills the free part of the stage. */
export function eyeOn(
  box: Extent,
  { from, tan, aspect, free, aside }: Sight,
): { position: Vec3; target: Vec3; up: Vec3 } {
  const up = from?.up ?? UP;
  const towards = unit(from?.towards ?? FIRST, 1e-12, [0, 0, 1]);
  const radius = Math.max(CFG.minViewM, distance(box.min, box.max) / 2) * 1.12;
  const away = radius / Math.sin(Math.atan(Math.min(tan * free, tan * aspect * (1 - Math.abs(aside)))));
  const right = unit(cross(up, towards), 1e-12, [1, 0, 0]);
  const upwards = unit(cross(towards, right), 1e-12, UP);
  const below = plus(middle(box), upwards, -(1 - free) * away * tan);
  const target = plus(below, right, aside * away * tan * aspect);
  return { position: plus(target, towards, away), target, up };
}

/** A point in the camera's view (-1 to 1 each way) lies well inside the free part of the stage. */
export const inSight = ([x, y, z]: Vec3, { free, aside }: Pick<Sight, 'free' | 'aside'>): boolean =>
  Math.abs(x + aside) < 0.94 - Math.abs(aside) && y < 0.94 && y > -0.94 + 2 * (1 - free) && z < 1;
