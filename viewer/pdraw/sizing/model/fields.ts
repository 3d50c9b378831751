// Readers of the explain answer's fields. A field of the wrong kind reads as absent.
import { type Fields, isRecord, textOf } from '../../../kit/json-values.ts';
import type { Dimensions } from '../../base/record.ts';
import { int, num } from '../../base/values.ts';
import type { Box } from './view-model.ts';

export const recordOf = (value: unknown): Fields => (isRecord(value) ? value : {});

export const currentOf = (value: unknown) => (value == null || value === '' ? null : num(value));

export const dimensionsOf = ({ w, h, d }: Fields): Dimensions => ({ w: int(w), h: int(h), d: int(d) });

export function boxOf(fields: Fields): Box {
  return { def_id: int(fields.def_id), name: textOf(fields.name), ...dimensionsOf(fields) };
}
