// What a number field accepts, and the words for a value that it does not.

/** What a quantity can be. Wider than a field's `min` and `max`, which only guide the spinner. */
export interface Limits {
  /** A small positive number unless told: most quantities cannot be negative. */
  least?: number;
  most?: number;
  /** The field has no default, so it cannot be empty. */
  needed?: boolean;
  /** 0 is refused. Elsewhere it is a value, or stands for the field's default. */
  nonZero?: boolean;
}

const LEAST = 0.001;
const MOST = 1_000_000;

/** What is wrong with a value, to follow the field's name; undefined when nothing is. An empty field is NaN. */
export function objection(value: number, limits: Limits, unit = ''): string | undefined {
  const { least = LEAST, most = MOST, needed = false, nonZero = false } = limits;
  if (Number.isNaN(value)) return needed ? 'needs a value.' : undefined;
  if (value === 0 ? !nonZero : value >= least && value <= most) return undefined;
  if (value < 0 && least > 0) return 'cannot be negative.';
  return `must be between ${least} and ${`${most} ${unit}`.trim()}.`;
}
