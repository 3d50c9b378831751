// The plan of a one-box MCC for one plate: which devices share a rail, how wide the ducts are, and the room needed.
import type { Size } from '../../base/primitive.ts';
import { num } from '../../base/values.ts';
import { admits, C, P, rowsOf } from '../data/tables.ts';
import { groupBy, largestOf, sumOf } from '../pieces/lists.ts';
import type { Needs } from '../pieces/plate.ts';
import { glanding, type MccUnits, type RailItem } from './units.ts';

/** The power distribution block at the left end of a breaker rail. */
export const PDB_W = 36;
export const PDB_H = 90;

/** Between the plate's left edge and the incomer, and between the devices of the entry zone. */
export const ENTRY_SIDE_GAP = 20;

/** Kept free above a metered incomer for its current transformers. */
export const CT_RISE = 116;

/** From the side opposite the cable entry inward. Other classes follow as they occur. */
const MCC_CLASS_ORDER = ['breaker', 'contactor', 'softstarter', 'vfd', 'relay'];

/** Up to so many rails: the duct's width and height. */
const DUCT_BANDS = [
  [1, 20, 20],
  [5, 40, 40],
  [null, 60, 60],
];

const TOLERANCE = 0.01;

export interface Rail {
  /** The class that opened it; "breaker" for the one rail that holds everything. */
  cls: string;
  items: RailItem[];
  /** The filled length, with the distribution block. */
  used: number;
  pdb: boolean;
}

export interface MccPlan extends Needs {
  duct: Size;
  rails: Rail[];
  /** The height that each rail takes between two ducts. */
  bands: number[];
  /** Height of the rails with their ducts. */
  ladder: number;
  /** The least height of the entry zone. */
  entry: number;
}

export const terminalRowGap = () => P('mcc', 'terminals.rowClearGap', 50);

const fitsOn = (rail: Rail, item: RailItem, capacity: number) => rail.used + item.w <= capacity + TOLERANCE;

function put(rail: Rail, item: RailItem): void {
  rail.items.push(item);
  rail.used += item.w;
}

function firstFit(items: readonly RailItem[], span: number): Rail[] {
  const rails: Rail[] = [];
  for (const item of items) {
    const rail = rails.find((open) => fitsOn(open, item, span));
    if (rail) put(rail, item);
    else rails.push({ cls: item.cls, items: [item], used: item.w, pdb: false });
  }
  return rails;
}

/** In the given order, or tallest first where that saves a rail. */
function fewestRails(items: readonly RailItem[], span: number): Rail[] {
  const asGiven = firstFit(items, span);
  const tallestFirst = [...items].sort((a, b) => b.h - a.h);
  const byHeight = firstFit(tallestFirst, span);
  return byHeight.length < asGiven.length ? byHeight : asGiven;
}

function breakerRails(breakers: readonly RailItem[], span: number, noPdb: boolean): Rail[] {
  const rails = noPdb ? firstFit(breakers, span) : fewestRails(breakers, span - PDB_W);
  return rails.map((rail, i) => (noPdb && i === 0 ? rail : { ...rail, used: rail.used + PDB_W, pdb: true }));
}

/** Puts relays on the free ends of breaker and contactor rails, and answers those left over. */
function fillEnds(rails: readonly Rail[], relays: readonly RailItem[], span: number): RailItem[] {
  const hosts = rails.filter(({ cls }) => cls === 'breaker' || cls === 'contactor');
  const leftOver: RailItem[] = [];
  for (const relay of relays) {
    const host = hosts.find((rail) => fitsOn(rail, relay, rail.pdb ? span - PDB_W : span));
    if (host) put(host, relay);
    else leftOver.push(relay);
  }
  return leftOver;
}

/** One rail if that holds everything, else rails class by class. With `noPdb` the first item is the incomer. */
function mccPack(items: readonly RailItem[], span: number, noPdb: boolean): Rail[] {
  const byClass = groupBy(items, (item) => item.cls);
  const classes = [...new Set([...MCC_CLASS_ORDER, ...byClass.keys()])];
  const ofClass = (cls: string) => byClass.get(cls) ?? [];

  const pdb = byClass.has('breaker') && !noPdb;
  const used = sumOf(items, (item) => item.w) + (pdb ? PDB_W : 0);
  if (items.length && used <= span + TOLERANCE)
    return [{ cls: 'breaker', items: classes.flatMap(ofClass), used, pdb }];

  const rails: Rail[] = [];
  for (const cls of classes) {
    const toPack = cls === 'relay' ? fillEnds(rails, ofClass(cls), span) : ofClass(cls);
    rails.push(...(cls === 'breaker' ? breakerRails(toPack, span, noPdb) : fewestRails(toPack, span)));
  }
  return rails;
}

function mccDuct(railCount: number): Size {
  const { ductBands } = C('mcc');
  const row = rowsOf(Array.isArray(ductBands) ? ductBands : DUCT_BANDS).find(([upTo]) =>
    admits(upTo, railCount),
  );
  return row ? { w: num(row[1], 20), h: num(row[2], 20) } : { w: 60, h: 60 };
}

function railBand({ items }: Rail): number {
  const bandOf = (item: RailItem) =>
    item.band > 0 ? item.band : item.gapAbove + item.h + item.overload + item.gapBelow;
  return largestOf(items, bandOf) || 108;
}

/** More rails ask for wider ducts, which shorten the rails: up to three passes settle both. */
function railsAndDuct({ items, incomerOnRail }: MccUnits, faceW: number): Pick<MccPlan, 'rails' | 'duct'> {
  const fill = P('mcc', 'rail_fill_percent', 100) / 100;
  let duct = { w: 20, h: 20 };
  let rails: Rail[] = [];
  for (let pass = 0; pass < 3; pass++) {
    rails = mccPack(items, (faceW - 2 * duct.w) * fill, incomerOnRail);
    const asked = mccDuct(rails.length);
    if (asked.w === duct.w) break;
    duct = asked;
  }
  return { rails, duct };
}

/** On a metered panel the plate feeders take a row of their own, this high, above the terminals. */
export function feederRowH({ metered, plate }: MccUnits): number {
  return metered && plate.length ? largestOf(plate, ({ h }) => h) + 20 : 0;
}

/** Under plate feeders that stand beside the incomer. */
export const feederClearance = ({ incomer }: MccUnits) => incomer?.clearance ?? 50;

function entryHeight(units: MccUnits): number {
  const { incomer, terms, plate, metered, bar } = units;
  const incomerStack = incomer ? incomer.clearance + incomer.h + (metered ? CT_RISE : 0) + 10 : 0;
  const terminalStack = terms.length ? largestOf(terms, (group) => group.band) + terminalRowGap() : 0;
  const feederStack = !metered && plate.length ? largestOf(plate, ({ h }) => h) + feederClearance(units) : 0;
  return Math.max(incomerStack, terminalStack + feederRowH(units), feederStack, 2 * bar.h + 40);
}

function entryWidth({ incomer, terms, plate, metered }: MccUnits, faceW: number): number {
  const feeders = metered ? 0 : sumOf(plate, ({ w }) => w + ENTRY_SIDE_GAP);
  const terminals = sumOf(terms, ({ w }) => w);
  return Math.max(
    0,
    2 * ENTRY_SIDE_GAP + (incomer?.w ?? 0) + feeders + Math.min(terminals, faceW) + glanding(),
  );
}

export function mccPlan(units: MccUnits, face: Size): MccPlan {
  const { rails, duct } = railsAndDuct(units, face.w);
  const bands = rails.map(railBand);
  const ladder = sumOf(bands, (height) => height) + (rails.length + 1) * duct.h;
  const entry = entryHeight(units);
  return { duct, rails, bands, ladder, entry, needH: ladder + entry, needW: entryWidth(units, face.w) };
}
