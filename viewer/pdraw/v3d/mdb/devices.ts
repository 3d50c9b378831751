// Sizes the breakers of a main distribution board: by item code, else by rating, else by the current rules.
import type { PanelPart } from '../../base/model.ts';
import type { Rules } from '../../base/rules.ts';
import { isObj, num, own, str } from '../../base/values.ts';
import { deviceBox } from '../../model/sizes.ts';
import { derived } from '../data/file.ts';
import { codesOf } from '../data/lookup.ts';
import { isAcb } from '../pieces/parts.ts';
import { mdbValues, nonZero } from './values.ts';

/** A row of the part table. */
interface MdbSize {
  /** "a" an ACB, "v" upright in a row, "c" lying in a feeder column. */
  set: string;
  /** The rating. */
  A: number;
  /** The body upright, and the clear space to its left, to its right, above and below. */
  w: number;
  h: number;
  sL: number;
  sR: number;
  sA: number;
  sB: number;
  /** The item code; empty for a size from the current rules. */
  code: string;
}

export interface MdbDevice extends MdbSize {
  part: PanelPart;
}

/** How a brand's item codes begin. */
const BRAND_PRE = { ABB: 'ABB', Schneider: 'SC', Siemens: 'SIE', GE: 'GE', Eaton: 'EAT', Hager: 'HAG' };

/** A column breaker narrower than this has one pole. */
const ONE_POLE_BELOW = 40;

const partTable = derived((data) => {
  const table = new Map<string, MdbSize>();
  for (const [code, row] of Object.entries(isObj(data?.mdb?.parts) ? data.mdb.parts : {})) {
    if (!Array.isArray(row)) continue;
    const [A, w, h, sL, sR, sA, sB] = Array.from({ length: 7 }, (_, i) => num(row[i + 1]));
    table.set(code, { set: str(row[0]), A, w, h, sL, sR, sA, sB, code });
  }
  return table;
});

/** Adds the part's tag to `byRating` or to `estimated` when no item code of its own gave the size. */
export function mdbDev(
  part: PanelPart,
  rules: Rules,
  brand: string,
  estimated: string[],
  byRating: string[],
): MdbDevice {
  for (const code of codesOf(part)) {
    const row = partTable().get(code);
    if (row) return { ...row, A: row.A || part.current, part };
  }
  const set = isAcb(part) ? 'a' : part.current > nonZero(mdbValues(), 'column_max_amps') ? 'v' : 'c';
  const ofRating = rowOfRating(part, set, brand);
  (ofRating ? byRating : estimated).push(part.tag);
  if (ofRating) return { ...ofRating, part };
  const { w, h } = deviceBox(part, rules);
  return { set, A: part.current, w, h, sL: 0, sR: 0, sA: 0, sB: 0, code: '', part };
}

function rowOfRating({ current, poles }: PanelPart, set: string, brand: string): MdbSize | undefined {
  const prefix = brand ? `${own(BRAND_PRE, brand)}-` : '';
  return [...partTable().values()].find(
    (row) =>
      row.set === set &&
      Math.abs(row.A - current) <= 0.01 &&
      row.code.startsWith(prefix) &&
      (set !== 'c' || row.w < ONE_POLE_BELOW === (poles === 1)),
  );
}
