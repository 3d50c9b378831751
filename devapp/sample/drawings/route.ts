import type { XY } from './pen.ts';
import type { Port } from './symbols.ts';

/** How far a line leaves its terminals before it turns back. */
const STUB = 6;

interface End {
  x: number;
  y: number;
  down: boolean;
}

/** The side a wire leaves a terminal to, seen from its other end. */
function endOf({ x, y, side }: Port, other: Port, above: boolean): End {
  if (side === 'up' || side === 'down') return { x, y, down: side === 'down' };
  const down = other.y === y ? !above : other.y > y;
  return typeof side === 'string' ? { x, y, down } : { x: other.x, y, down };
}

/**
 * The line from one terminal to another, across and down only. `lane` moves its cross part: from the upper
 * terminal downwards, or with a minus sign from the lower one upwards.
 */
export function route(from: Port, to: Port, lane?: number): XY[] {
  const a = endOf(from, to, (lane ?? 0) < 0);
  const b = endOf(to, from, (lane ?? 0) < 0);
  if (!a.down && b.down) return route(to, from, lane).reverse();
  if (a.down === b.down) {
    const step = Math.abs(lane ?? STUB);
    const level = a.down ? Math.max(a.y, b.y) + step : Math.min(a.y, b.y) - step;
    return [
      [a.x, a.y],
      [a.x, level],
      [b.x, level],
      [b.x, b.y],
    ];
  }
  if (b.y < a.y) {
    const middle = (a.x + b.x) / 2;
    return [
      [a.x, a.y],
      [a.x, a.y + STUB],
      [middle, a.y + STUB],
      [middle, b.y - STUB],
      [b.x, b.y - STUB],
      [b.x, b.y],
    ];
  }
  if (Math.abs(a.x - b.x) < 0.01) {
    return [
      [a.x, a.y],
      [b.x, b.y],
    ];
  }
  const level = lane === undefined ? (a.y + b.y) / 2 : lane > 0 ? a.y + lane : b.y + lane;
  return [
    [a.x, a.y],
    [a.x, level],
    [b.x, level],
    [b.x, b.y],
  ];
}

/** Where lines of one potential branch: corners and ends that lines leave to three or more sides. */
export function junctions(lines: readonly { net: string; points: readonly XY[] }[]): XY[] {
  const found = new Map<string, XY>();
  for (const { net, points } of lines) {
    for (const [x, y] of points) {
      const sides = new Set<string>();
      for (const other of lines) {
        if (other.net !== net) continue;
        for (let i = 1; i < other.points.length; i++) {
          const [ax, ay] = other.points[i - 1]!;
          const [bx, by] = other.points[i]!;
          if (ax === bx && ax === x && Math.min(ay, by) <= y && y <= Math.max(ay, by)) {
            if (Math.min(ay, by) < y) sides.add('up');
            if (Math.max(ay, by) > y) sides.add('down');
          }
          if (ay === by && ay === y && Math.min(ax, bx) <= x && x <= Math.max(ax, bx)) {
            if (Math.min(ax, bx) < x) sides.add('left');
            if (Math.max(ax, bx) > x) sides.add('right');
          }
        }
      }
      if (sides.size > 2) found.set(`${x} ${y}`, [x, y]);
    }
  }
  return [...found.values()];
}
