// Which labels are shown where they crowd.

/** A label's middle and size, px, and the part that it belongs to. */
export interface LabelBox {
  owner: string;
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Labels may share this much of their blank rims, px. */
const RIM = 2;

const overlap = (a: LabelBox, b: LabelBox): boolean =>
  Math.abs(a.x - b.x) < (a.width + b.width) / 2 - RIM &&
  Math.abs(a.y - b.y) < (a.height + b.height) / 2 - RIM;

/**
 * The owners whose labels can be read whole; the earlier one wins. A part's tag and rating stay or go together, so that
 * no rating stands under a neighbour's tag.
 */
export function readable(boxes: readonly LabelBox[]): Set<string> {
  const byOwner = new Map<string, LabelBox[]>();
  for (const box of boxes) byOwner.set(box.owner, [...(byOwner.get(box.owner) ?? []), box]);
  const taken: LabelBox[] = [];
  for (const own of byOwner.values())
    if (!own.some((box) => taken.some((other) => overlap(box, other)))) taken.push(...own);
  return new Set(taken.map(({ owner }) => owner));
}
