// SVG path data as evenly spaced points. The browser's own `getPointAtLength` walks the whole path for every point,
// which takes minutes for an exported drawing.
import type { Point } from '../base/primitive.ts';
import { clamp } from '../base/values.ts';

export interface Outline {
  pts: Point[];
  closed: boolean;
}

/** In the path's own units. */
const SPACING = 1.5;
const MOST_STEPS = 400;

/** Curves are measured as so many straight pieces. */
const CURVE_PIECES = 64;

/** The arguments of each command: "x" and "y" are coordinates, "n" is another number and "f" a flag of one digit. */
const ARGUMENTS: Record<string, string> = {
  M: 'xy',
  L: 'xy',
  H: 'x',
  V: 'y',
  C: 'xyxyxy',
  S: 'xyxy',
  Q: 'xyxy',
  T: 'xy',
  A: 'nnnffxy',
  Z: '',
};

const COMMAND = /[\s,]*([a-df-z])/iy;
const NUMBER = /[\s,]*([+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?)/iy;
const FLAG = /[\s,]*([01])/y;

/** The commands of one subpath, up to its first fault. Further arguments repeat a command; those of a move draw lines. */
function* commandsOf(data: string): Generator<[letter: string, values: number[]]> {
  let position = 0;
  const take = (pattern: RegExp) => {
    pattern.lastIndex = position;
    const found = pattern.exec(data);
    if (found) position = pattern.lastIndex;
    return found?.[1];
  };
  for (let letter = take(COMMAND); letter; ) {
    const kinds: string | undefined = ARGUMENTS[letter.toUpperCase()];
    const values = [...(kinds ?? '')].map((kind) => Number(take(kind === 'f' ? FLAG : NUMBER)));
    if (kinds === undefined || !values.every(Number.isFinite)) return;
    yield [letter, values];
    letter = take(COMMAND) ?? (kinds && letter.replace('M', 'L').replace('m', 'l'));
  }
}

const between = ([ax, ay]: Point, [bx, by]: Point, t: number): Point => [
  ax + (bx - ax) * t,
  ay + (by - ay) * t,
];

const pieces = (at: (t: number) => Point) =>
  Array.from({ length: CURVE_PIECES }, (_, i) => at((i + 1) / CURVE_PIECES));

function bezierAt(controls: Point[], t: number): Point {
  if (controls.length === 1) return controls[0];
  const next = controls.slice(1).map((point, i) => between(controls[i], point, t));
  return bezierAt(next, t);
}

/** An elliptical arc, worked out in the space in which its ellipse is the unit circle. */
function arcPieces([x0, y0]: Point, [radiusX, radiusY, degrees, large, sweep, x1, y1]: number[]): Point[] {
  if (!radiusX || !radiusY || (x0 === x1 && y0 === y1)) return [[x1, y1]];
  const [cos, sin] = [Math.cos((degrees * Math.PI) / 180), Math.sin((degrees * Math.PI) / 180)];
  const [dx, dy] = [(x1 - x0) / 2, (y1 - y0) / 2];
  const [u, v] = [(cos * dx + sin * dy) / Math.abs(radiusX), (cos * dy - sin * dx) / Math.abs(radiusY)];
  // Radii too small for the chord grow until they span it.
  const growth = Math.max(1, Math.hypot(u, v));
  const [rx, ry] = [Math.abs(radiusX) * growth, Math.abs(radiusY) * growth];
  const smallHalf = Math.asin(Math.min(1, Math.hypot(u, v)));
  const turn = sweep ? 1 : -1;
  const half = turn * (large ? Math.PI - smallHalf : smallHalf);
  const first = Math.atan2(v, u) - (turn * Math.PI) / 2 - half;
  return pieces((t) => {
    const angle = first + 2 * half * t;
    const [a, b] = [rx * (Math.cos(angle) - Math.cos(first)), ry * (Math.sin(angle) - Math.sin(first))];
    return t === 1 ? [x1, y1] : [x0 + cos * a - sin * b, y0 + sin * a + cos * b];
  });
}

/** The corners of one subpath, curves cut into pieces. A relative move starts `from` there. */
function cornersOf(data: string, from: Point): Point[] {
  const corners: Point[] = [];
  /** The control points of the command before, which a smooth curve of the same degree mirrors. */
  let controls: Point[] = [];
  for (const [letter, given] of commandsOf(data)) {
    const at = corners.at(-1) ?? from;
    const name = letter.toUpperCase();
    const origin: Record<string, number> = letter === name ? {} : { x: at[0], y: at[1] };
    const values = given.map((value, i) => value + (origin[ARGUMENTS[name][i]] ?? 0));
    const points = values.flatMap((x, i): Point[] => (i % 2 ? [] : [[x, values[i + 1]]]));
    const mirrored = (count: number) =>
      controls.length === count ? between(controls[count - 2], at, 2) : at;
    if (name === 'S' || name === 'T') points.unshift(mirrored(points.length + 2));
    const curve = 'CSQT'.includes(name) ? [at, ...points] : [];
    controls = curve;
    if (curve.length) corners.push(...pieces((t) => bezierAt(curve, t)));
    else if (name === 'A') corners.push(...arcPieces(at, values));
    else if (name === 'H') corners.push([values[0], at[1]]);
    else if (name === 'V') corners.push([at[0], values[0]]);
    else corners.push(name === 'Z' ? corners[0] : points[0]);
  }
  return corners;
}

function evenlySpaced(corners: Point[]): Point[] {
  const reached = [0];
  for (const [i, [x, y]] of corners.slice(1).entries())
    reached.push(reached[i] + Math.hypot(x - corners[i][0], y - corners[i][1]));
  const length = reached[corners.length - 1];
  if (!length || !Number.isFinite(length)) return [corners[0], corners[0], corners[0]];
  const steps = clamp(Math.ceil(length / SPACING - 1e-9), 2, MOST_STEPS);
  let end = 1;
  return Array.from({ length: steps + 1 }, (_, step) => {
    const way = (length * step) / steps;
    while (end < corners.length - 1 && reached[end] < way) end++;
    const share = (way - reached[end - 1]) / (reached[end] - reached[end - 1]) || 0;
    return between(corners[end - 1], corners[end], Math.min(1, share));
  });
}

/** One outline for each part of the data that begins with a move and its two numbers. */
export function subpathsOf(data: string): Outline[] {
  let current: Point = [0, 0];
  return (data.match(/m[^m]*/gi) ?? []).flatMap((part) => {
    const corners = cornersOf(part, current);
    if (!corners.length) return [];
    current = corners[corners.length - 1];
    return { pts: evenlySpaced(corners), closed: /z$/i.test(part.trimEnd()) };
  });
}
