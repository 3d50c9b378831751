// Readers of the published constants and stepped tables. What is missing, or no number, reads as the default.
import { isObj, num } from '../../base/values.ts';
import { type Published, V3 } from './file.ts';

export type DataFamily = 'mcc' | 'smdb' | 'mpanel' | 'mdb';

/** A published list; empty when the value is none. */
export function cellsOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}

/** The rows of a published table, without whatever is no row. */
export function rowsOf(table: unknown): (readonly unknown[])[] {
  return cellsOf(table).filter(Array.isArray);
}

/** Whether a value stays within a row's upper limit. A row without one admits everything. */
export function admits(upTo: unknown, value: number): boolean {
  return upTo == null || value <= num(upTo);
}

/** From rows of [up to, value]: the value of the first row that admits `value`. */
export function band(rows: unknown, value: number, otherwise: number): number {
  return num(rowsOf(rows).find(([upTo]) => admits(upTo, value))?.[1], otherwise);
}

/** From rows of [above, up to, value]: the value of the first row whose range holds `value`. */
export function tbl(rows: unknown, value: number, otherwise: number): number {
  return num(rowsOf(rows).find(([above, upTo]) => num(above) < value && admits(upTo, value))?.[2], otherwise);
}

/** A family's published constants. */
export function C(family: DataFamily): Published {
  const constants = V3.data?.[family]?.c;
  return isObj(constants) ? constants : {};
}

/** A published parameter. A published 0 is a value. */
export function P(family: DataFamily, id: string, otherwise: number): number {
  return num(C(family).p?.[id], otherwise);
}

/** A family's named values with its parameters laid over them. Read each with `num` and its default. */
export function namedValues(family: 'mpanel' | 'mdb'): Record<string, unknown> {
  const { nv, p } = C(family);
  return { ...nv, ...p };
}
