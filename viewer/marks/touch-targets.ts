// Invisible shapes that make marks large enough for a finger.
import { type Drawn, drawn } from '../kit/markup.ts';
import { r2 } from './geometry.ts';

/** Half the least size of what a finger has to hit, in screen px. */
export const HIT_PX = 22;

/** An invisible circle that takes touches, at any zoom no smaller than a fingertip. */
export function target(x: number, y: number, radius: number, scale: number): Drawn {
  return drawn`<circle class="mk-hit" cx="${r2(x)}" cy="${r2(y)}" r="${r2(Math.max(radius, HIT_PX / scale))}" fill="none" pointer-events="all"/>`;
}
