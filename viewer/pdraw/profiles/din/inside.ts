// The inside view of a DIN plate. Ducts, rails and bars end with the plate; a device below it is reported instead.
import type { LayoutView, NotDrawnEntry, Placement } from '../../base/layout.ts';
import type { PanelPart } from '../../base/model.ts';
import type { Primitive, Rect } from '../../base/primitive.ts';
import { r2 } from '../../base/values.ts';
import { dimPrims } from '../../layout/dimensions.ts';
import { nBar, peBar } from '../bars/n-pe.ts';
import { phLinks, phPhases, phPoles } from '../bars/phase-links.ts';
import { terminalPl } from '../bars/terminal.ts';
import { boxPl, overallDims, platePl, viewOf } from '../frame.ts';
import { nd } from '../parts.ts';
import type { DinConstants } from './defaults.ts';
import { devicePl, itemPls, type LayoutInputs } from './devices.ts';
import { isPlateItem, itemNotDrawn } from './items.ts';
import type { DinPlan } from './plan.ts';
import { type DinRail, runsOf, TOLERANCE } from './rails.ts';

/** The view while it is filled. */
interface Plate extends LayoutInputs {
  plan: DinPlan;
  P: DinConstants;
  items: Placement[];
  /** What lies below the plate's bottom. */
  cut: NotDrawnEntry[];
}

const SYMBOLS = { duct: 'DUCT', rail: 'DIN_RAIL', comb: 'COMB_BUSBAR' };

const infraPl = (pid: string, role: keyof typeof SYMBOLS, box: Rect, attrs = {}) =>
  boxPl(pid, SYMBOLS[role], box, { layer: 'infra', role, attrs });

/** The pid of one of several pieces: the first has no number. */
const piecePid = (pid: string, index: number) => (index ? `${pid}_${index + 1}` : pid);

/**
 * The tolerance keeps a device that ends exactly at the plate's bottom from being lost to
 * rounding.
 */
const endsOnPlate = ({ plan }: Plate, { y, h }: Rect) => y + h <= plan.box.h + TOLERANCE;

/**
 * Ducts, rails and bars are shortened to the room left, and dropped without an entry in `cut` when
 * they start at the bottom or below. On a plate 300 high, a rail 35 high at y 274.5 becomes 25.5
 * high. They are fixed, so the user can't move them.
 */
function addInfra({ plan, items }: Plate, pl: Placement): void {
  const room = plan.box.h - pl.y;
  if (room > TOLERANCE) items.push({ ...pl, h: Math.min(pl.h, r2(room)), movable: false });
}

function addDucts(plate: Plate): void {
  const { box, rails, devBottom } = plate.plan;
  const { duct_w } = plate.P;
  // The side ducts stop at the end of the device rows; the incomer and the terminals below have no
  // ducts beside them.
  const upright = { y: 0, w: duct_w, h: devBottom };
  const across = { x: duct_w, w: box.w - 2 * duct_w, h: duct_w };
  addInfra(plate, infraPl('in:duct_l', 'duct', { ...upright, x: 0 }));
  addInfra(plate, infraPl('in:duct_r', 'duct', { ...upright, x: box.w - duct_w }));
  addInfra(plate, infraPl('in:duct_t', 'duct', { ...across, y: 0 }));
  // Each row is closed by a duct whose top is the row's `bottom`, so the last one ends at
  // `devBottom`: 188 + 40 = 228.
  for (const [i, { bottom }] of rails.entries())
    addInfra(plate, infraPl(`in:duct${i + 1}`, 'duct', { ...across, y: bottom }));
}

/** One rail between the side ducts; on a row with plate items, a piece under each run of the others. */
function railPieces({ plan, P }: Plate, { items }: DinRail): { x: number; w: number }[] {
  const width = plan.box.w - 2 * P.duct_w;
  if (!items.some(isPlateItem)) return [{ x: P.duct_w, w: width }];
  // The runs are sought from left to right, so a sorted copy is used and the rail's own order
  // stays untouched. A row with nothing but plate items has no run and gets no rail.
  const runs = runsOf(
    [...items].sort((a, b) => a.x - b.x),
    (item) => !isPlateItem(item),
    (gap) => gap < P.plate_gap - TOLERANCE,
  );
  // Item positions count from one end clamp inside the duct, so `duct_w + x` already starts one
  // clamp before the item. A contactor 44 wide at 225.15 gets a rail from 220, 44 + 2 × 5.15 =
  // 54.3 wide. The right duct limits the piece.
  return runs.map(({ x, w }) => ({ x: P.duct_w + x, w: Math.min(w + 2 * P.end_clamp, width - x) }));
}

function addRail(plate: Plate, rail: DinRail, number: number): void {
  const { P } = plate;
  const origin = P.duct_w + P.end_clamp;
  for (const [i, piece] of railPieces(plate, rail).entries()) {
    const box = { ...piece, y: rail.cy - P.rail_h / 2, h: P.rail_h };
    addInfra(plate, infraPl(piecePid(`in:rail${number}`, i), 'rail', box));
  }
  for (const [i, { x, w, h }] of rail.combs.entries()) {
    // The comb lies above the breakers it feeds. For MCBs 88 high centred on 124, whose top is at
    // 80, a `comb` of 20 puts it at 66 to 74, which leaves 6 free.
    const box = { x: origin + x, y: rail.cy - h / 2 - P.comb + 6, w, h: 8 };
    addInfra(plate, infraPl(piecePid(`in:comb${number}`, i), 'comb', box, { NAME: 'L1-L2-L3' }));
  }
  for (const item of rail.items) {
    const box = { x: r2(origin + item.x), y: r2(rail.cy - item.h / 2), w: item.w, h: item.h };
    // An item is drawn whole or not at all, unlike a rail. A motor's contactor and overload
    // therefore go together, and both get the number of the rail.
    if (endsOnPlate(plate, box))
      plate.items.push(...itemPls(plate, item, box).map((pl) => ({ ...pl, rail: number })));
    else plate.cut.push(itemNotDrawn(item, 'height'));
  }
}

/** The R Y B bars of a large MCCB, from the last duct down to it. */
function incomerBars({ plan, lib, P }: Plate, part: PanelPart, box: Rect): Placement[] {
  const isLarge = part.device === 'mccb' && part.current >= P.inc_rst_from_a;
  if (!isLarge || P.inc_rst === false || !lib.get('F4_BUS_LINE')) return [];
  const byCurrent = Math.max(P.phase_min_w, part.current * P.inc_rst_w_a);
  // The smaller width wins, so a narrow breaker can push the bars below `phase_min_w` to keep them
  // within its poles.
  const w = r2(Math.min((P.phase_fit * box.w) / phPoles(part), byCurrent));
  const phases = phPhases(part, { k: 0 });
  // The bars start at the top edge of the last duct and end at the incomer's top, for example from
  // 579 to 639.
  return phLinks('in:incrst', part, box, phases, w, plan.devBottom - P.duct_w, box.y, 'incomer', 0);
}

function addIncomer(plate: Plate): void {
  const { incomer, zoneTop } = plate.plan;
  if (!incomer) return;
  const { part } = incomer;
  // The stored box gives only the size and its source; the position is set here, at the top of the
  // zone under the rails.
  const box = { ...incomer.box, x: plate.P.inc_x, y: zoneTop };
  if (endsOnPlate(plate, box))
    plate.items.push(devicePl(plate, part, box, box.src), ...incomerBars(plate, part, box));
  else plate.cut.push(nd(part, 'height'));
}

function addTerminals(plate: Plate): void {
  const { P, lib } = plate;
  const { terminals, zoneTop } = plate.plan;
  let number = 1;
  for (const [i, { widths }] of terminals.rails.entries()) {
    const y = zoneTop + i * P.term_row;
    // The rail sits 5 below the terminals' top, which centres its 35 in their height of 45.
    const rail = { x: terminals.x, y: y + 5, w: terminals.w, h: P.rail_h };
    addInfra(plate, infraPl(`in:trail${i + 1}`, 'rail', rail));
    let x = terminals.x + P.end_clamp;
    for (const w of widths) {
      const box = { x, y, w, h: P.term_h };
      if (endsOnPlate(plate, box)) plate.items.push(terminalPl(number, box, lib));
      // The number also rises for a terminal that doesn't fit, so those drawn keep their place in
      // the whole sequence.
      number++;
      x += w;
    }
  }
}

function addBars(plate: Plate): void {
  const { terminals, nTop, peTop } = plate.plan;
  const span = { x: terminals.x, w: terminals.w, h: plate.P.bar_h };
  addInfra(plate, nBar({ ...span, y: nTop }));
  addInfra(plate, peBar({ ...span, y: peTop }));
}

/** The height of every rail's zone, and of what is free under all. */
function zoneDims({ box, rails, needed }: DinPlan): Primitive[] {
  const zones = rails.map(({ y0, bottom }) => [y0, bottom]);
  // A remainder of half a millimetre or less gets no dimension, as it could be labelled 0. With
  // 366 needed of 800 the last zone reads 434.
  if (needed < box.h - 0.5) zones.push([needed, box.h]);
  const x = box.w + 30;
  return zones.flatMap(([from, to]) => dimPrims(x, from, x, to, Math.round(to - from), false, null, 'zones'));
}

export function dinInside(
  inputs: LayoutInputs,
  plan: DinPlan,
  P: DinConstants,
): { view: LayoutView; cut: NotDrawnEntry[] } {
  const { box } = plan;
  // The functions below all append to this one object, so their order sets the order of the
  // placements and of the devices reported: rail items first, then the incomer.
  const plate: Plate = { ...inputs, plan, P, items: [platePl('in:plate', box)], cut: [] };
  addDucts(plate);
  for (const [i, rail] of plan.rails.entries()) addRail(plate, rail, i + 1);
  addIncomer(plate);
  addTerminals(plate);
  addBars(plate);
  const view = viewOf('inside', box, plate.items, [...overallDims(box), ...zoneDims(plan)]);
  // The bounds are widened to take in the zone dimensions, which stand 30 to the right of the
  // plate.
  return { view: { ...view, bounds: { ...view.bounds, x1: box.w + 70 } }, cut: plate.cut };
}
