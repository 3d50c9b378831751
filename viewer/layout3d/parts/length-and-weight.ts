// What is told of copper, rails and ducts: how long, how heavy, how many rods. Lengths in mm unless said otherwise.
import type { ModelPart } from '../../scene/record.ts';
import { cross, dot, minus, type Vec3 } from '../../scene/vectors.ts';
import type { PartInfo, PartMeasure } from '../actions.ts';
import type { PartAnswer } from '../state.ts';
import { lenKind, NOT_BAR, pnSection } from './card-permissions.ts';

/** The sides of a part's box, the longest first. */
export type Sides = readonly [longest: number, middle: number, shortest: number];

/**
 * The length of a copper bar before it was bent, from its volume and, where the section is not known, its surface. Null
 * where the model is no plain bar, so that a wrong length never shows.
 */
export function barLen(
  [volume, surface]: readonly [volume: number, surface: number],
  [longest, middle, shortest]: Sides,
  section: readonly [width: number, thickness: number] | null,
): number | null {
  if (!(volume > 0)) return null;
  let length = 0;
  if (section && section[0] > 0 && section[1] > 0) length = volume / (section[0] * section[1]);
  else if (shortest > 0) {
    // A bar as thick as the box's shortest side: its length solves volume and surface together.
    const q = surface - (2 * volume) / shortest;
    length = (q + Math.sqrt(Math.max(0, q * q - 16 * shortest * volume))) / (4 * shortest);
  }
  const likely = length >= 0.97 * longest && length <= 1.15 * (longest + middle + shortest);
  return length > 0 && likely ? length : null;
}

/** One way in which a part is measured and sold. */
export interface Measured {
  /** The length in metres. */
  metres: number;
  /** Of copper, where it is known. `fromBox`: it was taken from the model's box. */
  section?: { width: number; thick: number; fromBox: boolean };
  /** The weight of copper. */
  kg?: number;
  rods?: number;
}

/** What the server knows of the part: an entry for each of its numbers, and the answer around them. */
export interface Known {
  entries: readonly PartInfo[];
  answer?: PartAnswer;
}

type Section = readonly [width: number, thickness: number];

const above0 = (value: number | null | undefined): number | null =>
  typeof value === 'number' && value > 0 ? value : null;

function sectionOf(part: ModelPart, measure: PartMeasure | undefined): Section | null {
  const told = above0(measure?.w_mm) && above0(measure?.t_mm);
  return pnSection(part) ?? (told ? [measure!.w_mm!, measure!.t_mm!] : null);
}

/**
 * The part's lengths with all that follows from them, none for parts that are not cut to length. `solid` is asked
 * only for copper that the server doesn't know well enough.
 */
export function measuredOf(
  part: ModelPart,
  sides: Sides,
  { entries, answer }: Known,
  solid: () => readonly [volume: number, surface: number],
): Measured[] {
  const measured = entries.filter((entry) => entry.measure);
  if (measured.length === 0 && !lenKind(part)) return [];
  const [first] = measured;
  const copper = part.kind === 'copper' || measured.some(({ measure }) => measure!.kind === 'copper');
  const bar = copper && isBar(part);
  const told = above0(answer?.length_mm) ?? above0(first?.length_mm);
  const unfolded = bar ? (told ?? barLen(solid(), sides, sectionOf(part, first?.measure))) : null;
  const length = unfolded ?? sides[0];
  if (!(length > 0)) return [];
  const kind = part.kind === 'duct' || part.kind === 'rail' ? part.kind : 'copper';
  const measures = measured.length ? measured.map(({ measure }) => measure!) : [{ kind, unit: 'piece' }];
  return measures.map((measure): Measured => {
    const metres = length / 1000;
    if (measure.kind === 'copper') return { metres, ...weigh(part, measure, length, sides, solid) };
    return { metres, ...(measure.unit === 'rod_2m' && { rods: metres / (above0(measure.rod_m) ?? 2) }) };
  });
}

/** g/cm³ */
const COPPER = 8.96;

/** The least share of its box that a straight bar fills. */
const FULL = 0.8;

const isBar = ({ pns }: ModelPart): boolean => !pns.some((number) => NOT_BAR.test(number));

/**
 * Section and weight of a piece of copper. Without a known section it is that of the box, but only where copper fills
 * the box: the box of a bent bar would make it weigh thirty times as much. Such a bar is weighed by its volume.
 */
function weigh(
  part: ModelPart,
  measure: PartMeasure,
  length: number,
  [longest, middle, shortest]: Sides,
  solid: () => readonly [number, number],
): Pick<Measured, 'section' | 'kg'> {
  // mm³ × g/cm³ are thousandths of a gram.
  const kgOf = (volume: number) => (volume * (above0(measure.density) ?? COPPER)) / 1e6;
  const bySection = ([width, thick]: Section, fromBox = false) => ({
    section: { width, thick, fromBox },
    kg: kgOf(width * thick * length),
  });
  const [width, thick] = [above0(measure.w_mm), above0(measure.t_mm)];
  if (width && thick) return bySection([width, thick]);
  const [volume] = solid();
  if (volume >= FULL * longest * middle * shortest)
    return bySection([width ?? middle, thick ?? shortest], width === null);
  const named = pnSection(part);
  if (named) return bySection(named);
  // Holders and insulators are listed with the copper, but are not made of it.
  return volume > 0 && isBar(part) ? { kg: kgOf(volume) } : {};
}

/** Volume in mm³ and surface in mm² of a part, worked out once for each loaded model. */
export function volumeOf(part: ModelPart): [volume: number, surface: number] {
  part._barVA ??= volumeAndSurface(part);
  return part._barVA;
}

function volumeAndSurface({ meshes }: ModelPart): [number, number] {
  let volume = 0;
  let surface = 0;
  for (const { geometry, matrixWorld } of meshes) {
    const { position } = geometry.attributes;
    if (!position) continue;
    const { index } = geometry;
    const m = matrixWorld.elements;
    // Models in metres; positions may be stored as whole numbers, which only the getters translate.
    const corner = (i: number): Vec3 => {
      const at = index ? index.getX(i) : i;
      const [x, y, z] = [position.getX(at), position.getY(at), position.getZ(at)];
      const place = (row: 0 | 1 | 2) => 1000 * (m[row] * x + m[row + 4] * y + m[row + 8] * z + m[row + 12]);
      return [place(0), place(1), place(2)];
    };
    const corners = index?.count ?? position.count;
    for (let i = 0; i + 2 < corners; i += 3) {
      const [a, b, c] = [corner(i), corner(i + 1), corner(i + 2)];
      volume += dot(a, cross(b, c)) / 6;
      surface += Math.hypot(...cross(minus(b, a), minus(c, a))) / 2;
    }
  }
  return [Math.abs(volume), surface];
}
