// The plan of a metered panel: its devices with their sizes, what lies and what stands, its terms and its boxes.

import type { LayoutNote } from '../../base/layout.ts';
import type { PanelModel, PanelPart } from '../../base/model.ts';
import type { Rules } from '../../base/rules.ts';
import { num, str } from '../../base/values.ts';
import { CT_RE } from '../../model/metering-patterns.ts';
import { anyOf, firstMatch } from '../../model/text-patterns.ts';
import { brandOf, measOf, type SpacedBox, spacedBox } from '../data/lookup.ts';
import { C } from '../data/tables.ts';
import { noteWould, sameBoxes } from '../pieces/line-up.ts';
import type { Body } from '../pieces/line-up-front.ts';
import { largestOf, sumOf } from '../pieces/lists.ts';
import { estimatedNote, noBrandNote } from '../pieces/notes.ts';
import { hasCT, isDin, outgoingParts } from '../pieces/parts.ts';
import { type SmdbSizingContext, sizingContext, smdbDev } from '../sizes/smdb-devices.ts';
import { type BoxChoice, inBox, mpBuy, mpOrvelLayout, tallPair, type Unboxed } from './boxes.ts';
import { METERED_NOTES } from './notes.ts';
import { type FeederRow, mpRows, poleKey } from './rows.ts';
import {
  drawnValue,
  mpBar,
  mpIncW,
  mpTerms,
  mpV,
  type NamedValues,
  type Terms,
  type TermsDevices,
} from './terms.ts';

export interface Device extends SpacedBox {
  part: PanelPart;
}

export interface MeteredPlan extends BoxChoice, Body {
  V: NamedValues;
  T: Terms;
  /** The pair that Varo 3D would take from stock, drawn or not. */
  stockPair: BoxChoice | null;
  /** The line-up is high enough to stand on the floor. */
  floor: boolean;
  /** Without a part it only keeps an incomer's room. */
  incomer: SpacedBox & { part?: PanelPart };
  rows: FeederRow<Device>[];
  uprights: Device[];
  railDevices: Device[];
  /** The symbols of what else sits on the DIN rail. */
  railExtras: string[];
  /** Width of the copper bar. */
  barW: number;
  notes: LayoutNote[];
}

const NO_INCOMER = { A: 400, size: spacedBox([139.5, 205, 100]) };

/** The busbar holder: the standing one when upright feeders hang under the risers. */
const HOLDERS = { standing: { holderW: 30.23, holderH: 30.23 }, flat: { holderW: 48.39, holderH: 54.75 } };

const FIRST_GUESS = { W: 800, H: 1000, fw: 745, fh: 975 };

export function planMetered(model: PanelModel, rules: Rules): MeteredPlan {
  const V = mpV();
  const brand = brandOf(model);
  const context = sizingContext({ brand, own: Boolean(brand) });
  const sized = (part: PanelPart) => deviceOf(part, rules, context);

  const incomer = model.incomer ? sized(model.incomer) : NO_INCOMER.size;
  const A = model.incomer ? model.incomer.current : NO_INCOMER.A;
  const outgoing = outgoingParts(model);
  const breakers = outgoing.filter((part) => !isDin(part)).map(sized);
  const railDevices = outgoing.filter(isDin).map(sized);
  const lyingUpTo = drawnValue(V, 'feeders.horizontalUpToA');
  const uprights = breakers.filter(({ part }) => part.current > lyingUpTo);
  const columnFeeders = breakers.filter(({ part }) => part.current <= lyingUpTo).map(columnFeeder);
  const rows = mpRows(columnFeeders);

  const bar = mpBar(A);
  const env0: Unboxed = {
    incomerA: A,
    incomerH: incomer.h,
    barW: bar.w,
    barT: bar.t,
    ctH: hasCT(model) ? (A <= 400 ? 63 : 70) : 0,
    bottom_zone_mm: 0,
    railTerminalCharge: 0,
    ...HOLDERS[uprights.length ? 'standing' : 'flat'],
  };
  const notes = brand ? [] : [noBrandNote()];
  const dv = { columnFeeders, rows, uprightFeeders: uprights };
  const chosen = chooseBoxes(mpOrvelLayout(model, A, rules), env0, dv, V, notes);
  const { T, U2, boxes } = chosen;
  if (T.requiredHeight > U2.H + 0.5 || T.feederWidthNeeded > U2.W + 0.5)
    notes.push(METERED_NOTES.tooSmall(Math.round(T.feederWidthNeeded), Math.round(T.requiredHeight)));
  notes.push(...estimatedNote(context.est));

  const H = largestOf(boxes, (box) => box.H);
  return {
    ...chosen,
    W: sumOf(boxes, (box) => box.W),
    H,
    baseH: drawnValue(V, 'base.wallDefault'),
    floor: H >= (num(C('mpanel').floorFrom) || 1900),
    V,
    incomer,
    rows,
    uprights,
    railDevices,
    railExtras: railExtras(model),
    barW: bar.w,
    notes,
  };
}

/** A measured size wins over the published SMDB sizes. */
function deviceOf(part: PanelPart, rules: Rules, context: SmdbSizingContext): Device {
  const measured = measOf(part);
  if (measured) return { ...measured, part };
  const device = smdbDev(part, rules, context);
  return { ...device, d: device.d || Math.min(device.w, device.h), part };
}

function columnFeeder(device: Device) {
  const { part, w, h } = device;
  return { ...device, A: part.current, stack: Math.min(w, h), key: poleKey(part), tag: part.tag };
}

/** The priced boxes win; else the pair from stock; else a pair of full height. */
function chooseBoxes(
  priced: BoxChoice | null,
  env0: Unboxed,
  dv: TermsDevices,
  V: NamedValues,
  notes: LayoutNote[],
) {
  const A = env0.incomerA;
  const guess = mpTerms(inBox(env0, FIRST_GUESS, mpIncW(A)), dv, V);
  const stockPair = mpBuy(guess, A, V, env0, dv);
  if (priced) {
    if (stockPair && !sameBoxes(priced.boxes, stockPair.boxes)) noteWould(notes, stockPair.boxes);
    return { ...priced, T: mpTerms(inBox(env0, priced.U2, priced.U1.W), dv, V), stockPair };
  }
  if (stockPair) return { ...stockPair, stockPair };
  notes.push(METERED_NOTES.noBox(Math.round(guess.requiredHeight)));
  return { ...tallPair(A, guess), T: guess, stockPair };
}

const RAIL_EXTRAS = [
  [anyOf('SURGE', 'SPD'), 'SPD'],
  [anyOf('FUSE'), 'FUSE_HOLDER'],
  [anyOf('PHASE FAIL', 'RELAY', 'TIMER'), 'PHASE_FAIL_RELAY'],
] as const;

/** Surge arresters, fuses and relays among the other lines; then a fuse for each metering line but those of CTs. */
function railExtras({ misc, acc }: PanelModel): string[] {
  const others = misc.filter(({ role }) => role === 'misc');
  const meters = acc.filter(({ role, line }) => role === 'metering' && !CT_RE.test(str(line.function)));
  return [
    ...others.flatMap(({ line }) => firstMatch<string>(str(line.function), RAIL_EXTRAS) ?? []),
    ...meters.map(() => 'FUSE_HOLDER'),
  ];
}
