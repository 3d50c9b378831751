/**
 * Typed decimals leave traces (1.1 × 500 is 550.0000000000001): a need that exceeds a size by less than
 * this share counts as equal to it, so that rounding alone never picks the next size.
 */
const SLACK = 1e-9;

/** Whether `size` covers `need`. */
export const covers = (size: number, need: number): boolean => size >= need - Math.abs(need) * SLACK;

/** The first size of an ascending table that covers the need; the last one when none does. */
export function nextSize(table: readonly number[], need: number): number {
  return table.find((size) => covers(size, need)) ?? table[table.length - 1]!;
}

/** The size nearest to the wish; the smaller one on a tie. */
export function nearestSize(table: readonly number[], wish: number): number {
  return table.reduce((best, size) => (Math.abs(size - wish) < Math.abs(best - wish) ? size : best));
}

/** The next whole number, where a whole number stays itself whatever rounding did to it. */
export const roundUp = (value: number): number => Math.ceil(value - Math.abs(value) * SLACK);
