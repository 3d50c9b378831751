// The longest run of things that stand in their order already: the others have to move.

/**
 * The indexes of the longest rising run of these numbers, which all differ. Of several, the one that ends first; its
 * members too stand as early as they can.
 */
export function longestRun(places: readonly number[]): number[] {
  // By length: where the runs of that length end. Their numbers fall, so the last one is the easiest to go on from.
  const ends: number[][] = [];
  const previous = places.map((place, i) => {
    const length = ends.findLastIndex((run) => places[run.at(-1)!]! < place) + 1;
    (ends[length] ??= []).push(i);
    return length ? ends[length - 1]!.find((end) => places[end]! < place)! : -1;
  });
  const run: number[] = [];
  for (let i = ends.at(-1)?.[0] ?? -1; i >= 0; i = previous[i]!) run.unshift(i);
  return run;
}
