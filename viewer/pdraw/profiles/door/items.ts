// What is mounted on a door: the two plates, then one centred column of phase lamps, meters, the kWh window, buttons
// and the danger plate. An item without room is reported, never squeezed.
import type { LayoutNote, NotDrawnEntry, Placement } from '../../base/layout.ts';
import type { PanelModel } from '../../base/model.ts';
import type { Rect, Size } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { num, r2, str } from '../../base/values.ts';
import { note } from '../../layout/placement.ts';
import { boxPl } from '../frame.ts';
import { completeDoor, type DoorConstants, type SomeDoorConstants } from './defaults.ts';
import { doorDeviceSym, doorSym, naturalSize } from './symbols.ts';

export interface DoorOptions {
  D?: SomeDoorConstants | null;
  /** One or two, in the coordinates of the view. */
  leaves?: readonly Rect[];
  /** False for a profile that draws its own logo and name plate. */
  plates?: boolean;
  /** The column starts no higher than this. */
  startY?: number;
}

export interface DoorItems {
  items: Placement[];
  notes: LayoutNote[];
  notDrawn: NotDrawnEntry[];
  /** Where a further row could start. */
  bottom: number;
}

/** An item that has no place yet. */
interface DoorItem extends Size {
  /**
   * Begins with `fr:`, which `refusal` strips when it has to use the pid as a tag.
   */
  pid: string;
  sym: string;
  role: string;
  attrs: Record<string, string>;
  /** What the list of undrawn things calls it. */
  text: string;
}

/** The column while it is filled from the top. */
interface Column {
  model: PanelModel;
  rules: Rules;
  lib: SymbolLibrary | null;
  door: DoorConstants;
  leaf: Rect;
  /**
   * The top of the next row, in the coordinates of the view. It moves on past refused items too,
   * so later rows do not slide up into their place.
   */
  cursor: number;
  items: Placement[];
  notDrawn: NotDrawnEntry[];
}

/**
 * Lets an item that just touches a limit fit in spite of rounding in fractional sums.
 */
const TOLERANCE = 0.01;

export function doorFullNote(): LayoutNote {
  return note(
    'door_full',
    'The door has no room for every door item — the ones listed as not drawn.',
    'لا يتّسع الباب لكل عناصره — العناصر المذكورة لم تُرسم.',
  );
}

/**
 * The order of the calls is the order down the column, since each step starts at the cursor the
 * previous one left. The plates go first because they push the cursor below themselves, and the
 * danger plate goes last because its place is fixed and is tested against the final cursor.
 * Without leaves nothing is placed or listed, not even the plates.
 */
export function doorItems(
  model: PanelModel,
  rules: Rules,
  lib: SymbolLibrary | null,
  { D, leaves, plates, startY }: DoorOptions = {},
): DoorItems {
  if (!leaves?.length) return { items: [], notes: [], notDrawn: [], bottom: 0 };
  const door = completeDoor(D);
  // `leaf` gets the logo and the whole column; `otherLeaf`, if there is one, gets the name plate.
  // `slice` makes a copy first because `reverse` works in place and would reorder the caller's
  // leaves, which may be used again for drawing the door itself.
  const [leaf, otherLeaf] = door.leaf_of_meter === 'right' ? leaves.slice(0, 2).reverse() : leaves;
  const cursor = leaf.y + door.top_clear;
  const column: Column = { model, rules, lib, door, leaf, cursor, items: [], notDrawn: [] };

  if (plates !== false) addPlates(column, otherLeaf);
  // A `startY` above the cursor has no effect, so the column cannot climb over the plates.
  column.cursor = Math.max(column.cursor, num(startY, column.cursor));
  if (model.metering.lamps) addPhaseLamps(column);
  // A digital meter wins when the model has both kinds.
  if (model.metering.digital) addDigitalMeter(column);
  else if (model.metering.analog) addAnalogMeters(column);
  if (model.kwh) addKwhWindow(column);
  addDevices(column);
  if (door.show_danger) addDangerPlate(column);

  const { items, notDrawn } = column;
  return { items, notes: notDrawn.length ? [doorFullNote()] : [], notDrawn, bottom: r2(column.cursor) };
}

/** For a front that has no place for door devices: the entry of every unit, as if the door had no room for it. */
export function doorDevicesNotDrawn(
  model: PanelModel,
  rules: Rules,
  lib: SymbolLibrary | null,
): NotDrawnEntry[] {
  // The default constants only serve to work out sizes, which the entries do not carry.
  return deviceUnits(model, rules, lib, completeDoor()).map(refusal);
}

/**
 * The tag falls back from TAG to NAME to the pid without its prefix. A push button has an empty
 * TAG and is listed by its name, while an emergency stop is listed as E-STOP.
 */
function refusal({ pid, attrs, text, sym }: DoorItem): NotDrawnEntry {
  return { pid, tag: attrs.TAG || attrs.NAME || pid.replace(/^fr:/, ''), text: text || sym, why: 'door' };
}

function tagged(pid: string, sym: string, role: string, TAG: string, text: string, size: Size): DoorItem {
  return { pid, sym, role, attrs: { TAG }, text, ...size };
}

const square = (side: number): Size => ({ w: side, h: side });

/** Places or refuses an item; `offset` is that of its centre from the leaf's centre line. */
function place({ leaf, door, items, notDrawn }: Column, item: DoorItem, y: number, offset = 0): void {
  const { pid, sym, w, h, role, attrs } = item;
  // The width test treats both sides alike: the offset plus half the item must stay within half
  // the leaf. In a row of four meters 72 wide and 84 apart the outer ones need 126 + 36 = 162, so
  // a leaf 318 wide refuses these two and keeps the inner ones. Items are tested one by one, never
  // as a row.
  const fits =
    y + h <= leaf.y + leaf.h - door.bottom_clear + TOLERANCE &&
    Math.abs(offset) + w / 2 <= leaf.w / 2 + TOLERANCE;
  const x = leaf.x + leaf.w / 2 + offset - w / 2;
  if (fits) items.push(boxPl(pid, sym, { x, y, w, h }, { role, attrs }));
  else notDrawn.push(refusal(item));
}

/** Places a centred row at the cursor, and moves the cursor `gap` below it. */
function addRow(column: Column, row: DoorItem[], gap: number, pitch = 0): void {
  // Offsets are symmetric about the middle of the row: three items at a pitch of 40 get -40, 0 and
  // 40. A single item gets 0 whatever the pitch.
  for (const [i, item] of row.entries())
    place(column, item, column.cursor, (i - (row.length - 1) / 2) * pitch);
  // The tallest item sets the step, as the tops are aligned. The row must not be empty: `Math.max`
  // of nothing is -Infinity and would spoil the cursor for everything after it.
  column.cursor += Math.max(...row.map(({ h }) => h)) + gap;
}

const usableWidth = (leaf: Rect, door: DoorConstants) => Math.max(0, leaf.w - 2 * door.side_clear);

function addPlates(column: Column, otherLeaf?: Rect): void {
  const { door, leaf } = column;
  const logo = { ...door.logo, x: leaf.x + door.logo.x, y: leaf.y + door.logo.y };
  const nameLeaf = otherLeaf ?? leaf;
  const w = Math.min(door.name.w, usableWidth(nameLeaf, door));
  // A negative `name.x` counts from the right edge. With -40, a plate 114 wide and a leaf 588 wide
  // at 6, the result is 6 - 40 + 588 - 114 = 440.
  const x = nameLeaf.x + door.name.x + (door.name.x < 0 ? nameLeaf.w - w : 0);
  const meetsLogo = !otherLeaf && x < logo.x + logo.w + 10;
  const name = meetsLogo
    ? { x: leaf.x + (leaf.w - w) / 2, y: logo.y + logo.h + 8, w, h: door.name.h }
    : { x, y: nameLeaf.y + door.name.y, w, h: door.name.h };
  column.items.push(
    boxPl('fr:logo', 'LOGO_VARO', logo, { role: 'logo' }),
    boxPl('fr:name', 'NAMEPLATE', name, { role: 'nameplate', attrs: { NAME: str(column.model.panel.name) } }),
  );
  // With two leaves the name plate hangs on the other leaf, so only the logo pushes the column
  // down. The plates themselves are placed without a test for room.
  for (const plate of otherLeaf ? [logo] : [logo, name])
    column.cursor = Math.max(column.cursor, plate.y + plate.h + door.plate_gap);
}

function addPhaseLamps(column: Column): void {
  const { rules, lib, door } = column;
  const group = doorSym(rules, lib, 'door_lamps');
  const row = group
    ? [tagged('fr:lamps', group, 'lamp', 'L1-L3', 'lamps', naturalSize(lib, group, 94, 29))]
    : ['LAMP_R', 'LAMP_Y', 'LAMP_B'].map((sym, i) =>
        tagged(`fr:lamp${i + 1}`, sym, 'lamp', `L${i + 1}`, 'lamp', square(door.lamp_d)),
      );
  addRow(column, row, door.lamp_to_meter_gap, door.lamp_pitch);
}

function addMeter(column: Column, sym: string, text: string, size: Size): void {
  const meter = tagged('fr:meter', sym, 'meter', column.model.meter_tag || 'M1', text, size);
  addRow(column, [meter], column.door.row_gap);
}

function addDigitalMeter(column: Column): void {
  const { model, rules, lib, door, leaf } = column;
  const sym = doorSym(rules, lib, 'door_meter_digital') || 'METER_DIGITAL';
  const size = naturalSize(lib, sym, door.meter_w);
  // With no lamps above it, the meter's centre hangs at a set distance below the leaf's top,
  // unless the cursor is already lower. A meter 96 high with its centre 150 below a leaf at 6
  // starts at 6 + 150 - 48 = 108.
  if (!model.metering.lamps)
    column.cursor = Math.max(column.cursor, leaf.y + door.meter_centre_below_top - size.h / 2);
  addMeter(column, sym, 'meter', size);
}

function addAnalogMeters(column: Column): void {
  const { model, rules, lib } = column;
  const { single } = model.metering;
  const group = doorSym(rules, lib, single ? 'door_ammeter_1' : 'door_meter_analog');
  // A group symbol stands for all the meters and their selector as one item; without one they are
  // drawn, and can be refused, separately.
  if (!group) addSeparateMeters(column);
  else if (single) addMeter(column, group, 'ammeter', naturalSize(lib, group, 70));
  else addMeter(column, group, 'analog meters', naturalSize(lib, group, 240, 155));
}

/** A row of analog meters, with a selector under the last. */
function addSeparateMeters(column: Column): void {
  const { analog, row_gap } = column.door;
  const { single } = column.model.metering;
  const meters = (single ? ['A'] : ['A1', 'A2', 'A3']).map((tag, i) =>
    tagged(`fr:amm${i + 1}`, 'AMMETER', 'meter', tag, 'ammeter', square(analog.w)),
  );
  if (!single) meters.push(tagged('fr:volt', 'VOLTMETER', 'meter', 'V', 'voltmeter', square(analog.w)));
  const pitch = analog.w + analog.gap;
  addRow(column, meters, analog.sel_gap, pitch);
  const selector = single
    ? tagged('fr:asel', 'SELECTOR', 'selector', 'AS', 'ammeter selector', square(analog.sel))
    : tagged('fr:sel', 'SELECTOR', 'selector', 'VS', 'voltmeter selector', square(analog.sel));
  // The selector stands under the last meter, not on the centre line, so it bypasses `addRow` and
  // the cursor has to be moved by hand below.
  place(column, selector, column.cursor, ((meters.length - 1) / 2) * pitch);
  column.cursor += analog.sel + row_gap;
}

function addKwhWindow(column: Column): void {
  const { rules, lib, door, leaf } = column;
  const sym = doorSym(rules, lib, 'door_kwh') || 'KWH_WINDOW';
  // Only the width gives way on a narrow leaf; the height stays as it is.
  const size = { w: Math.min(door.kwh.w, usableWidth(leaf, door)), h: door.kwh.h };
  addRow(column, [tagged('fr:kwh', sym, 'kwh', 'kWh', 'kWh window', size)], door.row_gap);
}

/** Every unit of the model's door devices, shrunk where it is too wide for its place in a row. */
function deviceUnits(model: PanelModel, rules: Rules, lib: SymbolLibrary | null, { dev }: DoorConstants) {
  const sides = { estop: dev.pb, pb: dev.pb, selector: dev.sel, lamp: dev.lamp };
  // Keeps 6 free between neighbours. At a pitch of 56 a symbol of 80 by 64 shrinks to 50 by 40,
  // with its proportions kept.
  const widest = Math.max(0, dev.pitch - 6);
  return model.door.flatMap((device): DoorItem[] => {
    const { kind, text } = device;
    const sym = doorDeviceSym(rules, lib, device);
    const natural = naturalSize(lib, sym, sides[kind]);
    const size = natural.w > widest ? { w: widest, h: (natural.h * widest) / natural.w } : natural;
    return Array.from({ length: device.qty }, (_, i) => ({
      pid: `fr:dd:${device.def_id}:${device.line_id}:${i + 1}`,
      sym,
      role: kind,
      attrs: { TAG: kind === 'estop' ? 'E-STOP' : '', NAME: text, COLOUR: device.colour },
      text,
      ...size,
    }));
  });
}

function addDevices(column: Column): void {
  const { model, rules, lib, door, leaf } = column;
  const units = deviceUnits(model, rules, lib, door);
  // `|| 1` catches NaN, which `Math.max` lets through and which 0 / 0 gives when both the usable
  // width and the pitch are 0. The slice below would then be an empty row. On a very narrow leaf
  // there is still one unit a row, and `place` decides whether it fits.
  const perRow = Math.max(1, Math.floor(usableWidth(leaf, door) / door.dev.pitch) || 1);
  for (let first = 0; first < units.length; first += perRow) {
    // Rows of devices stand half a gap apart; the full gap follows only the last.
    const isLast = first + perRow >= units.length;
    addRow(column, units.slice(first, first + perRow), door.row_gap / (isLast ? 1 : 2), door.dev.pitch);
  }
}

function addDangerPlate({ rules, lib, door, leaf, cursor, items, notDrawn }: Column): void {
  const sym = doorSym(rules, lib, 'door_danger') || 'DANGER_PLATE';
  const { w, h } = door.danger;
  // The height is fixed from the leaf's bottom and does not follow the column. The cursor already
  // includes the gap after the last row, so that gap has to be free as well.
  const box = { x: leaf.x + (leaf.w - w) / 2, y: leaf.y + leaf.h - door.danger_above_bottom - h, w, h };
  if (box.y >= cursor) items.push(boxPl('fr:danger', sym, box, { role: 'danger' }));
  else notDrawn.push({ pid: 'fr:danger', tag: 'DANGER', text: 'danger plate', why: 'door' });
}
