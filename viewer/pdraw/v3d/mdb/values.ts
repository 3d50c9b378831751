// The published named values of a main distribution board, in millimetres unless said.
import { num } from '../../base/values.ts';
import { namedValues } from '../data/tables.ts';

const NAMED_DEFAULTS = {
  /** The least width of a bay, and of an ACB's. */
  lineupFloor: 600,
  acbFloorOwn: 600,
  roofMargin: 0,
  holderH: 32,
  columnTopClearance: 50,
  bayHeight: 2000,
  bayDepth: 600,
  entry_zone_mm: 250,
  /** The share of a column's ratings that its riser carries. */
  riserDiversity: 0.75,
  tapEdgeMargin: 10,
  tapClearance: 30,
  /** Amperes; larger breakers stand upright. */
  column_max_amps: 160,
};

export type MdbValues = typeof NAMED_DEFAULTS;

/** The values in force. A published 0 is a value. */
export function mdbValues(): MdbValues {
  const published = namedValues('mdb');
  const values = { ...NAMED_DEFAULTS };
  for (const name of Object.keys(values) as (keyof MdbValues)[])
    values[name] = num(published[name], values[name]);
  return values;
}

/** The value for a reader to whom a published 0 means that it is missing. */
export const nonZero = (values: MdbValues, name: keyof MdbValues) => values[name] || NAMED_DEFAULTS[name];
