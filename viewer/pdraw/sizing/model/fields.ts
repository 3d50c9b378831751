// Readers of the explain answer's fields. A field of the wrong kind reads as absent.
import type { Dimensions } from '../../base/record.ts';
import { int, isObj, num } from '../../base/values.ts';
import type { Box } from './view-model.ts';

export type Fields = Record<string, unknown>;

export const recordOf = (value: unknown): Fields => (isObj(value) ? value : {});

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const recordsOf = (value: unknown): Fields[] => listOf(value).filter(isObj);

export const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';

export const currentOf = (value: unknown) => (value == null || value === '' ? null : num(value));

export const dimensionsOf = ({ w, h, d }: Fields): Dimensions => ({ w: int(w), h: int(h), d: int(d) });

export function boxOf(fields: Fields): Box {
  return { def_id: int(fields.def_id), name: textOf(fields.name), ...dimensionsOf(fields) };
}
