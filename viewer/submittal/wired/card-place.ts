// Where the wire card stands. All in px of the window.
import { clamp, type Point } from '../../kit/geometry.ts';

interface Size {
  readonly width: number;
  readonly height: number;
}

/** The least distance from the edges, and how much of a dragged card stays in the window. */
const EDGE = 8;
const KEPT = 80;

export const cardWidth = (windowWidth: number): number => Math.min(360, windowWidth - 2 * EDGE);

/** The place of a card that opens: in the middle, below `from` if it fits there. */
export function placed({ width, height }: Size, from: number, window: Size) {
  const top = Math.max(EDGE, Math.min(from, window.height - height - EDGE));
  return {
    left: Math.max(EDGE, Math.round((window.width - width) / 2)),
    top,
    maxHeight: Math.max(160, window.height - top - EDGE),
  };
}

/** A card held by a pointer: where in the card it took hold. */
export interface Grip extends Size, Point {
  id: number;
}

/** The place of a card that is dragged; enough of it stays in the window to take it back. */
export function dragged({ x, y, width, height }: Grip, pointer: Point, window: Size) {
  return {
    left: Math.round(clamp(pointer.x - x, EDGE - width + KEPT, window.width - KEPT)),
    top: Math.round(clamp(pointer.y - y, EDGE, window.height - Math.min(height, KEPT))),
  };
}
