import { ShapeUtils, Vector2 } from 'three';
import type { Box, Point } from '../description.ts';
import type { Colour } from './colours.ts';

export type Flat = readonly [u: number, v: number];
export type Axis = 'x' | 'y' | 'z';

/** Triangles of one colour: points as x, y, z after each other, and three point numbers for each triangle. */
export interface Surface {
  points: number[];
  corners: number[];
}

export const rect = (u: number, v: number, w: number, h: number): Flat[] => [
  [u, v],
  [u + w, v],
  [u + w, v + h],
  [u, v + h],
];

/** Sixteen sides are round enough: no edge lines appear between them. */
export const circle = (u: number, v: number, r: number, sides = 16): Flat[] =>
  Array.from({ length: sides }, (_, i) => {
    const turn = (2 * Math.PI * i) / sides;
    return [u + r * Math.cos(turn), v + r * Math.sin(turn)];
  });

const at = (axis: Axis, [u, v]: Flat, level: number): Point =>
  axis === 'x' ? [level, u, v] : axis === 'y' ? [u, level, v] : [u, v, level];

const area = (outline: readonly Flat[]) =>
  outline.reduce((sum, [u, v], i) => {
    const [u2, v2] = outline[(i + 1) % outline.length];
    return sum + (u * v2 - u2 * v) / 2;
  }, 0);

/**
 * A thing made of closed shapes, in millimetres. Shapes lie along an axis; their outlines are given in the two
 * other axes, in alphabetical order and turning either way.
 */
export class Solid {
  readonly surfaces = new Map<Colour, Surface>();

  private surface(colour: Colour): Surface {
    let found = this.surfaces.get(colour);
    if (!found) this.surfaces.set(colour, (found = { points: [], corners: [] }));
    return found;
  }

  box(colour: Colour, x: number, y: number, z: number, w: number, h: number, d: number): this {
    return this.loft(colour, 'z', [z, rect(x, y, w, h)], [z + d, rect(x, y, w, h)]);
  }

  /** A box whose front edges are cut off by `bevel`. */
  block(
    colour: Colour,
    x: number,
    y: number,
    z: number,
    w: number,
    h: number,
    d: number,
    bevel: number,
  ): this {
    const back = rect(x, y, w, h);
    const front = rect(x + bevel, y + bevel, w - 2 * bevel, h - 2 * bevel);
    return this.loft(colour, 'z', [z, back], [z + d - bevel, back], [z + d, front]);
  }

  /** A round piece between two levels; with a second radius it narrows or widens. */
  disc(colour: Colour, axis: Axis, [u, v]: Flat, from: number, to: number, r: number, r2 = r): this {
    return this.loft(colour, axis, [from, circle(u, v, r)], [to, circle(u, v, r2)]);
  }

  /** A closed shape through outlines of equally many corners. */
  loft(colour: Colour, axis: Axis, ...rings: (readonly [level: number, outline: readonly Flat[]])[]): this {
    const { points, corners } = this.surface(colour);
    const first = points.length / 3;
    const n = rings[0][1].length;
    const flip = (area(rings[0][1]) < 0 !== (axis === 'y')) !== rings[0][0] > rings.at(-1)![0];
    for (const [level, outline] of rings)
      for (const corner of outline) points.push(...at(axis, corner, level));
    const triangle = (a: number, b: number, c: number) =>
      flip ? corners.push(first + a, first + c, first + b) : corners.push(first + a, first + b, first + c);
    for (const [a, b, c] of triangulate(rings[0][1])) triangle(a, c, b);
    const last = (rings.length - 1) * n;
    for (const [a, b, c] of triangulate(rings.at(-1)![1])) triangle(last + a, last + b, last + c);
    for (let ring = 0; ring < last; ring += n)
      for (let i = 0; i < n; i++) {
        const next = (i + 1) % n;
        triangle(ring + i, ring + next, ring + n + next);
        triangle(ring + i, ring + n + next, ring + n + i);
      }
    return this;
  }

  /** A sheet with holes through it. */
  sheet(
    colour: Colour,
    axis: Axis,
    from: number,
    to: number,
    outline: readonly Flat[],
    holes: readonly (readonly Flat[])[],
  ): this {
    const { points, corners } = this.surface(colour);
    const first = points.length / 3;
    const turning = (loop: readonly Flat[], ccw: boolean) =>
      area(loop) > 0 === ccw ? loop : [...loop].reverse();
    const loops = [turning(outline, true), ...holes.map((hole) => turning(hole, false))];
    const all = loops.flat();
    const flip = (axis === 'y') !== from > to;
    for (const level of [from, to]) for (const corner of all) points.push(...at(axis, corner, level));
    const triangle = (a: number, b: number, c: number) =>
      flip ? corners.push(first + a, first + c, first + b) : corners.push(first + a, first + b, first + c);
    for (const [a, b, c] of triangulate(loops[0], loops.slice(1))) {
      triangle(a, c, b);
      triangle(all.length + a, all.length + b, all.length + c);
    }
    let start = 0;
    for (const loop of loops) {
      for (let i = 0; i < loop.length; i++) {
        const here = start + i;
        const next = start + ((i + 1) % loop.length);
        triangle(here, next, all.length + next);
        triangle(here, all.length + next, all.length + here);
      }
      start += loop.length;
    }
    return this;
  }

  /** Takes over everything of another solid, moved. */
  add(other: Solid, [x, y, z]: Point = [0, 0, 0]): this {
    for (const [colour, surface] of other.surfaces) {
      const { points, corners } = this.surface(colour);
      const first = points.length / 3;
      for (let i = 0; i < surface.points.length; i += 3)
        points.push(surface.points[i] + x, surface.points[i + 1] + y, surface.points[i + 2] + z);
      for (const corner of surface.corners) corners.push(first + corner);
    }
    return this;
  }
}

/** Does the two outlines of a box, whatever they are measured from, share any room? */
export const overlap = (a: Box, b: Box) =>
  a.x < b.x + b.w &&
  b.x < a.x + a.w &&
  a.y < b.y + b.h &&
  b.y < a.y + a.h &&
  a.z < b.z + b.d &&
  b.z < a.z + a.d;

/** Three corner numbers for each triangle of an outline with holes, turning like the outline. */
function triangulate(
  outline: readonly Flat[],
  holes: readonly (readonly Flat[])[] = [],
): readonly (readonly number[])[] {
  const way = Math.sign(area(outline));
  const turn = (a: Flat, b: Flat, c: Flat) =>
    Math.sign((b[0] - a[0]) * (c[1] - a[1]) - (b[1] - a[1]) * (c[0] - a[0]));
  const n = outline.length;
  const convex = outline.every(
    (corner, i) => turn(corner, outline[(i + 1) % n], outline[(i + 2) % n]) === way,
  );
  if (convex && holes.length === 0) return Array.from({ length: n - 2 }, (_, i) => [0, i + 1, i + 2]);
  const vectors = (loop: readonly Flat[]) => loop.map(([u, v]) => new Vector2(u, v));
  const faces = ShapeUtils.triangulateShape(vectors(outline), holes.map(vectors));
  const all = [...outline, ...holes.flat()];
  return faces.map(([a, b, c]) => (turn(all[a], all[b], all[c]) === way ? [a, b, c] : [a, c, b]));
}
