// What is told of copper, rails and ducts: how long, how heavy, how many rods. Lengths in mm unless said otherwise.
import type { ModelPart } from '../../scene/record.ts';
import type { PartInfo, PartMeasure } from '../actions.ts';
import type { PartAnswer } from '../state.ts';
import { lenKind, NOT_BAR, pnSection } from './card-permissions.ts';
import type { Solid } from './solid.ts';

/** The sides of a part's box, the longest first. */
export type Sides = readonly [longest: number, middle: number, shortest: number];

/**
 * The length of a copper bar before it was bent, from its volume and, where the section is not known, its surface. Null
 * where the model is no plain bar, so that a wrong length never shows.
 */
export function barLen(
  [volume, surface]: Solid,
  [longest, middle, shortest]: Sides,
  section: Section | null,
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

/** Holders and insulators are listed with the copper, but are not made of it. */
const isBar = ({ pns }: ModelPart): boolean => !pns.some((number) => NOT_BAR.test(number));

/** A straight bar fills at least this share of its box. */
const FULL = 0.8;

const fillsBox = (volume: number, [longest, middle, shortest]: Sides): boolean =>
  volume > 0 && volume >= FULL * longest * middle * shortest;

/** The first likely length of a bent bar, by the section in its part number, the server's, or none. */
function unfolded(part: ModelPart, measure: PartMeasure | undefined, sides: Sides, solid: Solid) {
  const [width, thick] = [above0(measure?.w_mm), above0(measure?.t_mm)];
  const told: Section | null = width && thick ? [width, thick] : null;
  for (const section of [pnSection(part), told]) {
    const length = section && barLen(solid, sides, section);
    if (length) return length;
  }
  // Bolt holes have a surface too, which would make a straight bar seem longer.
  return fillsBox(solid[0], sides) ? null : barLen(solid, sides, null);
}

/**
 * The part's lengths with all that follows from them, none for parts that are not cut to length. `solidOf` is asked
 * only for copper bars.
 */
export function measuredOf(
  part: ModelPart,
  sides: Sides,
  { entries, answer }: Known,
  solidOf: () => Solid,
): Measured[] {
  const measured = entries.filter((entry) => entry.measure);
  if (measured.length === 0 && !lenKind(part)) return [];
  const [first] = measured;
  const coppers = measured.filter(({ measure }) => measure!.kind === 'copper').length;
  const solid = (part.kind === 'copper' || coppers > 0) && isBar(part) ? solidOf() : null;
  const told = above0(answer?.length_mm) ?? above0(first?.length_mm);
  const length = (solid && (told ?? unfolded(part, first?.measure, sides, solid))) ?? sides[0];
  if (!(length > 0)) return [];
  const kind = part.kind === 'duct' || part.kind === 'rail' ? part.kind : 'copper';
  const measures = measured.length ? measured.map(({ measure }) => measure!) : [{ kind, unit: 'piece' }];
  // Of several pieces, or of a device with copper on it, nobody knows which share of the volume is whose.
  const alone = coppers <= 1 && (part.kind === 'copper' || entries.length === 1);
  const volume = solid && alone ? solid[0] : 0;
  return measures.map((measure): Measured => {
    const metres = length / 1000;
    if (measure.kind === 'copper') return { metres, ...weigh(part, measure, length, sides, volume) };
    return { metres, ...(measure.unit === 'rod_2m' && { rods: metres / (above0(measure.rod_m) ?? 2) }) };
  });
}

/** g/cm³ */
const COPPER = 8.96;

/** The share by which bolt holes and bends let the volume differ from section × length. */
const NEAR = 0.1;

/**
 * Section and weight of a piece of copper whose volume is known, or 0. Where section and length don't make up the volume,
 * as with bars side by side under one number, the volume tells the weight and the section is none.
 */
function weigh(
  part: ModelPart,
  measure: PartMeasure,
  length: number,
  sides: Sides,
  volume: number,
): Pick<Measured, 'section' | 'kg'> {
  // mm³ × g/cm³ are thousandths of a gram.
  const kgOf = (cubic: number) => (cubic * (above0(measure.density) ?? COPPER)) / 1e6;
  const section = sectionOf(part, measure, sides, volume);
  const cut = section ? section.width * section.thick * length : 0;
  if (volume > 0 && Math.abs(volume - cut) > NEAR * cut) return { kg: kgOf(volume) };
  return section ? { section, kg: kgOf(cut) } : {};
}

/** The section that the server knows, else that of the box where copper fills it, else the one in the part number. */
function sectionOf(part: ModelPart, measure: PartMeasure, sides: Sides, volume: number): Measured['section'] {
  const [width, thick] = [above0(measure.w_mm), above0(measure.t_mm)];
  if (width && thick) return { width, thick, fromBox: false };
  // The box of a bent bar would make it weigh thirty times as much.
  if (fillsBox(volume, sides))
    return { width: width ?? sides[1], thick: thick ?? sides[2], fromBox: width === null };
  const named = pnSection(part);
  return named ? { width: named[0], thick: named[1], fromBox: false } : undefined;
}
