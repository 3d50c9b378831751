// How the screen reads and rounds numbers. A half always goes up, towards the larger number, as `Math.round` does.

/** The value as a number; anything that is not a finite number counts as 0. */
export const num = (value: unknown): number =>
  typeof value !== 'object' && Number.isFinite(Number(value)) ? Number(value) : 0;

/** Rounded to one decimal. */
export const r1 = (value: number): number => Math.round(value * 10) / 10;

/** A distance to a centre as it is shown: one decimal, without a trailing zero. */
export const mmC = (value: number): string => String(r1(value));
