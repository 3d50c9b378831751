// Reading and writing the entries of a stored document. They come from the server and from old versions, so any value
// may be of the wrong kind and any key may be "__proto__". None of these throws.
import { clamp, head, isObj, num, own, str, yes } from '../base/values.ts';
import { LIMITS, type PerView } from './document.ts';

/** A kilometre. Sums and products of lengths up to this stay finite, and exact to a hundredth. */
const LONGEST = 1e6;

/** A document nests seven levels at most; thousands would overflow the stack of `JSON.stringify`. */
const DEEPEST = 32;

/** A length or a coordinate in millimetres. */
export function mm(value: unknown, otherwise = 0): number {
  return clamp(num(value, otherwise), -LONGEST, LONGEST);
}

/** A mirror, bold or background flag. */
export function bit(value: unknown): 0 | 1 {
  return yes(value) || num(value) !== 0 ? 1 : 0;
}

/** The value when it is an object, else an empty one. */
export function recordOf(value: unknown): Record<string, unknown> {
  return isObj(value) ? value : {};
}

/** The objects of a list; none when it is no list. */
export function objectsIn<T>(list: readonly T[] | null | undefined): T[] {
  return Array.isArray(list) ? (list.filter(isObj) as T[]) : [];
}

/** The added symbols or the shapes of one view: the entries themselves, in a new list. */
export function entriesOf<T>(lists: PerView<T[]> | undefined, viewName: string): T[] {
  return objectsIn(own(lists, viewName));
}

/** Those of all views. */
export function allEntries<T>(lists: PerView<T[]>): T[] {
  return Object.values(lists).flatMap(objectsIn);
}

/** A table's entry, when it is an object. */
export function entryOf<T>(table: Readonly<Record<string, T>> | undefined, key: string): T | undefined {
  const entry = isObj(table) ? own<T>(table, key) : undefined;
  return isObj(entry) ? entry : undefined;
}

/** Sets a table's entry. An assignment to the key "__proto__" would change the table's prototype instead. */
export function setEntry<T>(table: Partial<Record<string, T>>, key: string, value: T): void {
  Object.defineProperty(table, key, { value, enumerable: true, writable: true, configurable: true });
}

/** The attribute values that are set, as texts. */
export function attributeTexts(attrs: unknown): Record<string, string> {
  const given = Object.entries(recordOf(attrs)).filter(([, value]) => value != null);
  return Object.fromEntries(given.map(([key, value]) => [key, head(str(value), LIMITS.text)]));
}

/** A deep copy that JSON can always write: what it could not carry, or what lies absurdly deep, becomes null. */
export function storedCopy<T>(value: T): T {
  return copyAt(0, value) as T;
}

function copyAt(depth: number, value: unknown): unknown {
  if (typeof value === 'string' || typeof value === 'boolean' || Number.isFinite(value)) return value;
  if (depth >= DEEPEST) return null;
  if (Array.isArray(value)) return value.map((entry) => copyAt(depth + 1, entry));
  if (!isObj(value)) return null;
  const members = Object.entries(value).filter(([, member]) => member !== undefined);
  return Object.fromEntries(members.map(([key, member]) => [key, copyAt(depth + 1, member)]));
}
