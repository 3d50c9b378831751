// Readers of values that come as JSON from outside, such as the app's answers: a field may be missing, of another kind,
// or a number written as text.

export type Fields = Record<string, unknown>;

export const isRecord = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Anything that is not a finite number counts as 0. */
export const numberOf = (value: unknown): number =>
  typeof value !== 'object' && Number.isFinite(Number(value)) ? Number(value) : 0;

/** Anything but a text or a number counts as an empty text. */
export const textOf = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const recordsOf = (value: unknown): Fields[] => listOf(value).filter(isRecord);
