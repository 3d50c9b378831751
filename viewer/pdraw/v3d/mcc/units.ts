// What the parts of a one-box MCC put into it: devices on rails, devices on the plate, terminals, and the incomer.
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Size } from '../../base/primitive.ts';
import type { Rules } from '../../base/rules.ts';
import { int, isObj, num } from '../../base/values.ts';
import { deviceBox } from '../../model/sizes.ts';
import type { MccRow } from '../data/file.ts';
import { measOf, rowFor } from '../data/lookup.ts';
import { band, C, cellsOf, P, rowsOf } from '../data/tables.ts';
import { isDin, outgoingParts } from '../pieces/parts.ts';
import { barSize } from '../pieces/plate.ts';

/** Above an MCB incomer on the breaker rail: its comb and a clear gap. */
const MCC_COMB_GAP = 30;

/** Of one line, whatever its row says. */
const MOST_TERMINALS = 500;

/** A device straight on the plate. */
export interface PlateItem extends Size {
  part: PanelPart;
  /** Its place among the part's devices of the same class, from 0. */
  k: number;
}

export interface RailItem extends PlateItem {
  /** "breaker", "contactor", "softstarter", "vfd", "relay", or another class of the row. */
  cls: string;
  /** The height that a rail with it takes; 0 when that follows from its size and gaps. */
  band: number;
  gapBelow: number;
  gapAbove: number;
  /** Height of the overload relay under a contactor, or 0. */
  overload: number;
}

/** The terminals of one line; `w` is that of them all. */
export interface TerminalGroup extends Size {
  n: number;
  band: number;
}

/** The incomer where it stands in the entry zone. */
export interface EntryIncomer extends Size {
  part: PanelPart;
  /** For glanding: from its bottom to the plate's. */
  clearance: number;
}

export interface MccUnits {
  items: RailItem[];
  plate: PlateItem[];
  terms: TerminalGroup[];
  /** Tags of the parts sized by the current rules. */
  est: string[];
  /** Parts whose row gives nothing but terminals. */
  bodiless: PanelPart[];
  /** The incomer is the first rail item. Its comb feeds that rail, which so needs no distribution block. */
  incomerOnRail: boolean;
  incomer: EntryIncomer | null;
  /** The PE bar, and the N bar. */
  bar: Size;
  metered: boolean;
}

export const glanding = () => P('mcc', 'entryZone.glandingSingleBox', 50);

function railItem(part: PanelPart, cls: string, { w, h }: Size, fields?: Partial<RailItem>): RailItem {
  return { part, cls, w, h, k: 0, band: 0, gapBelow: 10, gapAbove: 10, overload: 0, ...fields };
}

const sizesOf = (pairs: unknown): Size[] => rowsOf(pairs).map(([w, h]) => ({ w: num(w), h: num(h) }));

function itemsOfClass(part: PanelPart, cls: string, tuple: unknown): RailItem[] {
  const [bandH, below, above, h, overload, pairs, w] = cellsOf(tuple);
  const listed = sizesOf(pairs);
  const sizes = listed.length ? listed : [{ w: num(w) || 45, h: num(h) || 90 }];
  const spacing = { band: num(bandH), gapBelow: num(below, 10), gapAbove: num(above, 10) };
  return sizes.map((size, k) =>
    railItem(part, cls, size, { ...spacing, k, overload: cls === 'contactor' ? num(overload) : 0 }),
  );
}

function addEstimated(units: MccUnits, part: PanelPart, rules: Rules): void {
  units.est.push(part.tag);
  const { w, h } = deviceBox(part, rules);
  if (part.role === 'starter')
    units.items.push(
      railItem(part, 'breaker', { w: 45, h: 90 }, { band: 110 }),
      railItem(part, 'contactor', { w: 45, h: 86 }, { band: 194, overload: 88 }),
    );
  else if (!isDin(part) && part.current > P('mcc', 'plateFeeders.onThePlateUpToA', 63))
    units.plate.push({ part, w, h, k: 0 });
  else units.items.push(railItem(part, 'breaker', { w, h }, { band: h + 20 }));
}

function addDevices(units: MccUnits, part: PanelPart, row: MccRow | null, rules: Rules): void {
  const classes = isObj(row?.c) ? Object.entries(row.c) : [];
  const onRails = classes.filter(([cls]) => cls !== 'terminal');
  const onPlate = sizesOf(row?.pf);
  if (onRails.length) units.items.push(...onRails.flatMap(([cls, tuple]) => itemsOfClass(part, cls, tuple)));
  else if (classes.length) units.bodiless.push(part);
  else if (onPlate.length) units.plate.push(...onPlate.map((size, k) => ({ part, ...size, k })));
  else addEstimated(units, part, rules);
}

function terminalsOf(part: PanelPart, row: MccRow | null): TerminalGroup[] {
  if (!Array.isArray(row?.t)) return part.role === 'starter' ? [{ n: 5, w: 40.75, h: 48, band: 68 }] : [];
  const [count, w, h, bandH] = cellsOf(row.t);
  return [{ n: Math.min(int(count), MOST_TERMINALS), w: num(w), h: num(h) || 48, band: num(bandH) || 68 }];
}

function entryIncomer(part: PanelPart, row: MccRow | null, rules: Rules): EntryIncomer {
  const box = deviceBox(part, rules);
  const [w, h, clearance] = Array.isArray(row?.inc)
    ? cellsOf(row.inc)
    : [box.w, box.h, band(C('mcc').incomerClearanceByA, part.current, 150)];
  return { part, w: num(w), h: num(h), clearance: num(clearance) > 0 ? num(clearance) : glanding() };
}

function addIncomer(units: MccUnits, part: PanelPart, rules: Rules, brand: string): void {
  if (isDin(part) && !units.metered) {
    const size = measOf(part) ?? deviceBox(part, rules);
    units.items.push(railItem(part, 'breaker', size, { gapAbove: MCC_COMB_GAP }));
    units.incomerOnRail = true;
    return;
  }
  const row = rowFor('mcc', part, brand);
  units.incomer = entryIncomer(part, row, rules);
  units.bar = barSize(rowsOf(row?.pe)[0]);
}

export function mccUnits(model: PanelModel, rules: Rules, brand: string): MccUnits {
  const units: MccUnits = {
    items: [],
    plate: [],
    terms: [],
    est: [],
    bodiless: [],
    incomerOnRail: false,
    incomer: null,
    bar: barSize(),
    metered: model.metering.any,
  };
  if (model.incomer) addIncomer(units, model.incomer, rules, brand);
  for (const part of outgoingParts(model)) {
    const row = rowFor('mcc', part, brand);
    addDevices(units, part, row, rules);
    units.terms.push(...terminalsOf(part, row));
  }
  return units;
}
