const unwritable = (value: number): string => (Number.isNaN(value) ? '—' : value > 0 ? '∞' : '-∞');

/** Fixed decimals; a value that lies exactly between two goes to the even one, as ISO 80000-1 has it. */
function rounded(value: number, decimals: number): string {
  // Most values lie nowhere near a half, and thirty more decimals are slow to write.
  if (Math.abs(((Math.abs(value) * 10 ** decimals) % 1) - 0.5) > 0.01) return value.toFixed(decimals);
  const [, between] = value.toFixed(decimals + 30).match(/(\d)\.?50{29}$/) ?? [];
  const up = value.toFixed(decimals);
  if (between === undefined || Number(between) % 2 === 1) return up;
  return (value - Math.sign(value) * 10 ** -(decimals + 1)).toFixed(decimals);
}

/** A number with fixed decimals as results show it: never "-0", "∞" when infinite, "—" when there is none. */
export function fixed(value: number, decimals: number): string {
  if (!Number.isFinite(value)) return unwritable(value);
  const text = rounded(value, decimals);
  return Number(text) === 0 ? text.replace('-', '') : text;
}

/** A computed number without the traces that binary arithmetic leaves: 902.5, not 902.5000000000001. */
export const clean = (value: number): number => Number(value.toPrecision(12));

/** A number in its shortest form. */
export const shortest = (value: number): string =>
  Number.isFinite(value) ? String(clean(value)) : unwritable(value);

const DIGIT = /[٠-٩۰-۹]/g;

/**
 * A number as people type or paste it, in Latin digits and with a decimal point. A comma before exactly three digits
 * separates thousands, unless nothing but 0 stands before it: 10,000 is 10000, and 0,125 is 0.125.
 */
export function plainNumber(text: string): string {
  const without = (separator: string) => (_: string, first: string, groups: string) =>
    first + groups.replaceAll(separator, '');
  return text
    .replace(DIGIT, (digit) => String(digit.charCodeAt(0) & 15))
    .replace(/٬/g, '')
    .replace(/٫/g, '.')
    .replace(/،/g, ',')
    .replace(/([1-9]\d*)((?:\.\d{3})+)(?=,)/, without('.'))
    .replace(/([1-9]\d*)((?:,\d{3})+)(?!\d)/, without(','))
    .replace(/,/g, '.');
}
