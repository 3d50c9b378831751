// Which link a tap means. Pure.
import { type Box, distanceToBox, type Point } from '../../kit/geometry.ts';

/**
 * The link that a tap means: the nearest within `reach`, and of several the smallest, since a link inside another one
 * could not be tapped otherwise.
 */
export function linkUnder<L extends { r: Box }>(links: readonly L[], point: Point, reach: number): L | null {
  const area = ({ r: [x1, y1, x2, y2] }: L) => (x2 - x1) * (y2 - y1);
  const [best] = links
    .map((link) => ({ link, away: distanceToBox(point, link.r) }))
    .filter(({ away }) => away <= reach)
    .sort((a, b) => a.away - b.away || area(a.link) - area(b.link));
  return best?.link ?? null;
}
