/** Standard capacitor step sizes, kVAR. */
export const STD_KVAR: readonly number[] = [5, 7.5, 10, 12.5, 15, 20, 25, 30, 40, 50, 60, 75, 100];

/** Harmonic orders that a capacitor bank may resonate with. */
export const HARMONIC_ORDERS = [5, 7, 11, 13] as const;

export type HarmonicOrder = (typeof HARMONIC_ORDERS)[number];
