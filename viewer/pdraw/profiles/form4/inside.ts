// The inside view of a line-up: sections, busbar, compartments, and each device turned towards its cable compartment.
import type { CoveredBreaker, LayoutView, Placement } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { LinePrimitive } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { clamp, r2 } from '../../base/values.ts';
import { mkPl } from '../../layout/placement.ts';
import { symbolFor } from '../../rules/library.ts';
import { boxPl } from '../frame.ts';
import { partPl } from '../parts.ts';
import { type F4Constants, zoneBottom } from './constants.ts';
import { f4CouplerU } from './coupler.ts';
import { addPlinth, bodyOf, type Canvas, enclosureFields, lineUpView } from './frame.ts';
import { cableMarkSize } from './incomer-lines.ts';
import { arrowX, powerLine, SHORTEST_LINE, verticalBarX } from './mimic.ts';
import { f4AcbNePe, f4AcbNePeBars, neutralBarY } from './neutral-bars.ts';
import { f4IsIncomer, isOutgoing } from './parts.ts';
import { type FedDevice, f4PhaseItems, f4PhOn } from './phase-bars.ts';
import { f4IncRear } from './rear-marks.ts';
import type { F4RunResult } from './run.ts';
import { type Compartment, centreOf, type F4RunSection } from './sections.ts';
import { f4DevBox, f4Sym, markFields, ratingLabel } from './symbols.ts';

/**
 * One object that the helpers below share and add to: they push into `items`, `extra`, `devices`
 * and `cov`, and `f4Inside` reads these only after the last section is done.
 */
interface Inside extends Canvas {
  run: F4RunResult;
  model: PanelModel;
  rules: Rules;
  lib: SymbolLibrary;
  P: F4Constants;
  /** Busbars are drawn in phase colours, in place of droppers and black links. */
  phased: boolean;
  /** The devices drawn so far. */
  devices: FedDevice[];
  cov: CoveredBreaker[];
}

/** Between a turned device and the dropper. */
const DROPPER_CLEARANCE = 30;

/** The view, and in `cov` the breakers that a dead front hides behind covers. */
export function f4Inside(
  run: F4RunResult,
  model: PanelModel,
  rules: Rules,
  lib: SymbolLibrary,
  P: F4Constants,
): LayoutView & { cov: CoveredBreaker[] } {
  // Settled before the first section, because each compartment asks it whether to draw droppers
  // and links.
  const phased = f4PhOn(model, P, lib);
  const inside: Inside = { run, model, rules, lib, P, phased, items: [], extra: [], devices: [], cov: [] };
  for (const section of run.sections) {
    addShell(inside, section);
    // The narrowed compartment is the one that every later step measures from. `index` counts
    // within the section and ends up in pids and in the `comp` field.
    for (const [index, stacked] of section.comps.entries())
      addCompartment(inside, section, f4AcbComp(section, stacked, P), index);
  }

  // Must follow the loop: the phase bars are worked out from the finished items and the devices
  // collected on the way. The answer takes the place of `inside.items`, so the coupler step has to
  // be given `fed`.
  const fed = phased ? f4PhaseItems(run, model, inside.items, inside.devices, P) : inside.items;
  const items = f4CouplerU(run, fed, P, neutralBarY(run, P));
  const extra = [...inside.extra, ...(f4AcbNePe(run, P) ? f4AcbNePeBars(run, P.body_h) : [])];
  return { ...lineUpView('inside', { items, extra }, run, P), cov: inside.cov };
}

/** A section before its compartments: outline, busbar, plinth and what its kind has built in. */
function addShell(inside: Inside, section: F4RunSection): void {
  const { items, lib, P } = inside;
  const { i, x, w, kind } = section;
  const body = bodyOf(section);
  const outline = f4Sym(lib, 'F4_SECTION_INSIDE', 'ENCL_INSIDE');
  // `P.bus.y` is the bar's centre line, hence the half height. With an inset of 30, a section 800
  // wide gets a bar of 740.
  const bus = { x: x + P.bus.inset, y: P.bus.y - P.bus.h / 2, w: w - 2 * P.bus.inset, h: P.bus.h };
  items.push(
    boxPl(`in:sec${i + 1}`, outline, body, enclosureFields('section', section)),
    boxPl(`in:bus${i + 1}`, 'BUSBAR_H', bus, { layer: 'infra', role: 'busbar', sec: i }),
  );
  addPlinth(inside, 'in', section);
  // Only these two kinds have a symbol that fills the whole body; the others are done here.
  if (kind !== 'cc' && kind !== 'fs') return;
  const sym = kind === 'cc' ? f4Sym(lib, 'F4_CC_INSIDE') : f4Sym(lib, 'SECTION_FS_INSIDE', 'ENCL_INSIDE');
  items.push(boxPl(`in:${kind}${i + 1}`, sym, body, { layer: 'infra', movable: false, role: kind, sec: i }));
}

/** An ACB's definition may be as high as the section: its compartment is drawn within the functional zone. */
function f4AcbComp(section: F4RunSection, compartment: Compartment, P: F4Constants): Compartment {
  if (section.kind !== 'acb' || !P.acb_one_door) return compartment;
  // Cuts the compartment to the zone: one from 0 to 2000 with a zone from 300 to 1900 becomes y
  // 300, h 1600. If 50 or less would remain, the compartment is kept as it was. The run's own
  // compartment is not changed, since a copy is answered.
  const top = Math.max(compartment.y, P.top_zone);
  const h = Math.min(compartment.y + compartment.h, zoneBottom(P)) - top;
  return h > 50 ? { ...compartment, y: r2(top), h: r2(h) } : compartment;
}

/**
 * Draws one compartment and all that hangs on its device. The device's placement is made first,
 * because the link, the rear marks, the outgoing line, the cable and the cover entry all start
 * from its box or pid.
 */
function addCompartment(
  inside: Inside,
  section: F4RunSection,
  compartment: Compartment,
  index: number,
): void {
  const { items, extra, P, phased } = inside;
  for (const y of [compartment.y, compartment.y + compartment.h]) {
    const boundary = line(`in:comp${section.i + 1}`, section.x, y, section.x + section.w, y);
    extra.push({ ...boundary, lw: 'normal', c: '#00b000', pr: 'section' });
  }
  // A compartment without a part still shows its boundaries, but nothing else.
  const part = compartment.part.p;
  if (!part) return;

  const incomer = f4IsIncomer(compartment.part);
  const besideDropper = section.kind === 'comp';
  // In a compartment section exactly one of three holds: phase colours, an incomer fed from the
  // rear, or a dropper with its link. An unset `incomer_rear` counts as yes; only an explicit
  // false gives an incomer a dropper.
  const feedsRear = besideDropper && !phased && incomer && P.incomer_rear !== false;
  const hasDropper = besideDropper && !phased && !feedsRear;
  const device = { part, section, compartment, pl: devicePl(inside, section, compartment, part, index) };

  if (hasDropper) items.push(dropper(device, index, P));
  items.push(device.pl);
  // What stands in an `fs` section is kept from the phase bars, which are built from this list.
  if (section.kind !== 'fs') inside.devices.push(device);
  if (besideDropper && (incomer || isOutgoing(compartment.part))) inside.cov.push(covered(device));
  if (feedsRear) extra.push(...f4IncRear(part, device.pl, inside.run.entry));
  if (hasDropper) extra.push(dropperLink(device, P));
  if (besideDropper && P.arrows === 'inside') addOutgoingLine(inside, device);
  items.push(label(device, inside));
  if (incomer && P.incomer_line === 'inside') addIncomingCable(inside, device);
}

/** A heavy black line. */
function line(g: string, x1: number, y1: number, x2: number, y2: number): LinePrimitive {
  return { t: 'line', x1: r2(x1), y1: r2(y1), x2: r2(x2), y2: r2(y2), lw: 'heavy', c: '#000', g };
}

/**
 * Any side but 'R', an empty one included, puts the bar on the right. `verticalBarX` splits the
 * cases in the same way, and the two must agree or devices would be placed off the wrong edge.
 */
const isBusRight = (section: F4RunSection) => section.side !== 'R';

const middleOf = ({ y, h }: Compartment) => y + h / 2;

/** The x of the dropper's edge that faces the devices. */
function dropperEdge(section: F4RunSection, P: F4Constants): number {
  // Half the dropper's width from its centre towards the devices: with the centre at 540 and a
  // width of 20, the edge is 530 when the bar is on the right.
  return verticalBarX(section, section.side, P) + (isBusRight(section) ? -P.dropper.w : P.dropper.w) / 2;
}

/** Outgoing devices of a compartment section lie on their side next to the dropper; all others stand in the middle. */
function devicePl(
  { model, rules, lib, P }: Inside,
  section: F4RunSection,
  compartment: Compartment,
  part: PanelPart,
  index: number,
): Placement {
  const sym = symbolFor(part, 'inside', rules, lib, model);
  const own = f4DevBox(part, sym, rules, lib);
  const turned = section.kind === 'comp' && !f4IsIncomer(compartment.part);
  // A quarter turn swaps width and height, so the fitting below works with the box as it lies on
  // the drawing.
  const box = turned ? { w: own.h, h: own.w } : own;

  // Keeps free the dropper with its clearance on one side and the arrow plus 40 on the other. A
  // section of 600 with `c` 60, dropper width 20 and arrow 40 leaves 600 - 100 - 80 = 420.
  const roomAcross =
    section.w - (P.dropper.c + P.dropper.w / 2 + DROPPER_CLEARANCE) - (P.power_line.arrow + 40);
  const roomDown = compartment.h - 2 * P.dropper.inset - 10;
  // The tighter direction decides, and a device is only ever shrunk. With 420 across and 150 down,
  // a box of 525 by 100 gets scale 0.8 and becomes 420 by 80. Negative room gives 0, and the floor
  // of 1 prevents division by zero.
  const scale = clamp(Math.min(roomAcross / Math.max(1, box.w), roomDown / Math.max(1, box.h)), 0, 1);
  const [w, h] = [r2(box.w * scale), r2(box.h * scale)];
  const y = middleOf(compartment) - h / 2;
  const fields = { sec: section.i, comp: index };
  if (!turned) return partPl(part, sym, centreOf(section) - w / 2, y, w, h, fields);

  const busRight = isBusRight(section);
  // The side facing the dropper is fixed and the width grows away from it: from an edge at 530, a
  // device 420 wide runs from 80 to 500.
  const x = dropperEdge(section, P) + (busRight ? -DROPPER_CLEARANCE - w : DROPPER_CLEARANCE);
  // Mirrored, a starter has its breaker next to the dropper.
  const mirror = part.role === 'starter' ? ({ my: 1 } as const) : {};
  return partPl(part, sym, x, y, w, h, { ...fields, rot: busRight ? 270 : 90, ...mirror });
}

/**
 * The vertical bar of a single compartment, shortened by the inset at both ends, so droppers of
 * neighbouring compartments do not meet.
 */
function dropper({ section, compartment }: FedDevice, index: number, P: F4Constants): Placement {
  const { w, inset } = P.dropper;
  const x = verticalBarX(section, section.side, P) - w / 2;
  const box = { x, y: compartment.y + inset, w, h: compartment.h - 2 * inset };
  const fields = { layer: 'infra', role: 'busbar', sec: section.i } as const;
  return boxPl(`in:drop${section.i + 1}_${index + 1}`, 'BUSBAR_V', box, fields);
}

/**
 * Runs at mid-height, where the device is centred too, from the dropper to the device's nearer
 * side. For a turned device this bridges just the clearance.
 */
function dropperLink({ part, pl, section, compartment }: FedDevice, P: F4Constants): LinePrimitive {
  const y = middleOf(compartment);
  return line(`in:link:${part.key}`, dropperEdge(section, P), y, isBusRight(section) ? pl.x + pl.w : pl.x, y);
}

/**
 * `pid` ties the entry to the device's placement, and `arrow` is false only for the role
 * 'incomer'.
 */
function covered({ part, pl, section }: FedDevice): CoveredBreaker {
  return {
    pid: pl.pid,
    key: part.key,
    sx: r2(section.x),
    sw: section.w,
    busRight: isBusRight(section),
    arrow: part.role !== 'incomer',
  };
}

/**
 * The line fills the gap between the arrow and the device's side away from the dropper. Arrow and
 * line share the compartment's mid-height.
 */
function addOutgoingLine(
  { items, extra, lib, P }: Inside,
  { part, pl, section, compartment }: FedDevice,
): void {
  const { arrow, w } = P.power_line;
  const toLeft = isBusRight(section);
  const x = arrowX(section, section.side, arrow);
  const y = middleOf(compartment);
  const [left, right] = toLeft ? [x + arrow, pl.x] : [pl.x + pl.w, x];
  // A gap too short for a line still gets its arrow.
  if (right - left > SHORTEST_LINE)
    extra.push(powerLine(`in:pline:${part.key}`, left, y - w / 2, right - left, w));
  items.push(
    mkPl(`in:arrow:${part.key}`, f4Sym(lib, 'F4_POWER_ARROW'), x, y - arrow / 2, arrow, arrow, {
      ...markFields('arrow', pl.pid, section.i),
      mx: toLeft ? 1 : 0,
    }),
  );
}

/** In the compartment's top corner on the cable side. */
function label({ part, section, compartment }: FedDevice, { lib, P }: Inside): Placement {
  const { inset } = P.label;
  // Caps the label at a third of the section and of the compartment, so one 90 high gets a label
  // of at most 30.
  const w = Math.min(P.label.w, section.w / 3);
  const h = Math.min(P.label.h, compartment.h / 3);
  const x = isBusRight(section) ? section.x + inset : section.x + section.w - inset - w;
  return ratingLabel(part, lib, { x, y: compartment.y + inset, w, h }, section.i);
}

/**
 * The cable hangs from the device's own centre, and its mark sits one inset above the
 * compartment's bottom.
 */
function addIncomingCable(
  { items, extra, lib, P }: Inside,
  { part, pl, section, compartment }: FedDevice,
): void {
  const { w, h } = cableMarkSize(P);
  const cx = centreOf(pl);
  const y = compartment.y + compartment.h - P.dropper.inset - h;
  // Without room below the device, both mark and line are dropped: in a compartment from 0 to 400
  // with inset 20 and a mark 50 high, `y` is 330, so a device that ends at 330 or lower gets none.
  if (y <= pl.y + pl.h) return;
  const pid = `in:cable:${part.key}`;
  extra.push(line(pid, cx, pl.y + pl.h, cx, y));
  items.push(
    mkPl(pid, f4Sym(lib, 'F4_CABLE_RYB'), cx - w / 2, y, w, h, markFields('cable', pl.pid, section.i)),
  );
}
