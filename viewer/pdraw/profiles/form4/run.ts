// The whole arrangement of a line-up, in numbers only: which sections stand where, and what each holds.
import type { LayoutNote, NotDrawnEntry } from '../../base/layout.ts';
import type { Swap } from '../../base/layout-details.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import { bySeq } from '../../layout/placement.ts';
import { nd } from '../parts.ts';
import type { F4Constants } from './constants.ts';
import { f4Doors, f4Fill, takeFrom } from './fill.ts';
import { f4Lines, forUnits, hasDef, listedSize, sectionNumber } from './lines.ts';
import { NOTES } from './notes.ts';
import { type CableEntry, f4Order, type GroupContext } from './order.ts';
import { type F4Part, f4Part, f4Space } from './parts.ts';
import { type F4RunSection, f4Sections, numbered } from './sections.ts';
import { f4Stack } from './stack.ts';

/**
 * Starts out empty in `f4Run` and is filled group by group; each group reads `W` and `sections` to
 * find where it begins.
 */
export interface F4RunResult {
  /** Left to right. */
  sections: F4RunSection[];
  notDrawn: NotDrawnEntry[];
  notes: LayoutNote[];
  /** The priced space doors that found no compartment. */
  spares: F4Part[];
  /**
   * Each names by key the part that came in and the one that made way for it.
   */
  swaps: Swap[];
  /** The line-up's width, with the gaps between groups. */
  W: number;
  entry: CableEntry;
}

/**
 * For a priced space door with no height in its definition or on its line.
 */
const USUAL_SPACE_H = 200;

/**
 * Sections and parts are gathered first, then each section number is filled, ordered and stacked
 * as a group of its own. What found no place can be told only after the last group.
 */
export function f4Run(model: PanelModel, P: F4Constants): F4RunResult {
  const entry = model.entry === 'top' ? 'top' : 'bottom';
  const run: F4RunResult = { sections: [], notDrawn: [], notes: [], spares: [], swaps: [], W: 0, entry };
  // Comes before the highest number is taken, because the estimated sections count towards it.
  const sections = f4Sections(model, P, run.notes);
  const parts = partsToPlace(model, P, run.notes);
  if (parts.some(({ guess }) => guess)) run.notes.push(NOTES.heightGuessed());

  const highest = sections.reduce((most, { section_no }) => Math.max(most, section_no), 0);
  const numbers = new Set([...sections, ...parts].map(({ section_no }) => section_no));
  // Visits the numbers in use, not a range, so a mistyped section number of 2000000000 costs one
  // pass. The comparison keeps 10 after 2, which a plain sort would not.
  for (const number of [...numbers].filter((n) => n <= highest).sort((a, b) => a - b)) {
    const ofGroup = ({ section_no }: { section_no: number }) => section_no === number;
    const cabinets = sections.filter(ofGroup);
    const ccs = takeFrom(cabinets, ({ kind }) => kind === 'cc');
    // The filter makes a new array, so `parts` stays complete for `unhoused`. The sort is stable:
    // an incomer and a feeder of 400 each keep the incomer first.
    const tallestFirst = parts.filter(ofGroup).sort((a, b) => b.h - a.h);
    addGroup(run, cabinets, { section_no: number, n_sections: highest, ccs, parts: tallestFirst }, P);
  }

  numbered(run.sections);
  run.notDrawn = unhoused(parts, run.sections);
  if (run.spares.length) run.notes.push(NOTES.spaceDoorsLeft(run.spares.length));
  return run;
}

/** Everything that wants a compartment. Among equal heights the earlier one is served first. */
function partsToPlace(model: PanelModel, P: F4Constants, notes: LayoutNote[]): F4Part[] {
  const inOfferOrder = [...model.parts].sort(bySeq);
  const ofRole = (wanted: PanelPart['role']) =>
    inOfferOrder.filter(({ role }) => role === wanted).map((part) => f4Part(part, P));
  return [
    ...ofRole('incomer'),
    ...ofRole('buscoupler'),
    ...ofRole('feeder'),
    ...ofRole('starter'),
    ...pricedSpaceDoors(model, P, notes),
    ...ofRole('apfc'),
  ];
}

function pricedSpaceDoors(model: PanelModel, P: F4Constants, notes: LayoutNote[]): F4Part[] {
  const { space_doors } = P.defs;
  const lines = f4Lines(model).filter(({ parent, def_id }) => !parent && hasDef(space_doors, def_id));
  return forUnits(lines, notes, (line, unit) => {
    // A size of 0 counts as not given, and a negative height on the line is raised to 0 so that it
    // falls through too.
    const h = listedSize(space_doors, line.def_id) || Math.max(0, line.h) || USUAL_SPACE_H;
    return f4Space(h, sectionNumber(line), { ...line, unit });
  });
}

/** Fills and orders the sections of one number, and puts them at the right end of the line-up. */
function addGroup(run: F4RunResult, cabinets: F4RunSection[], group: GroupContext, P: F4Constants): void {
  // The doors are set aside so that `f4Fill` places equipment alone; they may close only what it
  // leaves free.
  const pricedDoors = takeFrom(group.parts, ({ space }) => space);
  // Null, unlike an empty pool, lets `f4Doors` make doors of its own.
  const pool = pricedDoors.length ? pricedDoors : null;
  f4Fill(cabinets, group.parts, P);
  for (const section of cabinets) f4Doors(section, pool, P);
  // Doors still unused rejoin the group; those left there after ordering become the spares.
  group.parts.push(...pricedDoors);

  const row = f4Order(cabinets, P, run.entry, group);
  // `f4Order` sets `swaps` and `cc_unused` on the group, so both are read after it.
  run.swaps.push(...(group.swaps ?? []));
  run.spares.push(...group.parts.filter(({ space }) => space));
  if (group.cc_unused) run.notes.push(NOTES.cableCompartmentsLeft(group.section_no, group.cc_unused));

  // Only between two rows that have sections: a first group 600 wide puts the next at 600 + 100 =
  // 700.
  if (run.sections.length && row.length) run.W += P.section_gap;
  for (const section of row) {
    section.x = run.W;
    run.W += section.w;
    // Waits for the ordering, whose swaps can still change what a section holds.
    f4Stack(section, run.entry, P);
    run.sections.push(section);
  }
}

/**
 * Parts are matched by identity, so the sections must hold the very objects that `partsToPlace`
 * made. The reason is "height" when the number has a section that takes parts, otherwise
 * "section"; a cable compartment does not count.
 */
function unhoused(parts: readonly F4Part[], sections: readonly F4RunSection[]): NotDrawnEntry[] {
  const housed = new Set(sections.flatMap((section) => section.parts));
  const withCabinet = new Set(
    sections.filter(({ kind }) => kind !== 'cc').map(({ section_no }) => section_no),
  );
  return parts.flatMap((part) =>
    part.p && !housed.has(part) ? nd(part.p, withCabinet.has(part.section_no) ? 'height' : 'section') : [],
  );
}
