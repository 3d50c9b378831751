// Readers and writers of loose values. The server sends numbers as texts and leaves members out: none of these throws.

/** A number as the server may send it. */
export type Numeric = number | string | null;

/** The value's text; empty for null and undefined. */
export function str(value: unknown): string {
  if (typeof value === 'string') return value;
  try {
    return String(value ?? '');
  } catch {
    return ''; // JSON can make an object whose `toString` is no function.
  }
}

export function up(value: unknown): string {
  return str(value).toUpperCase();
}

/** Where the limits cross, as stored rules can make them, the lower one wins. In the kit's `clamp` the upper one does. */
export function clamp(value: number, low: number, high: number): number {
  return Math.max(low, Math.min(high, value));
}

/** A flag of the server: true, 1, "1" or "true". */
export function yes(value: unknown): boolean {
  return value === true || value === 1 || value === '1' || value === 'true';
}

/** The finite number that a value is, or that its text begins with ("63A" is 63). */
export function num(value: unknown, otherwise = 0): number {
  const read = typeof value === 'string' ? Number.parseFloat(value) : value;
  return typeof read === 'number' && Number.isFinite(read) ? read : otherwise;
}

/** The whole number that a value begins with ("2.9" is 2). */
export function int(value: unknown, otherwise = 0): number {
  const read = typeof value === 'number' ? Math.trunc(value) : Number.parseInt(str(value), 10);
  return Number.isFinite(read) ? read + 0 : otherwise; // + 0 turns −0 into 0
}

/** Rounded to hundredths, halves upward. Never −0, which JSON would not carry. */
export function r2(value: number): number {
  return Math.round(value * 100) / 100 + 0;
}

/** Rounded to four decimals: fractions and signed angles. */
export function r4(value: number): number {
  return Math.round(value * 10000) / 10000 + 0;
}

export function isObj(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** A table's own entry: a key from outside, such as "constructor", finds nothing inherited. */
export function own<T>(table: Readonly<Record<string, T>> | null | undefined, key: string): T | undefined {
  return table && Object.hasOwn(table, key) ? table[key] : undefined;
}

/** A deep copy of what JSON carries. */
export function clone<T>(value: T): T {
  const text = JSON.stringify(value);
  return text && JSON.parse(text);
}

/**
 * Whether a stored value says what was sent. A server may give an object's members another order, and store an empty
 * object as an empty list.
 */
export function sameJson(stored: unknown, sent: unknown): boolean {
  if (typeof stored !== 'object' || typeof sent !== 'object' || !stored || !sent) return stored === sent;
  const [one, other] = [stored, sent] as Record<string, unknown>[];
  const keys = new Set([...Object.keys(one), ...Object.keys(other)]);
  return [...keys].every((key) => sameJson(own(one, key), own(other, key)));
}

/** A copy of `base` with `over` laid on it: objects merge level by level, anything else replaces whole. */
export function deepMerge<T extends object>(base: T, over: unknown): T {
  const merged: Record<string, unknown> = isObj(base) ? clone(base) : {};
  for (const [key, value] of Object.entries(isObj(over) ? over : {})) {
    if (value === undefined || typeof value === 'function' || key === '__proto__') continue;
    const under = own(merged, key);
    merged[key] = isObj(under) && isObj(value) ? deepMerge(under, value) : clone(value);
  }
  return merged as T;
}

/** Copies the fields of `source` onto `target`, and answers it. */
export function ext<T extends object, S extends object>(target: T, source?: S | null): T & S {
  return Object.assign(target, source);
}

const REFERENCES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

/** Markup signs, and whatever XML does not allow. With the `u` flag a surrogate matches only without its other half. */
const NOT_XML_TEXT = /[&<>"']|[^\t\n\r\u0020-\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/gu;

/** A text for an SVG attribute or element. One forbidden character would keep the whole picture from loading. */
export function escXml(value: unknown): string {
  return str(value).replace(NOT_XML_TEXT, (sign) => REFERENCES[sign] ?? (isSurrogate(sign) ? '\ufffd' : ''));
}

const isSurrogate = (unit: string) => unit >= '\ud800' && unit <= '\udfff';

/** The first `count` UTF-16 units of a text, one fewer where that would split a surrogate pair. */
export function head(text: string, count: number): string {
  const splitsPair = count > 0 && (text.codePointAt(count - 1) ?? 0) > 0xffff;
  return text.slice(0, Math.max(0, splitsPair ? count - 1 : count));
}

/** The text, shortened to `count` characters that end in "…" when it is longer. */
export function cut(value: unknown, count: number): string {
  const text = str(value);
  return text.length > count ? `${head(text, count - 1)}…` : text;
}
