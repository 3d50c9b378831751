// Where a guide's circle and bubble stand. Pure.
import { clamp } from '../kit/geometry.ts';

/** A box on the screen, in CSS pixels. */
export interface Area {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** What is left undimmed around the circled element. */
export interface Spot extends Area {
  radius: number;
}

/** The part of the page that can be seen; the keyboard covers its lower end. */
export interface Sight {
  width: number;
  height: number;
  keyboard: number;
}

/** Room between the element and the ring. */
const PAD = 8;
/** Room between the ring and the bubble. */
const GAP = 14;
/** Room between the bubble and the edges of the window. */
const MARGIN = 12;

/** The spot around an element, in whole pixels: a circle when the element is nearly square, else a rounded box. */
export function spotAround(target: Area): Spot {
  let width = target.width + 2 * PAD;
  let height = target.height + 2 * PAD;
  let radius = 14;
  const longer = Math.max(target.width, target.height);
  if (longer / Math.max(1, Math.min(target.width, target.height)) < 1.6) {
    width = height = Math.max(width, height);
    radius = width / 2;
  }
  return {
    left: Math.round(target.left + target.width / 2 - width / 2),
    top: Math.round(target.top + target.height / 2 - height / 2),
    width: Math.round(width),
    height: Math.round(height),
    radius: Math.round(radius),
  };
}

/** How wide the bubble is in a window of this width. */
export const bubbleWidth = (windowWidth: number): number => Math.min(380, windowWidth - 2 * MARGIN);

/** Where the bubble's top left corner goes: under the spot if it fits, else over it, else where most room is. */
export function placeBubble(
  bubble: { width: number; height: number },
  spot: Spot,
  sight: Sight,
): { left: number; top: number } {
  const bottom = spot.top + spot.height;
  const below = bottom + GAP;
  const above = spot.top - GAP - bubble.height;
  const lowest = sight.height - sight.keyboard - MARGIN - bubble.height;

  let top = MARGIN;
  if (below <= lowest) top = below;
  else if (above >= MARGIN) top = above;
  else if (sight.height - sight.keyboard - bottom > spot.top) top = lowest;

  const left = spot.left + spot.width / 2 - bubble.width / 2;
  return {
    left: clamp(left, MARGIN, sight.width - bubble.width - MARGIN),
    top: clamp(top, MARGIN, Math.max(MARGIN, lowest)),
  };
}
