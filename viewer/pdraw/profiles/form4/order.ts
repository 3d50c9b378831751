// The order of one group's sections from left to right: compartment sections in pairs around their cable
// compartments, and the special sections beside or between them.
import type { Swap } from '../../base/layout-details.ts';
import type { PanelModel } from '../../base/model.ts';
import type { F4Constants } from './constants.ts';
import { f4Fill, f4Repair, takeFrom } from './fill.ts';
import { type F4Function, type F4Part, f4IsIncomer } from './parts.ts';
import type { F4RunSection } from './sections.ts';

export type CableEntry = PanelModel['entry'];

/** What the order needs to know of a group, and what it reports. */
export interface GroupContext {
  section_no: number;
  /** The highest section number of the line-up. */
  n_sections: number;
  /** The group's cable compartments. */
  ccs: readonly F4RunSection[];
  /** The parts that no section has taken. Changed in place. */
  parts: F4Part[];
  swaps?: Swap[];
  /** How many cable compartments stand at the end for want of a section. */
  cc_unused?: number;
}

type Specials = Record<'apfc' | 'acbFeeders' | 'acbIncomers' | 'fs' | 'couplers', F4RunSection[]>;

/** The group's sections, without its cable compartments, become its whole row. Leftover parts get a second try. */
export function f4Order(
  sections: readonly F4RunSection[],
  P: F4Constants,
  entry: CableEntry,
  group: GroupContext,
): F4RunSection[] {
  const ready = [...sections];
  const specials = pullSpecials(ready, P);
  const ccs = [...group.ccs];
  const startsLeft = entry !== 'top' && group.section_no % 2 === 0;
  const { row, leftPairOpen } = interleave(ready, ccs, startsLeft);

  f4Fill(row, group.parts, P);
  group.swaps = group.parts.length ? f4Repair(row, group.parts, P) : [];

  if (group.n_sections === 1) placeAroundIncomer(row, specials, leftPairOpen);
  else placeTowardsNeighbour(row, specials, group.section_no);
  group.cc_unused = ccs.length;
  return [...row, ...ccs];
}

/** The current of a section's first part. */
const f4Main = ({ parts }: F4RunSection) => parts[0]?.current ?? 0;

/** Takes the sections that have no cable compartment of their own out of the list, each kind by rising current. */
function pullSpecials(sections: F4RunSection[], P: F4Constants): Specials {
  const pull = (wanted: (section: F4RunSection) => unknown) =>
    takeFrom(sections, (section) => Boolean(wanted(section))).sort((a, b) => f4Main(a) - f4Main(b));
  const pullAcbs = (fn: F4Function) => pull(({ parts: [first] }) => first?.acb && first.fn === fn);
  return {
    apfc: pull(({ apfc }) => P.apfc_pull && apfc),
    acbFeeders: pullAcbs('Feeder'),
    acbIncomers: pullAcbs('Incomer'),
    fs: pull(({ kind }) => kind === 'fs'),
    couplers: pull(({ bc }) => bc),
  };
}

/**
 * Grows the row by a pair of sections at one end, then at the other. The first of a pair takes the next of `ccs`
 * to its outer side and the second closes it in. An empty ACB section only passes the turn to the other end.
 */
function interleave(sections: readonly F4RunSection[], ccs: F4RunSection[], startsLeft: boolean) {
  const row: F4RunSection[] = [];
  const pairOpen = { left: false, right: false };
  let end: 'left' | 'right' = startsLeft ? 'left' : 'right';
  const add = (section: F4RunSection) => (end === 'left' ? row.unshift(section) : row.push(section));

  for (const section of sections) {
    const opensPair = !pairOpen[end];
    section.side = opensPair === (end === 'left') ? 'L' : 'R';
    add(section);
    if (!section.acb) {
      // While a pair is open on the left, the right end gets no cable compartment.
      if (opensPair && !pairOpen.left && ccs.length) add(ccs.shift()!);
      pairOpen[end] = opensPair;
    }
    if (section.acb || !opensPair) end = end === 'left' ? 'right' : 'left';
  }
  return { row, leftPairOpen: pairOpen.left };
}

/** In a line-up of one group: incomers in the middle, the others alternately on the right and on the left. */
function placeAroundIncomer(row: F4RunSection[], specials: Specials, startsLeft: boolean): void {
  const compartmentSections = row.filter(({ kind }) => kind === 'comp').length;
  for (const section of specials.acbIncomers) row.splice(incomerIndex(row, compartmentSections), 0, section);

  let lastWentLeft = !startsLeft;
  const goesLeft = () => (lastWentLeft = !lastWentLeft);
  const addAtEnd = (section: F4RunSection) => (goesLeft() ? row.unshift(section) : row.push(section));

  let incomerAt = Math.max(
    0,
    row.findLastIndex(({ parts }) => parts.some(f4IsIncomer)),
  );
  for (const section of [...specials.fs, ...specials.acbFeeders]) {
    if (specials.acbIncomers.length) row.splice(goesLeft() ? incomerAt++ : incomerAt + 1, 0, section);
    else addAtEnd(section);
  }
  for (const section of specials.apfc) {
    addAtEnd(section);
    if (section.kind === 'fs') section.side = lastWentLeft ? 'R' : 'L';
  }
  specials.couplers.forEach(addAtEnd);
}

function incomerIndex(row: readonly F4RunSection[], compartmentSections: number): number {
  if (compartmentSections <= 2) return 0;
  if (compartmentSections % 2) return Math.floor((row.length - 1) / 2);
  const middle = Math.floor(row.length / 2);
  return row[middle].kind === 'cc' && row[middle].w === 600 ? middle - 1 : middle;
}

/** In a line-up of several groups: incomers and couplers face the middle, where the first two groups meet. */
function placeTowardsNeighbour(row: F4RunSection[], specials: Specials, sectionNo: number): void {
  const { fs, acbFeeders, apfc, acbIncomers, couplers } = specials;
  const outwards = [...fs, ...acbFeeders, ...apfc, ...acbIncomers, ...couplers];
  if (sectionNo === 1) row.push(...outwards);
  else row.unshift(...outwards.reverse());
}
