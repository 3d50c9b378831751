// The ways in which the pages look values up in their tables. Tables are ascending.
import { clean } from './numbers.ts';

/** The first entry at or above the need, else the last. */
export function firstAtLeast(table: readonly number[], need: number): number;
export function firstAtLeast<T>(table: readonly T[], need: number, size: (entry: T) => number): T;
export function firstAtLeast<T>(table: readonly T[], need: number, size = (entry: T) => entry as number): T {
  const least = clean(need); // A trace above a rating must not ask for the next one.
  return table.find((entry) => size(entry) >= least) ?? table[table.length - 1];
}

/** The largest entry not above the limit; undefined when all are. */
export function largestNotAbove(table: readonly number[], limit: number): number | undefined {
  return table.findLast((entry) => entry <= limit);
}

/** The key nearest to a value. Of two equally near ones the first in the given order holds. */
export function nearest(keys: readonly number[], value: number): number {
  return keys.reduce((best, key) => (Math.abs(key - value) < Math.abs(best - value) ? key : best));
}
