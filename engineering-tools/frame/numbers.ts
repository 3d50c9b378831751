/** A number with fixed decimals as results show it: never "-0", "∞" when infinite, "—" when there is none. */
export function fixed(value: number, decimals: number): string {
  if (Number.isNaN(value)) return '—';
  if (!Number.isFinite(value)) return value > 0 ? '∞' : '-∞';
  const text = value.toFixed(decimals);
  return Number(text) === 0 ? text.replace('-', '') : text;
}
