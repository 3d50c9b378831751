// The sections of a line-up: the cabinets that the priced lines name, and estimated ones for parts that have none.
import type { LayoutNote } from '../../base/layout.ts';
import type { SectionKind } from '../../base/layout-details.ts';
import type { PanelModel } from '../../base/model.ts';
import type { F4Constants } from './constants.ts';
import { type FlatLine, f4Lines, forUnits, hasDef, listedSize, sectionNumber, unitNumbers } from './lines.ts';
import { NOTES } from './notes.ts';
import { F4_FN, type F4Part, f4Height, LEAST_SECTION_W } from './parts.ts';

export type Side = 'L' | 'R';

export interface Compartment {
  part: F4Part;
  y: number;
  h: number;
}

/** A section while it is arranged. */
export interface F4RunSection {
  /** Its position in the list; after the run, in the line-up. */
  i: number;
  kind: SectionKind;
  x: number;
  w: number;
  h: number;
  /** The priced section number. Sections of one number form a group. */
  section_no: number;
  /** Its priced line; both 0 when it is estimated. */
  def_id: number;
  line_id: number;
  unit: number;
  est: boolean;
  /** In the order taken; once stacked, from the cable entry on. */
  parts: F4Part[];
  /** Top to bottom, once stacked. */
  comps: Compartment[];
  acb: boolean;
  /** It took a bus coupler, an APFC part. */
  bc?: boolean;
  apfc?: boolean;
  /** The side that its cable compartment is on, once the group is ordered. */
  side: Side | '';
}

/** In the order in which a definition is looked for. */
const KINDS: readonly SectionKind[] = ['comp', 'cc', 'acb', 'fs'];

const USUAL_W = 600;
const USUAL_ACB_W = 800;

/** The empty sections: those that take parts first, then the cable compartments. */
export function f4Sections(model: PanelModel, P: F4Constants, notes?: LayoutNote[]): F4RunSection[] {
  const lines = f4Lines(model).flatMap((line) => {
    const kind = !line.parent && KINDS.find((candidate) => hasDef(P.defs[candidate], line.def_id));
    return kind ? [{ ...line, kind }] : [];
  });
  const priced = forUnits(lines, notes, (line, unit) => {
    const { kind, def_id, line_id } = line;
    return emptySection(kind, sectionNumber(line), P, { w: widthOf(kind, line, P), def_id, line_id, unit });
  });
  const cabinets = priced.filter(({ kind }) => kind !== 'cc');
  const cableCompartments = priced.filter(({ kind }) => kind === 'cc');
  return numbered([...cabinets, ...estimatedSections(model, cabinets, P, notes), ...cableCompartments]);
}

function widthOf(kind: SectionKind, line: FlatLine, P: F4Constants): number {
  if (kind === 'comp' || kind === 'fs') return line.w >= LEAST_SECTION_W ? line.w : USUAL_W;
  const given = listedSize(P.defs[kind], line.def_id) || Math.max(0, line.w);
  return given || (kind === 'acb' ? USUAL_ACB_W : USUAL_W);
}

function estimatedSections(
  model: PanelModel,
  cabinets: readonly F4RunSection[],
  P: F4Constants,
  notes?: LayoutNote[],
): F4RunSection[] {
  const housed = new Set(cabinets.map(({ section_no }) => section_no));
  const needs = new Map<number, number>();
  for (const part of model.parts) {
    const number = sectionNumber(part);
    if (F4_FN[part.role] && !housed.has(number))
      needs.set(number, (needs.get(number) ?? 0) + f4Height(part, P).h);
  }
  return [...needs]
    .sort(([a], [b]) => a - b)
    .flatMap(([number, need]) => {
      const units = unitNumbers(Math.ceil(need / P.functional));
      notes?.push(NOTES.estimated(number, units.length));
      return units.map((unit) => emptySection('comp', number, P, { unit, est: true }));
    });
}

function emptySection(
  kind: SectionKind,
  section_no: number,
  P: F4Constants,
  fields: Partial<F4RunSection>,
): F4RunSection {
  return {
    i: 0,
    kind,
    x: 0,
    w: USUAL_W,
    h: P.body_h,
    section_no,
    def_id: 0,
    line_id: 0,
    unit: 1,
    est: false,
    parts: [],
    comps: [],
    acb: kind === 'acb',
    side: '',
    ...fields,
  };
}

/** Gives each section its position in the list. */
export function numbered(sections: F4RunSection[]): F4RunSection[] {
  for (const [index, section] of sections.entries()) section.i = index;
  return sections;
}

/** The height that a section's parts take. */
export function f4Used({ parts }: F4RunSection): number {
  return parts.reduce((sum, { h }) => sum + h, 0);
}

/** The x of a section's centre line. */
export function centreOf({ x, w }: { x: number; w: number }): number {
  return x + w / 2;
}
