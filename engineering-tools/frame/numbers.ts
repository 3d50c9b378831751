const unwritable = (value: number): string => (Number.isNaN(value) ? '—' : value > 0 ? '∞' : '-∞');

/** A number with fixed decimals as results show it: never "-0", "∞" when infinite, "—" when there is none. */
export function fixed(value: number, decimals: number): string {
  if (!Number.isFinite(value)) return unwritable(value);
  const text = value.toFixed(decimals);
  return Number(text) === 0 ? text.replace('-', '') : text;
}

/** A number in its shortest form, without the traces that binary arithmetic leaves (902.5, not 902.5000000000001). */
export const shortest = (value: number): string =>
  Number.isFinite(value) ? String(Number(value.toPrecision(12))) : unwritable(value);
