// The layout of a motor control centre in one box: a ladder of ducts and rails on its plate, and an entry zone.
import type { LayoutResult } from '../../base/layout.ts';
import type { PanelModel } from '../../base/model.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { r2 } from '../../base/values.ts';
import { DOOR_DEFAULTS } from '../../profiles/door/defaults.ts';
import { MCC_DOOR, type MccDoorProfile, mccFront } from '../../profiles/door/mcc-front.ts';
import { nd } from '../../profiles/parts.ts';
import { brandOf } from '../data/lookup.ts';
import { estimatedNote, noBrandNote } from '../pieces/notes.ts';
import type { LayoutInputs } from '../pieces/placements.ts';
import {
  boxOf,
  holds,
  insideView,
  mirror,
  type PlateBox,
  plateDetails,
  platePos,
  type Zone,
} from '../pieces/plate.ts';
import { placeEntryZone } from './entry-zone.ts';
import { placeLadder } from './ladder.ts';
import { type MccPlan, mccPlan } from './plan.ts';
import { type MccUnits, mccUnits } from './units.ts';

/**
 * Also the measure for the door's side clearance, so both change together.
 */
const COLUMN_PITCH = 50;

/** The MCC profile with its door set as Varo 3D sets it for a box `W` wide. */
function doorProfile(model: PanelModel, rules: Rules, W: number): MccDoorProfile {
  // Without an `MCC2` profile the door is built from the defaults alone.
  const profile: MccDoorProfile = rules.profiles.MCC2 ?? {};
  const door = { ...DOOR_DEFAULTS, ...profile.door };
  const starters = model.parts.filter((part) => part.role === 'starter').length;
  // Spread last into `mcc`, so these values win over those of the profile and of `MCC_DOOR`.
  const columns = { col_pitch: COLUMN_PITCH, item_gap: 25, selector_gap: 25, load_name: { w: 46, h: 20 } };
  // Six starters in a box 600 wide need 6 × 50 = 300 of the 400 left after 200, so the sides keep
  // 100 clear. More than eight starters count as eight here.
  return {
    ...profile,
    door: {
      ...door,
      top_clear: starters <= 2 ? 50 : 100,
      side_clear: W - 200 >= Math.min(starters, 8) * COLUMN_PITCH ? 100 : 50,
      logo: { ...door.logo, x: 15, y: 15 },
      name: { ...door.name, x: -15, y: 15 },
      mcc: { ...MCC_DOOR, ...door.mcc, ...columns },
    },
  };
}

/** Laid out for cables from below, and turned over for cables from above. */
function placeInside(units: MccUnits, plan: MccPlan, box: PlateBox, inputs: LayoutInputs) {
  const plate = platePos(box);
  const { ladder } = plan;
  const entryZone = placeEntryZone(units, ladder, plate, inputs);
  const content = {
    items: [...placeLadder(plan, plate, inputs), ...entryZone.items],
    extra: entryZone.extra,
  };
  const fromTop = inputs.model.entry === 'top';
  // Must follow the placing of both ladder and entry zone, which know only cables from below. On a
  // plate from 12.5 to 987.5 the axis is 500, so an incomer 130 high at 707.5 lands at 162.5.
  if (fromTop) mirror(content, (plate.top + plate.bottom) / 2);
  // The zones are not part of `content`, so the turn does not reach them and their tops are chosen
  // for each case here.
  const ladderZone: Zone = [fromTop ? plate.bottom - ladder : plate.top, ladder];
  // Takes all the height the ladder leaves, which can be more than the plan's least entry height.
  const rest: Zone = [fromTop ? plate.top : plate.top + ladder, box.face.h - ladder];
  return insideView(box, content, [ladderZone, rest], plan);
}

/**
 * Gathers the units, finds a box whose face holds their plan, then places the inside and the door
 * for that box and joins their notes and undrawn parts.
 */
export function layMcc(model: PanelModel, rules: Rules, lib: SymbolLibrary): LayoutResult {
  const brand = brandOf(model);
  // Independent of the box, so it is gathered once and shared by each plan below.
  const units = mccUnits(model, rules, brand);
  // The needs differ from face to face: a narrower one can take more rails, hence wider ducts and
  // a higher ladder. Each face is therefore judged by a plan of its own.
  const box = boxOf(model, rules, (face) => holds(face, mccPlan(units, face)));
  const plan = mccPlan(units, box.face);
  const inside = placeInside(units, plan, box, { model, rules, lib });
  const front = mccFront(model, rules, lib, box.W, box.H, doorProfile(model, rules, box.W), 0);
  // Parts whose row gives only terminals have no device to place, so they are reported here along
  // with what the door could not take.
  return {
    views: { inside: inside.view, front: front.view },
    notDrawn: [...units.bodiless.map((part) => nd(part, 'section')), ...front.notDrawn],
    notes: [...(brand ? [] : [noBrandNote()]), ...estimatedNote(units.est), ...inside.notes, ...front.notes],
    size: { w: box.W, h: box.H, d: box.D },
    palette: 'drovik',
    v3d: {
      ...plateDetails(box, plan),
      rails: plan.rails.map(({ cls, items, used }, i) => ({
        cls,
        n: items.length,
        used: r2(used),
        band: r2(plan.bands[i]),
      })),
      duct: plan.duct.w,
      ladder: r2(plan.ladder),
      entry: r2(plan.entry),
    },
  };
}
