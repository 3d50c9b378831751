// Variants: a panel in another brand (a material of the pricing system) with a set of transformations.
// A variant's key is "9|34,41": base material and ids, "9|0" without ids, and empty for the panel as priced.
import { int, str } from '../base/values.ts';

/** The pricing system keeps a transformed twin of some materials. */
const MAT_BASE: Record<number, number> = { 6: 2, 7: 4, 8: 3, 10: 9, 12: 11 };

/** In the order in which they are offered. `brand` selects symbols. */
export const MATERIALS = [
  { id: 9, name: 'ABB', ar: 'ABB', brand: 'abb' },
  { id: 2, name: 'Schneider', ar: 'شنايدر', brand: 'schneider' },
  { id: 3, name: 'Siemens', ar: 'سيمنز', brand: 'siemens' },
  { id: 11, name: 'Hager', ar: 'هاجر', brand: 'hager' },
  { id: 4, name: 'Eaton', ar: 'إيتون', brand: 'eaton' },
  { id: 1, name: 'General Electric', ar: 'جنرال إلكتريك', brand: 'ge' },
  { id: 5, name: 'Schneider Complete', ar: 'شنايدر الكامل', brand: 'schneider' },
];

/** For each brand, the transformation that removes the rotary handles and so makes a dead front. */
export const DF_TRF = [
  { brand: 'abb', id: 47, name: 'ABB' },
  { brand: 'schneider', id: 4, name: 'Schneider' },
  { brand: 'hager', id: 70, name: 'Hager' },
  { brand: 'siemens', id: 35, name: 'Siemens' },
  { brand: 'eaton', id: 18, name: 'Eaton' },
];

export const DF_TRF_IDS = DF_TRF.map(({ id }) => id);

export function materialBase(material: unknown): number {
  return MAT_BASE[int(material)] ?? int(material);
}

const rowOf = (material: unknown) => MATERIALS.find(({ id }) => id === materialBase(material));

export function brandOf(material: unknown): string {
  return rowOf(material)?.brand ?? '';
}

export function materialName(material: unknown, arabic?: boolean): string {
  const row = rowOf(material);
  if (row) return arabic ? row.ar : row.name;
  return materialBase(material) ? `#${materialBase(material)}` : '';
}

/** Transformation ids from a list or a text: positive, rising, each once. */
export function normIds(ids: unknown): number[] {
  const entries: unknown[] = Array.isArray(ids) ? ids : str(ids).split(/\D+/);
  return [...new Set(entries.map((id) => int(id)))].filter((id) => id > 0).sort((a, b) => a - b);
}

export function vk(material: unknown, ids?: unknown): string {
  const base = materialBase(material);
  return base ? `${base}|${normIds(ids).join(',') || '0'}` : '';
}

/** The key in its normal form, and what it names. One that does not parse is the panel as priced. */
export function vkParse(key: unknown): { key: string; material: number; ids: number[] } {
  const [, material, ids] =
    str(key)
      .replace(/\s/g, '')
      .match(/^(\d+)\|([\d,]+)$/) ?? [];
  return { key: vk(material, ids), material: materialBase(material), ids: normIds(ids) };
}

/** Such as "ABB · 34, 41", with the transformations' names where they are given. */
export function vkLabel(
  key: unknown,
  arabic?: boolean,
  names?: Readonly<Record<number, string>> | null,
): string {
  const variant = vkParse(key);
  if (!variant.key) return arabic ? 'افتراضي اللوحة' : 'Panel default';
  const transformations = variant.ids.map((id) => names?.[id] || id).join(', ');
  return materialName(variant.material, arabic) + (transformations && ` · ${transformations}`);
}
