// How a model part finds its sizes in the data file: by definition, brand and rating, or by its item codes.
import type { PanelModel, PanelPart } from '../../base/model.ts';
import { isObj, num, own, r2, str } from '../../base/values.ts';
import { derived, type MccRow, type SmdbRow, V3 } from './file.ts';
import { cellsOf } from './tables.ts';

/** By slug: the name that row keys use. */
const BRAND: Record<string, string> = {
  abb: 'ABB',
  schneider: 'Schneider',
  siemens: 'Siemens',
  ge: 'GE',
  eaton: 'Eaton',
  hager: 'Hager',
};

/** The order in which brands are tried. */
export const BRAND_ORDER: readonly string[] = Object.values(BRAND);

/** The name of the brand that a panel is sized in; empty when it has none. */
export function brandOf(model: PanelModel): string {
  const named = (slug: unknown) => own(BRAND, str(slug).toLowerCase());
  return named(model.brand) ?? named(model.panel?.manufacturer) ?? '';
}

interface Rows {
  mcc: MccRow;
  smdb: SmdbRow;
}

function byLowerKey<Row>(rows: Record<string, Row> | undefined): Map<string, Row> {
  const entries = isObj(rows) ? Object.entries(rows).filter(([, row]) => isObj(row)) : [];
  return new Map(entries.map(([key, row]) => [key.toLowerCase(), row]));
}

/** The demand rows by their keys in lower case. */
export const idx = derived((data): { [Family in keyof Rows]: Map<string, Rows[Family]> } => ({
  mcc: byLowerKey(data?.mcc?.rows),
  smdb: byLowerKey(data?.smdb?.rows),
}));

/** The last field of a part's row keys, in the order tried: motor power, current, any rating. */
function recs({ role, kw, current }: PanelPart): string[] {
  const byPower = role === 'starter' && kw > 0 ? [`${r2(kw)}kw`] : [];
  const byCurrent = current > 0 ? [`${Math.round(current)}a`] : [];
  return [...byPower, ...byCurrent, ''];
}

/** A part's row in exactly this brand. */
export function rowInBrand<Family extends keyof Rows>(
  family: Family,
  part: PanelPart,
  brand: string,
): Rows[Family] | null {
  for (const record of recs(part)) {
    const row = idx()[family].get(`${part.def_id}|${brand}|${record}`.toLowerCase());
    if (row) return row;
  }
  return null;
}

/** A part's row in this brand, else in the first other brand that has one. */
export function rowFor<Family extends keyof Rows>(
  family: Family,
  part: PanelPart,
  brand: string,
): Rows[Family] | null {
  for (const tried of brand ? new Set([brand, ...BRAND_ORDER]) : BRAND_ORDER) {
    const row = rowInBrand(family, part, tried);
    if (row) return row;
  }
  return null;
}

/** The pricing system's item codes of a part, after its transformation. */
export function codesOf(part: PanelPart): string[] {
  const codes = cellsOf(part.mto?.rows).map((row) => (isObj(row) ? str(row.code) : ''));
  return codes.filter((code) => code && code !== 'NA');
}

/** A device upright, with the clear space that it needs to its left, right, top and bottom. */
export interface SpacedBox {
  w: number;
  h: number;
  d: number;
  sL: number;
  sR: number;
  sT: number;
  sB: number;
}

/** Reads a `SpacedSize`; missing cells are 0. */
export function spacedBox(cells: readonly unknown[]): SpacedBox {
  const [w, h, d, sL, sR, sT, sB] = Array.from({ length: 7 }, (_, i) => num(cells[i]));
  return { w, h, d, sL, sR, sT, sB };
}

/** The measured size of the first of a part's item codes that has one. */
export function measOf(part: PanelPart): (SpacedBox & { code: string }) | null {
  for (const code of codesOf(part)) {
    const cells = own(V3.data?.meas, code);
    if (Array.isArray(cells)) return { ...spacedBox(cells), code };
  }
  return null;
}
