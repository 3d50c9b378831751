// The layout of the MDB2 profile: chooses the drawing by the number of cubicles, and frames those that are not line-ups
// in the Form 4 manner.
import type { LayoutResult } from '../../base/layout.ts';
import type { PanelModel } from '../../base/model.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import type { ProfileDefinition } from '../../rules/registry.ts';
import { doorItems } from '../door/items.ts';
import { inset, platePl } from '../frame.ts';
import { constantsOf } from '../parts.ts';
import {
  type Board,
  type Drawn,
  firstIncomer,
  freshBoard,
  neutralAndEarth,
  outline,
  resultOf,
  sectionBox,
  sectionDim,
  sectionDoor,
  sectionOutline,
} from './board.ts';
import { MDB2_DEFAULTS, type MdbConstants } from './defaults.ts';
import { drovikBusbar, placeDrovikLineup, placeDrovikSingle } from './drovik.ts';
import { mdb2Lineup } from './lineup.ts';
import { MDB_NOTES } from './notes.ts';
import { placeRows, rowsBusbar } from './rows.ts';
import { type MdbSection, mdbSections } from './sections.ts';

/**
 * The layout function can be named here before its declaration because function declarations are
 * hoisted.
 */
export const MDB_PROFILE: ProfileDefinition = {
  order: 30,
  when: ({ type }) => type === 'MDB',
  layout: layoutMDB2,
  defaults: MDB2_DEFAULTS,
};

/**
 * Splits the panel into sections, places the breakers on a shared board, then draws both views
 * from that board. A Form 4 style line-up leaves early and builds its own result.
 */
export function layoutMDB2(model: PanelModel, rules: Rules, lib: SymbolLibrary): LayoutResult {
  const P = constantsOf<MdbConstants>(rules, 'MDB2');
  const sections = mdbSections(model, P);
  // `sections` is an array that also carries `skipped` and `notes`; the note on skipped lines
  // comes first.
  const notes = [...(sections.skipped.length ? [MDB_NOTES.noSize(sections.skipped)] : []), ...sections.notes];
  const isLineup = sections.length > 1;
  if (isLineup && P.lineup !== 'drovik') return mdb2Lineup(model, rules, lib, P, sections, notes, []);

  // The board takes its width from the last section, so there must be at least one; a panel
  // without enclosures still gets one of 800.
  const board = freshBoard({ model, rules, lib, P, sections, notes, notDrawn: [] });
  const inRows = !isLineup && P.single !== 'drovik';
  // Placing must come before the views: they read `placed`, and the line-up marks the sections
  // that hold an ACB, which get no plate.
  if (inRows) placeRows(board);
  else if (isLineup) placeDrovikLineup(board);
  else placeDrovikSingle(board);
  return resultOf(board, inside(board, inRows), front(board));
}

function inside(board: Board, inRows: boolean): Drawn {
  // A lone section would only repeat the board's own outline.
  const outlined = board.sections.length > 1 ? board.sections : [];
  const busbar = inRows ? rowsBusbar(board) : drovikBusbar(board);
  const plateOf = (section: MdbSection) =>
    platePl(`in:plate${section.i + 1}`, inset(sectionBox(board, section), 25));
  return {
    items: [
      outline(board, 'in:encl', 'ENCL_INSIDE'),
      ...outlined.map((section) => sectionOutline(board, section, 'ENCL_INSIDE')).reverse(),
      ...board.placed.map(({ pl }) => pl),
      ...board.sections.filter(({ acb }) => !acb).map(plateOf),
      ...busbar.items,
      // The rows have their busbar at the top whatever the cable entry.
      ...neutralAndEarth(board, board.P.bar_side, board.topEntry && !inRows),
    ],
    extra: busbar.extra,
  };
}

/**
 * Besides drawing, this adds the door's notes and refusals to the board, so it has to run before
 * the result is put together.
 */
function front(board: Board): Drawn {
  const { model, rules, lib, P, sections } = board;
  const metered = meteredSection(board);
  const items = [outline(board, 'fr:encl', 'ENCL_FRONT')];
  for (const section of sections) {
    const door = sectionDoor(board, section);
    items.push(...door.items);
    // Compared by identity: `placed` must hold the very section objects of the board, or no door
    // would get the items.
    if (section !== metered) continue;
    const mounted = doorItems(model, rules, lib, { D: P.door, leaves: door.leaves });
    items.push(...mounted.items);
    board.notes.push(...mounted.notes);
    board.notDrawn.push(...mounted.notDrawn);
  }
  // The inside view gets the same dimensions later, in `resultOf`.
  return { items, extra: sections.length > 1 ? sections.flatMap(sectionDim) : [] };
}

/** The section whose door carries the door items: the incomer's, else the largest breaker's. */
function meteredSection(board: Board): MdbSection {
  // Sorts a copy, because `placed` keeps the order of placing, by which the first incomer is
  // found. Among equal currents the one placed first wins.
  const [largest] = [...board.placed].sort((a, b) => b.part.current - a.part.current);
  // When every breaker was refused, the first section's door carries the items.
  return (firstIncomer(board) ?? largest)?.section ?? board.sections[0];
}
