/** Work of which only the latest counts: a load, a search, a wait. */
export interface Latest {
  /** Starts anew, which voids everything started before. The answer tells whether this start is still the latest. */
  begin(): () => boolean;
  /** Voids what is under way without starting anew. */
  drop(): void;
}

/**
 * Lets late answers notice that they came too late:
 *
 *     const current = loads.begin();
 *     const answer = await bridge.call(…);
 *     if (!current()) return;
 */
export function latest(): Latest {
  let number = 0;
  return {
    begin() {
      const mine = ++number;
      return () => mine === number;
    },
    drop() {
      number++;
    },
  };
}
