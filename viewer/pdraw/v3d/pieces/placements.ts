// The makers of the placements that all families share.
import type { Placement } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Size } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { r2 } from '../../base/values.ts';
import { mkPl } from '../../layout/placement.ts';
import { nBar, peBar } from '../../profiles/bars/n-pe.ts';
import { partPl } from '../../profiles/parts.ts';
import { symbolFor } from '../../rules/library.ts';

/** A top-hat DIN rail. */
export const RAIL_H = 35;

/** What a layout is called with. */
export interface LayoutInputs {
  model: PanelModel;
  rules: Rules;
  lib: SymbolLibrary;
}

export interface PartFields extends Partial<Placement> {
  /** Tells the pieces of one part apart in their pids. */
  sub?: string;
  /** The catalogue size, upright. */
  dw?: number;
  dh?: number;
  dd?: number;
}

/** The inside placement of a part, or of one piece of it. */
export function pl(
  part: PanelPart,
  sym: string,
  x: number,
  y: number,
  w: number,
  h: number,
  { sub, dw, dh = 0, dd = 0, ...fields }: PartFields = {},
): Placement {
  const { def_id, designation, section } = part;
  const placement = partPl(part, sym, x, y, w, h, { def_id, designation, section, ...fields });
  if (sub) placement.pid += `:${sub}`;
  if (dw) placement.size = { w: r2(dw), h: r2(dh), d: r2(dd), source: 'catalogue', base: null };
  return placement;
}

/** A fixed fitting: a rail, a duct, a bar. */
export function infra(
  pid: string,
  sym: string,
  x: number,
  y: number,
  w: number,
  h: number,
  role: string,
  fields?: Partial<Placement>,
): Placement {
  return mkPl(pid, sym, x, y, w, h, { role, layer: 'infra', movable: false, ...fields });
}

export function duct(pid: string, x: number, y: number, w: number, h: number): Placement {
  return infra(pid, 'DUCT', x, y, w, h, 'duct');
}

/** The current transformer of a phase, counted from 0. */
export function currentTransformer(phase: number, x: number, y: number, w: number, h: number): Placement {
  const attrs = { TAG: `CT${phase + 1}` };
  return infra(`in:ct${phase + 1}`, 'CT', x, y, w, h, 'ct', { layer: 'dev', attrs });
}

/** Of the distance between two poles. */
const WIDEST_CT = 0.95;

/** One above the R, Y and B pole of an upright incomer, each as wide as `size` unless it would touch its neighbour. */
export function incomerTransformers(
  incomer: Pick<Placement, 'x' | 'w'>,
  poles: number,
  size: Size,
  topOf: (phase: number) => number,
): Placement[] {
  const pitch = incomer.w / (poles >= 4 ? 4 : 3);
  const w = Math.min(size.w, WIDEST_CT * pitch);
  return [0, 1, 2].map((phase) =>
    currentTransformer(phase, incomer.x + (phase + 0.5) * pitch - w / 2, topOf(phase), w, size.h),
  );
}

/** The earth bar or the neutral bar, which are fixed in this engine's layouts. */
export function terminalBar(
  name: 'PE' | 'N',
  x: number,
  y: number,
  w: number,
  h: number,
  fields?: Partial<Placement>,
): Placement {
  return (name === 'PE' ? peBar : nBar)({ x, y, w, h }, { movable: false, ...fields });
}

/** The symbol that the rules choose for a part. A malformed part or rule gives the plain box. */
export function devSym(part: PanelPart, rules: Rules, lib: SymbolLibrary, model: PanelModel): string {
  try {
    return symbolFor(part, 'inside', rules, lib, model);
  } catch {
    return 'GENERIC_BOX';
  }
}

export const has = (lib: SymbolLibrary, key: string) => Boolean(lib?.get(key));
