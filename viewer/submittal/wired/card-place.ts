// Where the wire card stands. All in px of the window.
import { type Box, clamp, overlap, type Point } from '../../kit/geometry.ts';

interface Size {
  readonly width: number;
  readonly height: number;
}

/** The least distance from the edges, and how much of a dragged card stays in the window. */
const EDGE = 8;
const KEPT = 80;

export const cardWidth = (windowWidth: number): number => Math.min(360, windowWidth - 2 * EDGE);

/** A card that is short of room scrolls inside, but is never lower than this. */
const LEAST_HEIGHT = 160;

interface Place {
  left: number;
  top: number;
  maxHeight: number;
}

/**
 * The place of a card that opens: in the middle, below `from` if it fits there. Where that would cover its wire, it
 * stands below, above or beside the wire; of a wire too long for that, the place that was tapped stays free.
 */
export function placed(card: Size, from: number, window: Size, about?: { wire: Box; tap: Box }): Place {
  const { width, height } = card;
  const left = Math.max(EDGE, Math.round((window.width - width) / 2));
  const top = Math.max(EDGE, Math.min(from, window.height - height - EDGE));
  const usual = { left, top, maxHeight: Math.max(LEAST_HEIGHT, window.height - top - EDGE) };
  if (!about) return usual;

  const below = ([, , , bottom]: Box): Place => {
    const top = Math.ceil(bottom + EDGE);
    return { left, top, maxHeight: window.height - top - EDGE };
  };
  const above = ([, top]: Box): Place => {
    const maxHeight = Math.floor(top - 2 * EDGE);
    return { left, top: EDGE + Math.max(0, Math.floor(maxHeight - height)), maxHeight };
  };
  const sides = [EDGE, Math.max(EDGE, window.width - width - EDGE)].map((left) => ({ ...usual, left }));
  const whole = Math.min(height, window.height - 2 * EDGE);

  for (const box of [about.wire, about.tap]) {
    const free = [usual, below(box), above(box), ...sides].find(
      ({ left, top, maxHeight }) =>
        maxHeight >= whole && !overlap(box, [left, top, left + width, top + whole]),
    );
    if (free) return free;
  }
  const [under, over] = [below(about.tap), above(about.tap)];
  const roomier = under.maxHeight >= over.maxHeight ? under : over;
  return roomier.maxHeight >= LEAST_HEIGHT
    ? roomier
    : sides[about.tap[0] > window.width - about.tap[2] ? 0 : 1];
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
