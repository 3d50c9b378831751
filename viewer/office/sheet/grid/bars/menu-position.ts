// Where a menu goes: beside what opened it, and wholly on the screen.
import type { Box } from '../../../../codoc/grid.ts';
import { clamp } from '../../../../kit/geometry.ts';

type Size = Pick<Box, 'width' | 'height'>;

const MARGIN = 6;
/** In less room than this a menu rather covers its button. */
const LEAST_HEIGHT = 264;

/** Below the anchor, else above it, else over it. A menu that gets less than its own height scrolls. */
export function placeMenu(anchor: Box, menu: Size, room: Size): Omit<Box, 'width'> {
  const left = clamp(anchor.left, MARGIN, Math.max(MARGIN, room.width - MARGIN - menu.width));
  const bottom = anchor.top + anchor.height;
  const [above, below] = [Math.min(anchor.top, room.height - MARGIN) - MARGIN, room.height - MARGIN - bottom];
  const isButton = anchor.height > 0;
  const needed = isButton ? Math.min(menu.height, Math.max(above, below, LEAST_HEIGHT)) : menu.height;
  if (needed <= below) return { left, top: bottom, height: needed };
  if (needed <= above) return { left, top: MARGIN + above - needed, height: needed };
  const height = Math.min(menu.height, room.height - 2 * MARGIN);
  return { left, top: room.height - MARGIN - height, height };
}
