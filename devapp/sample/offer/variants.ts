// A panel in another brand and with transformations: its breakers get that brand's sizes and material lists, and a
// transformation may take their handles off or bring other boxes.
import type {
  PanelRecord,
  PricedLine,
  RecordVariant,
  VariantBox,
} from '../../../viewer/pdraw/base/record.ts';
import { int, num } from '../../../viewer/pdraw/base/values.ts';
import { BRAND_SLOT } from '../../../viewer/pdraw/editor/properties/size-info.ts';
import {
  brandOf,
  DF_TRF,
  DF_TRF_IDS,
  materialName,
  vkLabel,
  vkParse,
} from '../../../viewer/pdraw/model/variants.ts';
import { breakerOfBrand } from './v3d-data.ts';

const STAINLESS = { id: 34, description: 'Stainless steel wall boxes' };

export const TRANSFORMATIONS = [
  STAINLESS,
  { id: 41, description: 'Tinned copper bars' },
  ...DF_TRF.map(({ id, name }) => ({ id, description: `${name} without rotary handles` })),
];

/** Smallest first. */
const STAINLESS_BOXES = [
  [600, 800, 250],
  [800, 1000, 300],
  [800, 1200, 300],
  [1000, 1200, 300],
  [1000, 1400, 400],
].map(([w, h, d], i) => ({ w, h, d, def_id: 4_000_001 + i, code: `SS316-${w}X${h}X${d}` }));

/** The smallest stainless box that is as large as the panel's only box. */
function stainlessBox(lines: PricedLine[]): VariantBox | null {
  const [priced, ...more] = lines.filter((line) => line.enclosure);
  if (!priced || more.length || int(priced.qty) > 1) return null;
  const box = STAINLESS_BOXES.find(({ w, h }) => w >= num(priced.width) && h >= num(priced.height));
  if (!box) return null;
  const { code, ...size } = box;
  return {
    ...size,
    source: 'transform_encl',
    trf_id: STAINLESS.id,
    trf_name: STAINLESS.description,
    trf_code: code,
    trf_boxes: STAINLESS_BOXES,
  };
}

function lineOfBrand(line: PricedLine, brand: string, ids: number[]): PricedLine {
  const breaker = breakerOfBrand(int(line.def_id), brand);
  if (!breaker) return line;
  const { w, h, d, code, kind, poles, amperes } = breaker;
  const brand_slot = Object.keys(BRAND_SLOT).find((slot) => BRAND_SLOT[slot] === brand);
  return {
    ...line,
    size: { w, h, d, source: ids.length ? 'dim+transform' : 'dim', brand_slot, transform_ids_applied: ids },
    mto: { rows: [{ code, desc: `${kind} ${poles}P ${amperes}A`, qty: 1 }] },
    ...(ids.some((id) => DF_TRF_IDS.includes(id)) && { handle: 'no' }),
  };
}

export function badgeOf(key: string): { en: string; ar: string } {
  const names = Object.fromEntries(TRANSFORMATIONS.map(({ id, description }) => [id, description]));
  return { en: vkLabel(key, false, names), ar: vkLabel(key, true, names) };
}

/** The lines and the variant's record for a key. Only three brands have a catalogue; the others keep the priced sizes. */
export function inVariant(
  lines: PricedLine[],
  variant: unknown,
): Required<Pick<PanelRecord, 'lines'>> & {
  variant: RecordVariant;
} {
  const { key, material, ids } = vkParse(variant);
  if (!key) return { lines, variant: { key, material, ids } };
  const material_name = materialName(material);
  const [brand] = material_name.split(' ');
  return {
    lines: lines.map((line) => lineOfBrand(line, brand, ids)),
    variant: {
      key,
      material,
      material_name,
      ids,
      brand: brandOf(material),
      badge: badgeOf(key),
      enclosure: ids.includes(STAINLESS.id) ? stainlessBox(lines) : null,
    },
  };
}
