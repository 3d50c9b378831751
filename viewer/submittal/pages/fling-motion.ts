// How the content goes on moving after the finger has left it.
import { clamp, type Point } from '../../kit/geometry.ts';

/** Where the finger was: ms, and client px. */
export type Sample = readonly [time: number, x: number, y: number];

/** A finger that rested this long before it lifted does not throw. */
const FRESH_MS = 90;
/** The speed is taken over the last so many ms of the way, at least … */
const REACH_MS = 100;
const LEAST_MS = 8;
/** Px per ms. */
const LEAST_SPEED = 0.25;
const STOP_SPEED = 0.03;
/** What is left of the speed after one ms. */
const DECAY = 0.9965;

/** The finger's speed in px per ms as it left at `now`; null when it did not throw. */
export function throwOf(samples: readonly Sample[], now: number): Point | null {
  const last = samples.at(-1);
  if (samples.length < 2 || !last || now - last[0] > FRESH_MS) return null;
  const first = samples.find(([time]) => last[0] - time <= REACH_MS)!;
  const ms = last[0] - first[0];
  if (ms < LEAST_MS) return null;
  const speed = { x: (last[1] - first[1]) / ms, y: (last[2] - first[2]) / ms };
  return Math.hypot(speed.x, speed.y) < LEAST_SPEED ? null : speed;
}

/** One frame of the glide over content that can scroll from 0 to `end`. The speed is null once it has run out. */
export function glide(
  at: Point,
  speed: Point,
  frameMs: number,
  end: Point,
): { at: Point; speed: Point | null } {
  const ms = clamp(frameMs, 1, 34);
  const left = DECAY ** ms;
  const step = (axis: 'x' | 'y') => {
    const free = at[axis] - speed[axis] * ms;
    const to = clamp(free, 0, Math.max(0, end[axis]));
    return { to, speed: to === free ? speed[axis] * left : 0 };
  };
  const x = step('x');
  const y = step('y');
  const slow = Math.hypot(x.speed, y.speed) < STOP_SPEED;
  return { at: { x: x.to, y: y.to }, speed: slow ? null : { x: x.speed, y: y.speed } };
}
