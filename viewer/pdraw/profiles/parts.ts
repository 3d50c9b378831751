// What all profiles do with a model part: place it or refuse it. And how they read their constants.
import type { NotDrawnEntry, NotDrawnReason, Placement } from '../base/layout.ts';
import type { PanelPart } from '../base/model.ts';
import type { Rules } from '../base/rules.ts';
import { r2 } from '../base/values.ts';
import { mkPl } from '../layout/placement.ts';

/** A profile's constants in force. `rulesWith` has seen to it that they have the shape of its defaults. */
export function constantsOf<Constants>(rules: Rules, profile: string): Constants {
  return rules.profiles[profile] as Constants;
}

/** Rows with rising bounds; the last bound is 1e9. */
export type LookupTable<Value = number> = readonly (readonly [bound: number, value: Value])[];

/** The value of the first row whose bound is not below `amount`, else of the last row. */
export function lookup<Value>(table: LookupTable<Value>, amount: number): Value {
  return (table.find(([bound]) => bound >= amount) ?? table[table.length - 1])[1];
}

/** The inside placement of a part; `fields` are laid over it. */
export function partPl(
  part: PanelPart,
  sym: string,
  x: number,
  y: number,
  w: number,
  h: number,
  fields?: Partial<Placement>,
): Placement {
  const KW = part.kw ? `${r2(part.kw)}kW` : '';
  return mkPl(`in:${part.key}`, sym, x, y, w, h, {
    role: part.role,
    pk: part.key,
    line_id: part.line_id,
    attrs: { TAG: part.tag, RATING: part.rating, NAME: part.text, KW, LOAD: part.load },
    ...fields,
  });
}

/** The entry of a part that is not drawn. */
export function nd(part: PanelPart, why: NotDrawnReason = 'height'): NotDrawnEntry {
  return { pid: `in:${part.key}`, tag: part.tag, text: part.text || part.tag, why };
}
