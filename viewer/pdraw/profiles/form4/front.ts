// The front view of a line-up: a door for each compartment, the metering on an incomer's door, and the busbar mimic.
import type { LayoutNote, LayoutView, NotDrawnEntry, Placement } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Primitive, Rect } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { r2 } from '../../base/values.ts';
import { mkPl } from '../../layout/placement.ts';
import { doorDevicesNotDrawn, doorItems } from '../door/items.ts';
import { boxPl } from '../frame.ts';
import { type F4Constants, zoneBottom } from './constants.ts';
import { addPlinth, bodyOf, type Canvas, enclosureFields, lineUpView } from './frame.ts';
import { f4DeadDoor, handleBox, hingesAndLock, hingesLeft, plainDoor } from './hardware.ts';
import { f4AcbIncomer, f4AcbMeter, f4MccbIncomer, type MccbIncomer } from './incomer-lines.ts';
import { arrowSize, f4BusItems, f4CcDir, f4FrontArrow, mimicBus, uprightBar, verticalBarX } from './mimic.ts';
import { NOTES } from './notes.ts';
import { type F4Part, f4IsIncomer, isOutgoing } from './parts.ts';
import type { F4RunResult } from './run.ts';
import { type Compartment, centreOf, type F4RunSection, f4Used, type Side } from './sections.ts';
import { type DoorRole, f4DoorRole, f4DoorSym, f4Sym, frPl, handlelessDoorSym } from './symbols.ts';

export interface F4Front {
  view: LayoutView;
  notes: LayoutNote[];
  notDrawn: NotDrawnEntry[];
}

/**
 * The state that the helpers below share. They push into its lists through destructured
 * references, so a list may be replaced only after the last section is done.
 */
interface Front extends Canvas, Omit<F4Front, 'view'> {
  run: F4RunResult;
  model: PanelModel;
  rules: Rules;
  lib: SymbolLibrary;
  P: F4Constants;
  /** The incomer whose door carries the panel's metering and door devices. */
  meteringIncomer?: F4Part;
  firstAcbIncomer?: F4Part;
  /** How many breaker doors have lost their rotary handle. */
  handlesRemoved: number;
}

/** What a section's doors leave for its vertical bar, which is drawn after them. */
interface SectionMimic {
  cableSide: Side;
  /** The y of the lowest line that leaves the vertical bar; 0 while there is none. */
  lowestLine: number;
  /**
   * Collected instead of drawn at once, because their lines need the bar's x and the lowest line,
   * which are settled only after the section's last compartment.
   */
  incomers: MccbIncomer[];
}

interface Door {
  section: F4RunSection;
  compartment: Compartment;
  /** Of the compartment, from the top. */
  index: number;
  role: DoorRole;
}

export function f4Front(
  run: F4RunResult,
  model: PanelModel,
  rules: Rules,
  lib: SymbolLibrary,
  P: F4Constants,
): F4Front {
  // The order of sections and compartments decides which incomer counts as first. The doors find
  // their incomer again with `===`, so these must be the very part objects of the compartments,
  // not copies.
  const incomers = run.sections.flatMap(({ comps }) => comps.map(({ part }) => part)).filter(f4IsIncomer);
  const front: Front = {
    ...{ run, model, rules, lib, P },
    ...{ items: [], extra: [], notes: [], notDrawn: [], handlesRemoved: 0 },
    meteringIncomer: model.metering.any ? meteringIncomerOf(incomers) : undefined,
    firstAcbIncomer: incomers.find(({ acb }) => acb),
  };
  // A dead front changes only the "comp" sections and the busbar line of the cable compartments;
  // "acb" and "fs" sections keep their ordinary doors.
  for (const section of run.sections) {
    addPlinth(front, 'fr', section);
    if (section.kind === 'cc') addCableCompartment(front, section);
    else if (section.kind === 'comp' && model.dead_front) addDeadSection(front, section);
    else addSection(front, section);
  }

  const { notes } = front;
  if (model.dead_front && run.sections.some(({ kind }) => kind === 'comp')) notes.push(NOTES.deadFront());
  else if (front.handlesRemoved) notes.push(NOTES.noHandle(front.handlesRemoved));
  // Without a metering incomer `addDoorItems` never runs and `front.notDrawn` stays empty, so the
  // door devices that are missing from the view have to be reported from the model.
  const notDrawn = front.meteringIncomer ? front.notDrawn : doorDevicesNotDrawn(model, rules, lib);
  // Runs once all sections have added to `extra`, and before `lineUpView` reads both lists.
  front.items = [...front.items, ...f4BusItems(front.extra, lib)];
  return { view: lineUpView('front', front, run, P), notes, notDrawn };
}

/** An ACB's door has no room for the metering. */
function meteringIncomerOf(incomers: readonly F4Part[]): F4Part | undefined {
  // A moulded-case incomer with a metering accessory wins over an earlier one without. If every
  // incomer is an ACB the answer is undefined, and the devices are reported as not drawn.
  const moulded = incomers.filter(({ acb }) => !acb);
  return moulded.find(({ p }) => p?.acc.some(({ role }) => role === 'metering')) ?? moulded[0];
}

function addCableCompartment({ items, extra, model, rules, lib, P }: Front, section: F4RunSection): void {
  const fields = { ...enclosureFields('door', section), attrs: { NAME: 'CABLE COMPARTMENT' } };
  items.push(boxPl(`fr:cc${section.i + 1}`, f4DoorSym(rules, lib, 'f4_cc'), bodyOf(section), fields));
  if (P.front_bus && !model.dead_front) extra.push(mimicBus(section, P));
}

function addDeadSection(front: Front, section: F4RunSection): void {
  front.items.push(...f4DeadDoor(section));
  // No handle is passed on from here, so the devices may use the compartment's height down to 20
  // above its lower edge.
  const metered = section.comps.find(({ part }) => part === front.meteringIncomer);
  if (metered) addDoorItems(front, section, metered);
}

const hasOneDoor = (section: F4RunSection, P: F4Constants) => section.kind === 'acb' && P.acb_one_door;

function addSection(front: Front, section: F4RunSection): void {
  const { items, extra, run, lib, P } = front;
  const addCover = (name: string, y: number, h: number) => {
    // Where one door spans the whole body, covers for the top, bottom and free zones would lie
    // over it, so none is added.
    if (!hasOneDoor(section, P)) items.push(plainDoor(`fr:${name}${section.i + 1}`, section, { y, h }));
  };
  addCover('top', 0, P.top_zone);
  addCover('bot', zoneBottom(P), P.bottom_zone);
  if (P.front_bus) extra.push(mimicBus(section, P));

  // Starts afresh for each section. The doors fill it in during the loop, and the vertical bar and
  // the incomers' lines read it afterwards.
  const mimic: SectionMimic = { cableSide: f4CcDir(run, section), lowestLine: 0, incomers: [] };
  for (const [index, compartment] of section.comps.entries()) {
    // An "fs" section overrides the part's own door role, so even an incomer in it gets neither a
    // handle nor the cable lines of a moulded-case incomer.
    const role = section.kind === 'fs' ? 'f4_fs' : f4DoorRole(compartment.part);
    const door = { section, compartment, index, role };
    const part = compartment.part.p;
    if (!part) addSpaceDoor(front, door, mimic);
    else if (role === 'f4_acb') addAcbDoor(front, door, part);
    else addDeviceDoor(front, door, part, mimic);
  }

  const barX = verticalBarX(section, mimic.cableSide, P);
  // The bar goes half a line's width past the lowest line: with that line at y = 1400 and a width
  // of 26 it ends at 1413.
  const barBottom = mimic.lowestLine + P.power_line.w / 2;
  if (P.front_bus && mimic.lowestLine > 0)
    extra.push(...uprightBar(`fr:vbus${section.i + 1}`, barX, P.top_zone + 20, barBottom, P));
  for (const incomer of mimic.incomers)
    f4MccbIncomer(section, incomer, barX, mimic.lowestLine, P, lib, items, extra);

  const used = f4Used(section);
  const free = P.functional - used;
  // The 0.5 absorbs rounding, and an overfilled section gives a negative height and no cover. With
  // 1200 of 1600 used, the cover is 400 high: from y = 1500 with top entry, since the parts hang
  // from the top, otherwise from y = 300, above them.
  if (free > 0.5) addCover('free', P.top_zone + (run.entry === 'top' ? used : 0), free);
}

/** How a door is told in pids: the numbers of its section and its compartment. */
const nameOf = ({ section, index }: Door) => `${section.i + 1}_${index + 1}`;

/** The fields of a door's face, whose symbol is drawn for hinges on the left. */
function faceFields({ section, index }: Door): Partial<Placement> {
  return { movable: false, sec: section.i, comp: index, mx: hingesLeft(section) ? 0 : 1 };
}

function addSpaceDoor(front: Front, door: Door, mimic: SectionMimic): void {
  const { section, compartment, role } = door;
  const sym = f4DoorSym(front.rules, front.lib, role);
  const face = mkPl(
    `fr:space:${compartment.part.key}`,
    sym,
    section.x,
    compartment.y,
    section.w,
    compartment.h,
    {
      ...faceFields(door),
      role: 'space',
      attrs: { NAME: 'SPACE', TAG: '' },
    },
  );
  front.items.push(face, ...hingesAndLock(nameOf(door), section, compartment));
  // With `space_trim` at 100, a door 100 high ends here and keeps the symbol's own text, while one
  // 150 high goes on to get a line and a separate text.
  if (!showsOutgoingLines(section, front.P) || compartment.h <= front.P.space_trim) return;

  // The line would strike through the door's own text.
  face.notext = 1;
  const lineY = addOutgoingLine(front, door, face, mimic);
  front.extra.push(spaceText(door, lineY, front.P));
}

function spaceText({ section, compartment }: Door, lineY: number, P: F4Constants): Primitive {
  // A door of 600 × 200 has scale 1 and letters of 22; 600 × 400 gives 31.11, and 600 × 800 would
  // give 44 but is held at 40. A door without area falls back to scale 1.
  const scale = Math.sqrt((section.w * compartment.h) / (600 * 200)) || 1;
  const size = r2(Math.min(40, 22 * scale));
  // The text clears the line by half an arrow plus a share of its own size: 10 for letters of 22,
  // 18 for letters of 40.
  return {
    t: 'text',
    x: r2(centreOf(section)),
    y: r2(lineY - arrowSize(compartment, P) / 2 - Math.max(10, 0.45 * size)),
    s: size,
    v: 'SPACE',
    anchor: 'middle',
    b: 1,
    lw: 'thin',
    c: '#9aa0a6',
    g: `fr:spacetxt:${compartment.part.key}`,
    top: 1,
  };
}

function addAcbDoor(front: Front, door: Door, part: PanelPart): void {
  const { items, extra, run, model, rules, lib, P } = front;
  const { section, compartment } = door;
  // The door, hinges and lock follow this span, but the breaker's symbol below is still centred on
  // its compartment.
  const span = hasOneDoor(section, P) ? bodyOf(section) : compartment;
  // At most 210 × 330, with at least 30 free on either side and 20 above and below: a section 240
  // wide gets a symbol 180 wide.
  const w = Math.min(210, section.w - 60);
  const h = Math.min(330, compartment.h - 40);
  const [x, y] = [centreOf(section) - w / 2, compartment.y + (compartment.h - h) / 2];
  items.push(
    plainDoor(`fr:door${nameOf(door)}`, section, span),
    frPl(part, f4DoorSym(rules, lib, door.role), x, y, w, h, faceFields(door)),
  );

  const out = part.role === 'feeder';
  // Feeders have their own switch, and a part that is neither feeder nor incomer, such as a
  // coupler, gets no line. With `incomer_line` at "inside" the feeders' lines go too.
  if (P.incomer_line !== 'inside' && (out ? P.acb_feeder_line : part.role === 'incomer')) {
    const meter = f4AcbMeter(part, model, compartment.part === front.firstAcbIncomer);
    f4AcbIncomer(section, compartment, part, h, P, lib, items, extra, run.entry, out, meter);
  }
  items.push(...hingesAndLock(nameOf(door), section, span));
}

/** The door of a moulded-case breaker, a starter, an APFC part or whatever an "fs" section holds. */
function addDeviceDoor(front: Front, door: Door, part: PanelPart, mimic: SectionMimic): void {
  const { items, run, rules, lib, P } = front;
  const { section, compartment, role } = door;
  const handleRemoved = part.handle === 'no';
  // Only the feeder role has a symbol without a handle. Other roles keep their symbol and merely
  // lose the separate handle box.
  const sym =
    role === 'f4_feeder' && handleRemoved ? handlelessDoorSym(rules, lib) : f4DoorSym(rules, lib, role);
  const face = frPl(part, sym, section.x, compartment.y, section.w, compartment.h, faceFields(door));
  items.push(face);
  if (role === 'f4_apfc') {
    face.attrs.TYPE = 'APFC';
    if (compartment.h >= 150) items.push(controllerFace(door, part, lib));
  }
  items.push(...hingesAndLock(nameOf(door), section, compartment));

  // The cable lines belong to bottom entry; with top entry a moulded-case incomer shows none on
  // its door.
  const showsCable = role === 'f4_incomer' && P.incomer_line !== 'inside' && run.entry !== 'top';
  const takesHandle = !compartment.part.acb && role !== 'f4_fs' && role !== 'f4_apfc';
  // Worked out even when the handle is removed, because the metering above it and the incomer's
  // lines still need its position.
  const place = takesHandle ? handleBox(section, compartment, showsCable, P) : undefined;
  const handle = handleRemoved ? undefined : place;
  if (handle) {
    const fields = { movable: false, role: 'handle', follow: face.pid, sec: section.i };
    items.push(boxPl(`fr:handle:${part.key}`, f4DoorSym(rules, lib, 'f4_handle'), handle, fields));
  } else if (place) {
    // Counts only doors that would have had a handle; ACB, "fs" and APFC doors have no place for
    // one and stay out of the note.
    front.handlesRemoved++;
  }
  // Without a handle `hx0` and `hx1` are undefined, but `hy` and `hh` still come from the place it
  // would have had.
  if (place && showsCable)
    mimic.incomers.push({ c: compartment, p: part, ...endsOf(handle), hy: place.y, hh: place.h });

  if (compartment.part === front.meteringIncomer)
    addDoorItems(front, section, compartment, place, showsCable);
  if (showsOutgoingLines(section, P) && isOutgoing(compartment.part))
    addOutgoingLine(front, door, face, mimic, handle);
}

/** The power factor controller, opposite the hinges. */
function controllerFace({ section, compartment }: Door, part: PanelPart, lib: SymbolLibrary): Placement {
  // The caller asks for a controller only from a height of 150, where the second term is at least
  // 100, so the side comes to 96.
  const side = Math.min(96, compartment.h - 50);
  const x = hingesLeft(section) ? section.x + section.w - 60 - side : section.x + 60;
  const y = compartment.y + (compartment.h - side) / 2;
  return mkPl(`fr:pfc:${part.key}`, f4Sym(lib, 'METER_DIGITAL'), x, y, side, side, {
    movable: false,
    role: 'meter',
    follow: `fr:${part.key}`,
    sec: section.i,
    attrs: { TAG: part.tag },
  });
}

/** The panel's metering and door devices, above the handle's place if the door has one. `lowered`: as far down as fits. */
function addDoorItems(
  front: Front,
  section: F4RunSection,
  compartment: Compartment,
  handle?: Rect,
  lowered = false,
): void {
  // The leaf keeps 20 free on the hinge side and 8 on the other, hence the 28 off the width. It
  // ends 10 above the handle, and never has a negative height when the handle sits near the top.
  const { model, rules, lib, P } = front;
  const leaf = {
    x: section.x + (hingesLeft(section) ? 20 : 8),
    y: compartment.y,
    w: section.w - 28,
    h: Math.max(0, handle ? handle.y - 10 - compartment.y : compartment.h - 20),
  };
  // A larger stored top clearance is cut to 50 and a smaller one is kept; the bottom clearance is
  // fixed at 10.
  const D = { ...P.door, top_clear: Math.min(P.door.top_clear, 50), bottom_clear: 10 };
  const { items, notes, notDrawn } = doorItems(model, rules, lib, { D, leaves: [leaf], plates: false });
  // The smallest gap under any item, less 10 and at most 60. With the leaf's bottom at 700 and the
  // lowest item ending at 650 it is 40, and all items move down by that together, keeping their
  // arrangement. A negative gap moves nothing, and an empty list gives a harmless 60.
  const room = Math.min(60, ...items.map(({ y, h }) => leaf.y + leaf.h - 10 - (y + h)));
  const down = lowered && room > 5 ? room : 0;
  front.items.push(...items.map((item) => ({ ...item, y: r2(item.y + down), sec: section.i })));
  front.notes.push(...notes);
  front.notDrawn = notDrawn;
}

const showsOutgoingLines = (section: F4RunSection, P: F4Constants) =>
  section.kind === 'comp' && P.arrows !== 'inside';

const endsOf = (handle?: Rect) => ({ hx0: handle?.x, hx1: handle && handle.x + handle.w });

/** Answers the line's y. A starter's line begins at its handle, so the vertical bar need not reach it. */
function addOutgoingLine(
  front: Front,
  door: Door,
  face: Placement,
  mimic: SectionMimic,
  handle?: Rect,
): number {
  const { items, extra, lib, P } = front;
  const { section, compartment } = door;
  const { part } = compartment;
  const { hx0, hx1 } = endsOf(handle);
  const y = f4FrontArrow(
    section,
    compartment,
    part,
    mimic.cableSide,
    P,
    lib,
    face.pid,
    hx0,
    hx1,
    items,
    extra,
  );
  // The maximum makes the order of compartments irrelevant. A section with starters alone keeps 0,
  // so `addSection` draws no vertical bar in it.
  if (part.fn !== 'Starter') mimic.lowestLine = Math.max(mimic.lowestLine, y);
  return y;
}
