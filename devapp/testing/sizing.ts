// Small inputs of the sizing recomputation, for tests.
import type { SizingInputs, SizingLine } from '../../viewer/pdraw/base/explanation.ts';

const breaker =
  (name: string) =>
  (dcurrent: number | null, width = 75, height = 130, fields: SizingLine = {}): SizingLine => ({
    name,
    dcurrent,
    width,
    height,
    depth: 90,
    dpoles: 3,
    btype: 'MCCB',
    ...fields,
  });

export const incomerLine = breaker('Incomer');
export const feederLine = breaker('Feeder');
export const digitalMeter: SizingLine = { name: 'Metering', dtype: 'Digital meter' };

/** Wall boxes from texts such as "600x800x250", with the definitions 1, 2, 3 … */
export function wallStock(...sizes: string[]) {
  return sizes.map((size, i) => {
    const [w, h, d] = size.split('x').map(Number);
    return { def_id: i + 1, name: 'Wall Mounted Enclosure', w, h, d };
  });
}

/** Varo 3D has a plate for all but the one that is 150 deep. */
const STOCK = wallStock('400x500x200', '600x800x250', '800x1000x150', '800x1200x300', '1000x1200x300');

export function sizingInputs(
  type: string,
  lines: SizingLine[],
  candidates: SizingInputs['candidates'] = STOCK,
) {
  return { panel: { name: 'P', type, form: 'Form 2' }, lines, candidates };
}

/** Requires 655 × 704. Its first fit, 800 × 1000 × 150, is raised to 800 × 1200 × 300. */
export const RAISED_SMDB = [
  incomerLine(250, 105, 165, { tag: 'Q0' }),
  digitalMeter,
  feederLine(100, 75, 130, { qty: 5 }),
];
