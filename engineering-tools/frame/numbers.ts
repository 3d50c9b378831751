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
