import { cross, distance, dot, minus, plus, unit } from '../../../viewer/scene/vectors.ts';
import type { Bar, Box, Point } from '../description.ts';
import { circle, type Flat, rect, Solid } from './solid.ts';

const AXES = ['x', 'y', 'z'] as const;

const directionFrom = (from: Point, to: Point) => unit(minus(to, from), 1e-12, [0, 0, 0]);

/** The middle line with its corners rounded, as a bending machine leaves them. */
function bent(points: readonly Point[], thick: number): Point[] {
  return points.flatMap((corner, i): Point[] => {
    if (i === 0 || i === points.length - 1) return [corner];
    const reach = Math.min(
      1.6 * thick,
      distance(points[i - 1], corner) / 2.2,
      distance(points[i + 1], corner) / 2.2,
    );
    const [a, b] = [points[i - 1], points[i + 1]].map((next) => directionFrom(corner, next));
    // A quarter circle that touches both legs.
    return [0, 1, 2, 3, 4].map((step) => {
      const turn = (step / 4) * (Math.PI / 2);
      return plus(plus(corner, a, reach * (1 - Math.sin(turn))), b, reach * (1 - Math.cos(turn)));
    });
  });
}

/** Bolt holes of a bar as places along it, from each end. */
function holesOf(width: number, length: number): { r: number; from: number[]; across: number[] } {
  const r = width < 25 ? 3.3 : width < 50 ? 5.5 : 6.75;
  const across = width >= 60 ? [-width / 4, width / 4] : [0];
  const first = width >= 60 ? 20 : Math.max(2.6 * r, 12);
  return { r, from: length > 3 * first ? [first] : [], across };
}

/**
 * A copper bar, bent along its points with bolt holes at its ends, drawn from the corner of `box`. Its volume is
 * that of the developed bar but for the holes.
 */
export function drawBar({ points, width, thick, across }: Bar, box: Box): Solid {
  const solid = new Solid();
  const line = bent(points, thick).map((p) => minus(p, [box.x, box.y, box.z]));
  const wide = AXES.map((axis) => (axis === across ? 1 : 0)) as unknown as Point;
  const ways = line.slice(1).map((p, i) => directionFrom(line[i], p));
  const { r, from, across: rows } = holesOf(width, distance(line[1], line[0]));
  const surface = { points: [] as number[], corners: [] as number[] };
  solid.surfaces.set('copper', surface);
  ways.forEach((way, i) => {
    const length = distance(line[i + 1], line[i]);
    const up = cross(way, wide);
    // How much further the bar's upper face reaches than its middle line, where it meets the next piece.
    const mitre = (other: Point | undefined) =>
      other ? (-dot(up, other) / (1 + dot(way, other))) * (thick / 2) : 0;
    const [start, end] = [mitre(ways[i - 1]), mitre(ways[i + 1])];
    const holes: Flat[][] = [];
    if (i === 0) for (const s of from) for (const a of rows) holes.push(circle(s, a, r, 14));
    if (i === ways.length - 1) {
      const last = holesOf(width, length);
      for (const s of last.from) for (const a of rows) holes.push(circle(length - s, a, r, 14));
    }
    const piece = new Solid().sheet('copper', 'z', 0, 1, rect(0, -width / 2, length, width), holes);
    const { points: flat, corners } = piece.surfaces.get('copper')!;
    const first = surface.points.length / 3;
    for (let at = 0; at < flat.length; at += 3) {
      const level = flat[at + 2] ? 1 : -1;
      const s = flat[at] === 0 ? level * start : flat[at] === length ? length + level * end : flat[at];
      const place = plus(plus(plus(line[i], way, s), wide, flat[at + 1]), up, (level * thick) / 2);
      surface.points.push(...place);
    }
    // Pieces that meet have no faces between them.
    const joints = [...(i > 0 ? [0] : []), ...(i < ways.length - 1 ? [length] : [])];
    for (let at = 0; at < corners.length; at += 3) {
      const face = corners.slice(at, at + 3);
      const inside = joints.some((joint) => face.every((corner) => flat[corner * 3] === joint));
      if (!inside) surface.corners.push(...face.map((corner) => corner + first));
    }
  });
  return solid;
}
