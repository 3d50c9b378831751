// Sums, maxima and groups of the lists that plans are made of.

export function sumOf<Item>(items: readonly Item[], measure: (item: Item) => number): number {
  return items.reduce((sum, item) => sum + measure(item), 0);
}

/** The largest measure; 0 for an empty list. */
export function largestOf<Item>(items: readonly Item[], measure: (item: Item) => number): number {
  return items.reduce((largest, item) => Math.max(largest, measure(item)), 0);
}

/** The width that a device takes in a row, with the clear space at its sides. Quarter-turned, that is a height. */
export const spanOf = ({ w, sL, sR }: { w: number; sL: number; sR: number }) => w + sL + sR;

/** The groups come in the order of their first members. */
export function groupBy<Item, Key>(items: Iterable<Item>, keyOf: (item: Item) => Key): Map<Key, Item[]> {
  const groups = new Map<Key, Item[]>();
  for (const item of items) {
    const key = keyOf(item);
    const group = groups.get(key) ?? [];
    group.push(item);
    groups.set(key, group);
  }
  return groups;
}
