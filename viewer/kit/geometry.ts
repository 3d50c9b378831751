// Plane geometry of pages and screens: y runs down, so positive turns are clockwise to the eye.

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** Left, top, right, bottom, with left ≤ right and top ≤ bottom. */
export type Box = readonly [x1: number, y1: number, x2: number, y2: number];

export function clamp(value: number, low: number, high: number): number {
  return Math.min(high, Math.max(low, value));
}

/** Where a pointer, mouse or touch event happened in the window. */
export function clientPoint({ clientX, clientY }: { clientX: number; clientY: number }): Point {
  return { x: clientX, y: clientY };
}

export function midpoint(a: Point, b: Point): Point {
  return { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 };
}

/** Length of the straight line between two points. */
export function straight(a: Point, b: Point): number {
  return Math.hypot(b.x - a.x, b.y - a.y);
}

/** Way across plus way down between two points: how the travel of a finger is measured. */
export function summed(a: Point, b: Point): number {
  return Math.abs(b.x - a.x) + Math.abs(b.y - a.y);
}

/** The box with these two opposite corners, given in any order. */
export function boxOf(ax: number, ay: number, bx: number, by: number): Box {
  return [Math.min(ax, bx), Math.min(ay, by), Math.max(ax, bx), Math.max(ay, by)];
}

/** The smallest box around all of these; null when there are none. */
export function boxAround(boxes: readonly Box[]): Box | null {
  const [first, ...others] = boxes;
  if (!first) return null;
  return others.reduce<Box>(
    (a, b) => [Math.min(a[0], b[0]), Math.min(a[1], b[1]), Math.max(a[2], b[2]), Math.max(a[3], b[3])],
    first,
  );
}

/** The two boxes share more than an edge. */
export function overlap(a: Box, b: Box): boolean {
  return a[0] < b[2] && b[0] < a[2] && a[1] < b[3] && b[1] < a[3];
}

/** A whole number of degrees brought to 0, 90, 180 or 270. */
export function quarter(degrees: number): 0 | 90 | 180 | 270 {
  return ((((Math.round(degrees / 90) % 4) + 4) % 4) * 90) as 0 | 90 | 180 | 270;
}

/** The point turned clockwise about the origin by a quarter turn or several, without rounding errors. */
export function rotXY({ x, y }: Point, degrees: number): Point {
  switch (quarter(degrees)) {
    case 0:
      return { x, y };
    case 90:
      return { x: 0 - y, y: x };
    case 180:
      return { x: 0 - x, y: 0 - y };
    case 270:
      return { x: y, y: 0 - x };
  }
}

/** Distance from a point to the nearest edge or corner of a box; 0 inside. */
export function distanceToBox({ x, y }: Point, [x1, y1, x2, y2]: Box): number {
  return Math.hypot(Math.max(x1 - x, 0, x - x2), Math.max(y1 - y, 0, y - y2));
}

/** Distance from a point to the segment from a to b, which may have no length. */
export function distanceToSegment(p: Point, a: Point, b: Point): number {
  const dx = b.x - a.x;
  const dy = b.y - a.y;
  const square = dx * dx + dy * dy;
  const along = square ? clamp(((p.x - a.x) * dx + (p.y - a.y) * dy) / square, 0, 1) : 0;
  return Math.hypot(p.x - a.x - along * dx, p.y - a.y - along * dy);
}

/** Distance between the segments from a to b and from c to d; 0 where they cross. */
export function distanceBetween(a: Point, b: Point, c: Point, d: Point): number {
  const side = (p: Point, from: Point, to: Point) =>
    Math.sign((to.x - from.x) * (p.y - from.y) - (to.y - from.y) * (p.x - from.x));
  if (side(a, c, d) * side(b, c, d) < 0 && side(c, a, b) * side(d, a, b) < 0) return 0;
  return Math.min(
    distanceToSegment(a, c, d),
    distanceToSegment(b, c, d),
    distanceToSegment(c, a, b),
    distanceToSegment(d, a, b),
  );
}

/** The point lies inside the closed line through these corners. */
export function encloses(corners: readonly Point[], { x, y }: Point): boolean {
  return corners.reduce((inside, a, i) => {
    const b = corners.at(i - 1)!;
    const crossed = a.y > y !== b.y > y && x < a.x + ((y - a.y) * (b.x - a.x)) / (b.y - a.y);
    return inside !== crossed;
  }, false);
}

/** The part of the way from a to b that lies in a box; null when none does. */
export function partWithin(a: Point, b: Point, [left, top, right, bottom]: Box): [Point, Point] | null {
  let [from, to] = [0, 1];
  for (const [start, way, low, high] of [
    [a.x, b.x - a.x, left, right],
    [a.y, b.y - a.y, top, bottom],
  ]) {
    if (way === 0 && (start < low || start > high)) return null;
    if (way === 0) continue;
    const [enters, leaves] = [(low - start) / way, (high - start) / way].sort((one, other) => one - other);
    from = Math.max(from, enters);
    to = Math.min(to, leaves);
  }
  const at = (share: number) => ({ x: a.x + share * (b.x - a.x), y: a.y + share * (b.y - a.y) });
  return from <= to ? [at(from), at(to)] : null;
}
