// How live editing compares and copies values, and the colours of people.

/** The value as text, the same on every screen and on the server: two values are equal when their texts are. */
export function stable(value: unknown): string {
  if (typeof value === 'string') return JSON.stringify(value);
  if (typeof value !== 'object' || value === null) return JSON.stringify(value) ?? 'null';
  let text = '';
  if (Array.isArray(value)) {
    for (let i = 0; i < value.length; i++) text += i > 0 ? `,${stable(value[i])}` : stable(value[i]);
    return `[${text}]`;
  }
  const members = value as Record<string, unknown>;
  for (const key of Object.keys(members).sort()) {
    const member = members[key];
    if (member !== undefined) text += `${text && ','}${JSON.stringify(key)}:${stable(member)}`;
  }
  return `{${text}}`;
}

/** Whether the texts of two values are equal, found out without making them. */
export function isSame(a: unknown, b: unknown): boolean {
  if (a === b || (a ?? null) === (b ?? null)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return false;
  if (Array.isArray(a) || Array.isArray(b))
    return (
      Array.isArray(a) && Array.isArray(b) && a.length === b.length && a.every((one, i) => isSame(one, b[i]))
    );
  const [first, second] = [a as Record<string, unknown>, b as Record<string, unknown>];
  for (const key in second) if (second[key] !== undefined && first[key] === undefined) return false;
  for (const key in first)
    if (first[key] !== undefined && (second[key] === undefined || !isSame(first[key], second[key])))
      return false;
  return true;
}

/** A copy that shares nothing with the value. Both are plain JSON. */
export const clone = <Value>(value: Value): Value =>
  value === undefined || value === null ? value : JSON.parse(JSON.stringify(value));

/** The whole number that a value's text begins with, else 0. A row of 400 digits is no number either. */
export function whole(value: unknown): number {
  const number = Number.parseInt(String(value), 10);
  return Number.isFinite(number) ? number : 0;
}

export const PALETTE = [
  '#1f6feb',
  '#d1242f',
  '#1a7f37',
  '#8250df',
  '#bf8700',
  '#0e8a92',
  '#cf222e',
  '#6e40c9',
  '#b35900',
  '#0969da',
] as const;

/** A person's colour, by the employee's id. */
export const color = (eid: unknown): string => PALETTE[Math.abs(whole(eid)) % PALETTE.length]!;
