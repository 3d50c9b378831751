// Two fingers on the content: the place under them stays under them.
import { clamp, midpoint, type Point, straight } from '../../kit/geometry.ts';
import { ZMAX, ZMIN } from '../pages/column.ts';

export interface Pinch {
  /** Distance of the fingers at the start, in px. */
  d0: number;
  /** The middle between them now, in px of the reading area. */
  f: Point;
  /** The place that was under it at the start, in content px. */
  c0: Point;
  /** How much the fingers have spread since. */
  s: number;
  /** The scroll position, which stays while the pinch runs. */
  scroll: Point;
}

/** A pinch that begins with the fingers at `a` and `b`, in px of the reading area. */
export function pinchOf(a: Point, b: Point, scroll: Point): Pinch {
  const f = midpoint(a, b);
  const c0 = { x: scroll.x + f.x, y: scroll.y + f.y };
  return { d0: Math.max(10, straight(a, b)), f, c0, s: 1, scroll };
}

/** The pinch after its fingers moved, kept within the zoom limits. */
export function pinched(pinch: Pinch, a: Point, b: Point, zoom: number): Pinch {
  return { ...pinch, f: midpoint(a, b), s: clamp(straight(a, b) / pinch.d0, ZMIN / zoom, ZMAX / zoom) };
}

/** The transform that shows the content as the fingers hold it. */
export function transformOf({ f, c0, s, scroll }: Pinch): string {
  const x = f.x + scroll.x - s * c0.x;
  const y = f.y + scroll.y - s * c0.y;
  return `translate(${x.toFixed(2)}px, ${y.toFixed(2)}px) scale(${s.toFixed(4)})`;
}
