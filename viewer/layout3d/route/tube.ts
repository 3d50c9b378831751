// The shape of a route as bare triangles: a flat list of points, three for each.
import { cross, minus, plus, unit, type Vec3 } from '../../scene/vectors.ts';
import { CFG } from './settings.ts';

/** Below this squared length two points are the same, mm². */
const SAME = 1e-6;
/** Rings and segments of a ball. */
const RINGS = 8;
const SEGMENTS = 12;

/** Two directions across `d` and each other, all of length 1. */
function across(d: Vec3): [Vec3, Vec3] {
  const u = unit(cross(d, Math.abs(d[0]) < 0.8 ? [1, 0, 0] : [0, 1, 0]), 0, [0, 0, 0]);
  return [u, cross(d, u)];
}

/** A tube of radius `r` along the points, its ends and joints closed by balls. */
export function tube(pts: readonly Vec3[], r: number): Vec3[] {
  const tris: Vec3[] = [];
  for (const [i, b] of pts.slice(1).entries()) {
    const a = pts[i];
    const way = minus(b, a);
    const d = unit(way, SAME, [0, 0, 0]);
    if (d.every((part) => part === 0)) continue;
    const [u, v] = across(d);
    const rim = (s: number): Vec3 => {
      const turn = (2 * Math.PI * s) / CFG.sides;
      return plus(plus([0, 0, 0], u, r * Math.cos(turn)), v, r * Math.sin(turn));
    };
    for (let s = 0; s < CFG.sides; s++) {
      const [c0, c1] = [rim(s), rim(s + 1)];
      const [p0, p1, q0, q1] = [plus(a, c0), plus(a, c1), plus(b, c0), plus(b, c1)];
      tris.push(p0, p1, q0, p1, q1, q0);
    }
  }
  for (const point of pts) ball(tris, point, r);
  return tris;
}

/** Appends a closed ball of radius `r` around `p`, and gives the list back. */
export function ball(tris: Vec3[], p: Vec3, r: number): Vec3[] {
  const at = (ring: number, segment: number): Vec3 => {
    const down = (Math.PI * ring) / RINGS;
    const round = (2 * Math.PI * segment) / SEGMENTS;
    const wide = r * Math.sin(down);
    return plus(p, [wide * Math.cos(round), r * Math.cos(down), wide * Math.sin(round)]);
  };
  for (let ring = 0; ring < RINGS; ring++)
    for (let segment = 0; segment < SEGMENTS; segment++) {
      const [a, b] = [at(ring, segment), at(ring, segment + 1)];
      const [c, d] = [at(ring + 1, segment), at(ring + 1, segment + 1)];
      // The poles have no ring of their own.
      if (ring > 0) tris.push(a, b, c);
      if (ring < RINGS - 1) tris.push(b, d, c);
    }
  return tris;
}
