// Boxes in the panel's space.
/** A box of the panel in metres: x along the width, y up, z along the depth with the front at `z1`. */
export interface SizeBox {
  x0: number;
  x1: number;
  y0: number;
  y1: number;
  z0: number;
  z1: number;
  /** Width, height and depth. */
  w: number;
  h: number;
  d: number;
}

type Ranges = Pick<SizeBox, 'x0' | 'x1' | 'y0' | 'y1' | 'z0' | 'z1'>;

/** The box over these ranges. */
export const boxOver = ({ x0, x1, y0, y1, z0, z1 }: Ranges): SizeBox => ({
  x0,
  x1,
  y0,
  y1,
  z0,
  z1,
  w: x1 - x0,
  h: y1 - y0,
  d: z1 - z0,
});

/** The smallest box that holds them all; null when there are none. */
export function unionOf(boxes: readonly SizeBox[]): SizeBox | null {
  if (boxes.length === 0) return null;
  const all: Ranges = { ...boxes[0] };
  for (const box of boxes) {
    all.x0 = Math.min(all.x0, box.x0);
    all.x1 = Math.max(all.x1, box.x1);
    all.y0 = Math.min(all.y0, box.y0);
    all.y1 = Math.max(all.y1, box.y1);
    all.z0 = Math.min(all.z0, box.z0);
    all.z1 = Math.max(all.z1, box.z1);
  }
  return boxOver(all);
}

/** The boxes that reach that share of the whole list's extent on some axis: a lifting eye never does. Else all. */
export function bigOf<Box extends SizeBox>(boxes: readonly Box[], share: number): readonly Box[] {
  const all = unionOf(boxes);
  if (!all) return boxes;
  const big = boxes.filter(({ w, h, d }) => w >= share * all.w || h >= share * all.h || d >= share * all.d);
  return big.length > 0 ? big : boxes;
}
