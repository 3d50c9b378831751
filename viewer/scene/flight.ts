// The camera's way from one place to another. Pure.
import { minus, plus, type Vec3 } from './vectors.ts';

/** A camera on its way. */
export interface Flight {
  /** When it began and how long it takes, ms. */
  begun: number;
  lasts: number;
  /** Null when only the view shift moves. */
  way: {
    from: { position: Vec3; target: Vec3 };
    to: { position: Vec3; target: Vec3 };
    near: number;
    far: number;
  } | null;
  fromShift: number;
  toShift: number;
}

/** Slow at both ends. */
const ease = (k: number): number => (k < 0.5 ? 4 * k ** 3 : 1 - (2 - 2 * k) ** 3 / 2);

/** Where the camera is at that time, and whether it has arrived. */
export function flightAt({ begun, lasts, way, fromShift, toShift }: Flight, now: number) {
  const k = Math.min(Math.max((now - begun) / lasts, 0), 1);
  const e = ease(k);
  const between = (a: Vec3, b: Vec3) => plus(a, minus(b, a), e);
  return {
    eye: way && {
      position: between(way.from.position, way.to.position),
      target: between(way.from.target, way.to.target),
    },
    shift: fromShift + (toShift - fromShift) * e,
    arrived: k === 1,
  };
}
