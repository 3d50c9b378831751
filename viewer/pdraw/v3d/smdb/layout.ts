// The layout of an SMDB in one of Varo 3D's three patterns. It is the same for top and for bottom cable entry.
import type { LayoutResult } from '../../base/layout.ts';
import type { PanelModel } from '../../base/model.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { r2 } from '../../base/values.ts';
import { DOOR_DEFAULTS, type DoorProfile } from '../../profiles/door/defaults.ts';
import { wallFront } from '../../profiles/door/wall-front.ts';
import type { SmdbPattern } from '../family.ts';
import type { LayoutInputs } from '../pieces/placements.ts';
import {
  boxOf,
  holds,
  insideView,
  type Needs,
  type Plate,
  type PlateContent,
  plateDetails,
  platePos,
} from '../pieces/plate.ts';
import { type Board, boardOf } from './board.ts';
import { placeColumns, planB } from './columns.ts';
import { placeDinZone, planC } from './din-zone.ts';
import { placeRow, planA } from './row.ts';

/** A pattern's plan, which is the same for every box, and how it is placed on the plate of a box `boxH` high. */
interface Planned {
  /**
   * Worked out without a plate, because the box is chosen by whether this fits.
   */
  plan: Needs;
  place(plate: Plate, boxH: number): PlateContent;
}

/**
 * Each entry makes its plan once and `place` keeps hold of it, so the parts are placed by the same
 * numbers that the box was chosen for. The Record type makes a pattern without an entry a compile
 * error.
 */
const PATTERNS: Record<SmdbPattern, (board: Board, inputs: LayoutInputs) => Planned> = {
  A(board, inputs) {
    const plan = planA(board);
    return { plan, place: (plate) => placeRow(board, plan, plate, inputs) };
  },
  B(board, inputs) {
    const plan = planB(board);
    return { plan, place: (plate, boxH) => placeColumns(board, plan, plate, boxH, inputs) };
  },
  C(board, inputs) {
    const plan = planC(board);
    return {
      plan,
      place(plate, boxH) {
        // A DinPlan is also a ColumnsPlan whose `drop` already leaves room for the rails, so the
        // columns need no special case. `placeDinZone` then measures upward from that same `drop`.
        const { items, extra } = placeColumns(board, plan, plate, boxH, inputs);
        return { items: [...items, ...placeDinZone(plan, plate, inputs)], extra };
      },
    };
  },
};

/** The SMDB profile with its door set as Varo 3D sets it. */
function doorProfile(rules: Rules): DoorProfile {
  const profile: DoorProfile = rules.profiles.SMDB2 ?? {};
  // Later spreads win: defaults, then the profile's door, then the fixed values below. `logo` and
  // `name` are spread one level deeper to keep their other fields, and new objects leave the
  // shared rules unchanged.
  const door = { ...DOOR_DEFAULTS, ...profile.door };
  return {
    ...profile,
    door: {
      ...door,
      logo: { ...door.logo, x: 20, y: 20 },
      name: { ...door.name, x: -20, y: 20 },
      top_clear: 60,
      meter_centre_below_top: 150,
      lamp_pitch: 50,
      lamp_to_meter_gap: 60,
      danger_above_bottom: 200,
      show_danger: true,
      leaf_of_meter: 'left',
    },
  };
}

/**
 * The order matters: board, plan, box, plate, then placement, each step using the one before. The
 * front is drawn last, at the size of the chosen box.
 */
export function layoutSmdb(
  model: PanelModel,
  rules: Rules,
  lib: SymbolLibrary,
  pattern: SmdbPattern,
): LayoutResult {
  const board = boardOf(model, rules, pattern === 'C');
  const { plan, place } = PATTERNS[pattern](board, { model, rules, lib });
  const box = boxOf(model, rules, (face) => holds(face, plan));
  const plate = platePos(box);
  // The bottom zone is given as its top and height: a plate ending at 1187.5 with a zone of 150
  // gives 1037.5 and 150.
  const inside = insideView(box, place(plate, box.H), [[plate.bottom - board.bz, board.bz]], plan);
  const front = wallFront(model, rules, lib, box.W, box.H, doorProfile(rules));
  return {
    views: { inside: inside.view, front: front.view },
    notDrawn: front.notDrawn,
    notes: [...board.notes, ...inside.notes, ...front.notes],
    size: { w: box.W, h: box.H, d: box.D },
    palette: 'mono',
    v3d: {
      ...plateDetails(box, plan),
      pattern,
      bottom_zone: r2(board.bz),
      stubs: board.stubs,
      brand: board.brand,
    },
  };
}
