// How the screen rounds numbers. A half always goes up, towards the larger number, as `Math.round` does.

/** Rounded to one decimal. */
export const r1 = (value: number): number => Math.round(value * 10) / 10;

/** A distance to a centre as it is shown: one decimal, without a trailing zero. */
export const mmC = (value: number): string => String(r1(value));
