// The plan of a Form 2 main distribution board: Varo 3D's bays, the cubicles that they are drawn in, and the levels.
// Heights z count up from the top of the base.

import type { LayoutNote, NotDrawnEntry } from '../../base/layout.ts';
import type { MdbTerms } from '../../base/layout-details.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Rules } from '../../base/rules.ts';
import { nd } from '../../profiles/parts.ts';
import { V3 } from '../data/file.ts';
import { brandOf } from '../data/lookup.ts';
import { type OuterBox, orvelBoxes } from '../pieces/boxes.ts';
import { noteWould, sameBoxes } from '../pieces/line-up.ts';
import type { Body } from '../pieces/line-up-front.ts';
import { largestOf, sumOf } from '../pieces/lists.ts';
import { estimatedNote } from '../pieces/notes.ts';
import { drawnParts, isDin } from '../pieces/parts.ts';
import { mdbDev } from './devices.ts';
import { type Bay, mainBarWidth, mdbLineup } from './lineup.ts';
import { MDB_NOTES } from './notes.ts';
import { mdbValues, nonZero } from './values.ts';

/** From the top of the body down to the main busbar. */
const MDB_BUS_TOP_GAP = 76;
/** A feeder column starts no lower. */
const MDB_CHASSIS_FOOT = 276.3;

/** A drawn bay: a priced box, or one of Varo 3D's bays when none is priced. */
export interface Cubicle extends OuterBox {
  x: number;
  /** The indexes of the bays that stand in it. */
  bays: number[];
}

export interface MdbPlan extends Body {
  D: number;
  /** Varo 3D's, left to right. */
  bays: Bay[];
  /** The index of the incomer's bay; −1 when there is none. */
  incomerBay: number;
  cubicles: Cubicle[];
  /** The cubicles are the priced boxes. */
  priced: boolean;
  /** The main busbar's width, and its bottom. */
  barW: number;
  busZ: number;
  /** The top of the feeder columns. */
  colTop: number;
  terms: MdbTerms;
  notes: LayoutNote[];
  notDrawn: NotDrawnEntry[];
}

/** The bays have no place for starters and DIN devices. */
const goesInBay = (part: PanelPart) => part.role !== 'starter' && !isDin(part);

export const isCouplerBay = ({ kind, devs }: Bay) =>
  V3.BC_U && kind === 'acb' && devs[0].part.role === 'buscoupler';

export function planMdb(model: PanelModel, rules: Rules): MdbPlan {
  const values = mdbValues();
  const brand = brandOf(model);
  const estimated: string[] = [];
  const byRating: string[] = [];
  const parts = drawnParts(model);
  const devices = parts.filter(goesInBay).map((part) => mdbDev(part, rules, brand, estimated, byRating));

  const priced = orvelBoxes(model);
  const bayH = nonZero(values, 'bayHeight');
  const H = largestOf(priced, (box) => box.H) || bayH;
  const barW = mainBarWidth(devices);
  const busZ = H - MDB_BUS_TOP_GAP - barW;
  const colTop = busZ - nonZero(values, 'columnTopClearance');
  const lineup = mdbLineup(devices, { colH: colTop - Math.max(values.entry_zone_mm, MDB_CHASSIS_FOOT) });
  const bays = withCouplerBetweenIncomers(lineup.bays);

  const notes: LayoutNote[] = [];
  const wanted = bays.map(({ W }) => ({ W, H: bayH, D: nonZero(values, 'bayDepth') }));
  if (priced.length && wanted.length && !sameBoxes(priced, wanted)) noteWould(notes, wanted);
  const cubicles = fillCubicles(priced.length ? priced : wanted, bays);
  if (bays.length > cubicles.length) notes.push(MDB_NOTES.packed(bays.length, cubicles.length));
  notes.push(...MDB_NOTES.noBay(lineup.none), ...estimatedNote(estimated), ...MDB_NOTES.byRating(byRating));

  const inBays = new Set(bays.flatMap(({ devs }) => devs.map(({ part }) => part)));
  return {
    W: totalWidth(cubicles) || 600,
    H,
    D: priced[0]?.D || 600,
    baseH: 100,
    bays,
    incomerBay: bays.findIndex((bay) => bay.inc),
    cubicles,
    priced: priced.length > 0,
    barW,
    busZ,
    colTop,
    terms: lineup.terms,
    notes,
    notDrawn: parts
      .filter((part) => !inBays.has(part))
      .map((part) => nd(part, goesInBay(part) ? 'width' : 'section')),
  };
}

export const totalWidth = (boxes: readonly { W: number }[]) => sumOf(boxes, ({ W }) => W);

/** The first coupler bay is moved behind the first incomer's, unless it stands between the first two already. */
function withCouplerBetweenIncomers(bays: Bay[]): Bay[] {
  const coupler = bays.find(isCouplerBay);
  const [first, second] = bays.filter(({ devs }) => devs.some(({ part }) => part.role === 'incomer'));
  if (!coupler || !second) return bays;
  if (bays.slice(bays.indexOf(first), bays.indexOf(second)).includes(coupler)) return bays;
  return bays.flatMap((bay) => (bay === coupler ? [] : bay === first ? [bay, coupler] : [bay]));
}

/** A bay for each box. When there are too few boxes, each bay goes where its share of the whole width points. */
function fillCubicles(boxes: readonly OuterBox[], bays: readonly Bay[]): Cubicle[] {
  const cubicles: Cubicle[] = [];
  let x = 0;
  for (const box of boxes) {
    cubicles.push({ ...box, x, bays: [] });
    x += box.W;
  }
  const [baysWidth, boxesWidth] = [totalWidth(bays), totalWidth(boxes)];
  let left = 0;
  let at = 0;
  bays.forEach(({ W }, i) => {
    const middle = ((left + W / 2) / baysWidth) * boxesWidth;
    const distance = (cubicle: Cubicle) => Math.abs(cubicle.x + cubicle.W / 2 - middle);
    left += W;
    if (bays.length <= boxes.length) at = i;
    else while (cubicles[at + 1] && distance(cubicles[at + 1]) < distance(cubicles[at]) - 1e-9) at++;
    cubicles[at].bays.push(i);
  });
  return cubicles;
}
