// What lies at a point of the view.
import type { Point } from '../../../../kit/geometry.ts';
import type { Axis } from './axis.ts';
import { buttonSize, filterAt } from './cell-marks.ts';
import type { Scene } from './scene.ts';

export type Hit =
  /** A merge's covered cells are answered as they are. */
  | { kind: 'cell' | 'filter'; r: number; c: number }
  /** An "edge" is the one at the end of `line`, which sizes it. */
  | { kind: 'header' | 'edge'; d: 'r' | 'c'; line: number }
  | { kind: 'corner' };

function headerHit(axis: Axis, d: 'r' | 'c', distance: number, slop: number): Hit {
  const offset = axis.inSheet(distance);
  const line = axis.lineAt(offset);
  const [from, to] = axis.spanOf([line, line]);
  // The middle of a thin line must still select it.
  const reach = Math.min(slop, (to - from) / 4);
  if (to - offset <= reach) return { kind: 'edge', d, line };
  if (offset - from < reach && from > 0) return { kind: 'edge', d, line: axis.lineAt(from - 1) };
  return { kind: 'header', d, line };
}

/** The point is from the view's top left corner; it and `slop` are device pixels. Null beyond the last line. */
export function hitIn(scene: Scene, point: Point, slop: number): Hit | null {
  const { x, y } = scene;
  const [left, top] = [x.inSheet(point.x), y.inSheet(point.y)];
  if (point.x < 0 || point.y < 0 || left >= x.total + slop || top >= y.total + slop) return null;
  if (point.x < x.head) return point.y < y.head ? { kind: 'corner' } : headerHit(y, 'r', point.y, slop);
  if (point.y < y.head) return headerHit(x, 'c', point.x, slop);

  const [r, c] = [y.lineAt(top), x.lineAt(left)];
  const reach = buttonSize(scene) + slop;
  const isOnButton = !!filterAt(scene, r, c) && x.edge(c + 1) - left <= reach && y.edge(r + 1) - top <= reach;
  return { kind: isOnButton ? 'filter' : 'cell', r, c };
}
