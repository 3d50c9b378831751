// Enclosures: those that the panel prices, and the mounting plate that each has.
import type { EnclosureInfo, PanelModel } from '../../base/model.ts';
import type { Size } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import { clamp, int, num } from '../../base/values.ts';
import { plateFace } from '../../model/sizes.ts';
import { V3 } from '../data/file.ts';
import { C, rowsOf } from '../data/tables.ts';

/** Outer sizes; the depth is 0 when it is not known. */
export interface OuterBox {
  W: number;
  H: number;
  D: number;
}

/** A mounting plate. */
export interface Face extends Size {
  /** From a table of measured plates, not worked out from the box. */
  measured: boolean;
}

export interface FacedBox extends OuterBox {
  face: Face;
}

function enclosureLines({ enclosures, enclosure }: PanelModel): EnclosureInfo[] {
  if (enclosures?.length) return enclosures;
  return enclosure ? [enclosure] : [];
}

/** Of one enclosure line. A mistyped quantity of millions would freeze the page. */
const MOST_BOXES = 200;

const unitsOf = (line: EnclosureInfo) => clamp(int(line.qty), 1, MOST_BOXES);

/** How many enclosures the panel prices. */
export function sections(model: PanelModel): number {
  return enclosureLines(model).reduce((count, line) => count + unitsOf(line), 0);
}

/** The priced enclosures that have a size, one for each unit. */
export function orvelBoxes(model: PanelModel): OuterBox[] {
  return enclosureLines(model)
    .filter(({ w, h }) => w > 0 && h > 0)
    .flatMap((line) =>
      Array.from({ length: unitsOf(line) }, () => ({ W: line.w, H: line.h, D: num(line.d) })),
    );
}

/** The rows of a published table of boxes: the width, height and depth of each, and the width and height of its plate. */
export const boxRows = (table: unknown): number[][] =>
  rowsOf(table).map((row) => [0, 1, 2, 3, 4].map((i) => num(row[i])));

/** The boxes of such a table that give a plate. */
export function measuredBoxes(table: unknown): FacedBox[] {
  return boxRows(table)
    .filter(([, , , w, h]) => w > 0 && h > 0)
    .map(([W, H, D, w, h]) => ({ W, H, D, face: { w, h, measured: true } }));
}

/** The plate of a box: that of the nearest measured box, where the depth only decides between equal sizes. */
export function faceOf(W: number, H: number, D: number, rules: Rules): Face {
  const distance = (box: OuterBox) =>
    (Math.abs(box.W - W) + Math.abs(box.H - H)) * 1000 + (D > 0 ? Math.abs(box.D - D) : 0);
  const [nearest] = [...measuredBoxes(V3.data?.enclosures), ...measuredBoxes(C('mpanel').stock)]
    .filter((box) => Math.abs(box.W - W) <= 2 && Math.abs(box.H - H) <= 3 && box.face.w < W && box.face.h < H)
    .sort((a, b) => distance(a) - distance(b));
  return nearest?.face ?? plateFace(W, H, D, rules);
}
