// The sizing terms of a metered panel: how high its incomer stack and its feeder stack are, and how wide its feeders.
// It is an incomer box U1 beside a feeder box U2. Lengths are millimetres.

import type { Dimensions } from '../../base/record.ts';
import { num } from '../../base/values.ts';
import { band, C, namedValues, rowsOf } from '../data/tables.ts';
import { largestOf, spanOf, sumOf } from '../pieces/lists.ts';

const NAMED_DEFAULTS = {
  'base.wallDefault': 300,
  'busbar.liveCopperClearance': 20,
  'busbar.riserFootClear': 10,
  'busbar.stackFromDepth': 400,
  'busbar.uprightOutgoingMax': 100,
  'busbar.uprightToRiserHolder': 60,
  'copper.phaseClearance': 18,
  'enclosure.feederSideGap': 0,
  'feeders.horizontalUpToA': 160,
  'feeders.uprightOutgoingToBottom': 50,
  'fitout.ductMargin': 28,
  'holders.airMin': 0,
  'kwhr.coverTopGap': 0,
  'mp.ductToColumnClear': 5,
  'mp.ductWidth': 60,
  'mp.earthAboveFloor': 90.11,
  'mp.incomingRise': 118.51,
  'mp.neutralAboveFloor': 167.05,
  'mp.shopTolerance': 0.25,
  'mp.sideMargin': 60.5,
  'mp.standingRiserPitch': 38.5,
  'subBar.clearToBreakerGroups': 20,
};

type ValueName = keyof typeof NAMED_DEFAULTS;

/** The published named values; any may be missing. */
export type NamedValues = Readonly<Record<string, unknown>>;

export const mpV = (): NamedValues => namedValues('mpanel');

/** A named value as the terms read it: a published 0 is a value. */
export const termValue = (V: NamedValues, name: ValueName) => num(V[name], NAMED_DEFAULTS[name]);

/** A named value as the drawing reads it: a published 0 counts as missing. */
export const drawnValue = (V: NamedValues, name: ValueName) => num(V[name]) || NAMED_DEFAULTS[name];

export interface TermsEnvironment {
  /** The incomer's current and height. */
  incomerA: number;
  incomerH: number;
  /** Width and thickness of the copper bar. */
  barW: number;
  barT: number;
  /** 0 without CTs. */
  ctH: number;
  /** Above 0, it replaces the published cable zone. */
  bottom_zone_mm: number;
  /** The busbar holder. */
  holderW: number;
  holderH: number;
  /** Height charged for rail terminals in the feeder column. */
  railTerminalCharge: number;
  /** The feeder box that is tried, and its plate face. */
  rowW: number;
  rowH: number;
  faceW: number;
  faceH: number;
  /** Width of the incomer box; the published one when 0 or missing. */
  'U1.W'?: number;
}

export interface UprightFeeder extends Dimensions {
  /** Clear space to its left and right. */
  sL: number;
  sR: number;
  articleHeight?: number;
}

export interface TermsDevices {
  /** The feeders that lie quarter-turned in the two columns, and their rows. */
  columnFeeders: readonly Dimensions[];
  rows: readonly { rowH: number }[];
  uprightFeeders: readonly UprightFeeder[];
}

export type Terms = ReturnType<typeof mpTerms>;

/** Width of the incomer box for a current. */
export function mpIncW(A: number): number {
  return band(C('mpanel').incW, A, A <= 160 ? 300 : A <= 400 ? 400 : 600);
}

/** [box width, cover size] */
const COVERS = [
  [300, 250],
  [400, 350],
  [600, 400],
];

/** Side of the square KWHr cover in an incomer box of this width. */
export function mpCover(W: number): number {
  const published = rowsOf(C('mpanel').cover);
  const rows = [...(published.length ? published : COVERS)].sort((a, b) => num(a[0]) - num(b[0]));
  return num((rows.filter(([width]) => num(width) <= W + 1).at(-1) ?? rows[0])[1]);
}

/** The copper bar for a current: a bare one if any carries it, else a tinned one, else the largest listed. */
export function mpBar(A: number): { w: number; t: number } {
  const { bars, barsT } = C('mpanel');
  const rows = [...rowsOf(bars), ...rowsOf(barsT)];
  const row = rows.find(([above, upTo]) => num(above) < A && A <= num(upTo)) ?? rows.at(-1);
  return row ? { w: num(row[2]), t: num(row[3]) } : { w: A <= 400 ? 20 : 40, t: 10 };
}

/** [amperes or null, whether the limit itself is included, cable zone] */
const ZONES = [
  [400, 0, 150],
  [630, 1, 300],
  [null, 1, 450],
];

function cableZone(A: number): number {
  const { zone } = C('mpanel');
  const row = rowsOf(zone ?? ZONES).find(
    ([limit, inclusive]) => limit == null || (inclusive ? A <= num(limit) : A < num(limit)),
  );
  return row ? num(row[2]) : 450;
}

/** Rounded to tenths, a half going to the even digit. 207.05 counts as a half, though a double holds a little more. */
export function round1e(x: number): number {
  const below = Math.floor(x * 10);
  const isHalf = Math.abs(x * 10 - below - 0.5) < 1e-7;
  return (isHalf ? below + Math.abs(below % 2) : Math.round(x * 10)) / 10;
}

export function mpTerms(env: TermsEnvironment, dv: TermsDevices, V: NamedValues = mpV()) {
  const incomer = incomerTerms(env, V);
  const busbar = busbarTerms(env, V);
  const uprights = uprightTerms(env, dv.uprightFeeders, V);

  const acrossMax = largestSide(dv.columnFeeders);
  const columnPitch = acrossMax + busbar.riserGap;
  const colSpan = columnPitch + acrossMax;
  const tallestColumn = sumOf(dv.rows, (row) => row.rowH);

  const { neutralTop } = incomer;
  const footClear = Math.max(0, termValue(V, 'busbar.riserFootClear'));
  const u2Zone = Math.max(0, uprights.uprightZone, neutralTop > 0 ? round1e(neutralTop) + footClear : 0);
  const plateInsetTop = (env.rowH - env.faceH) / 2;
  const plateInsetSide = (env.rowW - env.faceW) / 2;
  /** From the box's side wall to a column. */
  const chain = Math.max(0, plateInsetSide) + ductChain(V);
  const uprightsWidth = Math.max(
    uprights.uprightAcross,
    uprights.uprightIsRow ? uprights.uprightRowWidth : 0,
  );
  const nonColumnTerm = uprights.uprightCount ? uprightsWidth + 2 * chain : 0;

  const feederStack =
    busbar.feederTopBand + tallestColumn + env.railTerminalCharge + u2Zone + Math.max(0, plateInsetTop);
  const sideGap = Math.max(chain, termValue(V, 'enclosure.feederSideGap'));
  return {
    ...incomer,
    ...busbar,
    ...uprights,
    acrossMax,
    columnPitch,
    colSpan,
    tallestColumn,
    u2Zone,
    plateInsetTop,
    plateInsetSide,
    chain,
    nonColumnTerm,
    feederStack,
    feederWidthNeeded: Math.max(colSpan + 2 * sideGap, nonColumnTerm),
    requiredHeight: Math.max(incomer.incomerStack, feederStack),
  };
}

/** From the plate's edge to a column: a side duct with the space on both its sides. */
export function ductChain(V: NamedValues): number {
  return (
    termValue(V, 'fitout.ductMargin') + termValue(V, 'mp.ductWidth') + termValue(V, 'mp.ductToColumnClear')
  );
}

function incomerTerms(env: TermsEnvironment, V: NamedValues) {
  const neutralTop =
    termValue(V, 'mp.neutralAboveFloor') + env.barW + termValue(V, 'busbar.liveCopperClearance');
  const zoneU1 = Math.max(env.bottom_zone_mm > 0 ? env.bottom_zone_mm : cableZone(env.incomerA), neutralTop);
  const U1W = env['U1.W'] || mpIncW(env.incomerA);
  const cover = mpCover(U1W);
  const incomerStack =
    zoneU1 + termValue(V, 'mp.incomingRise') + env.incomerH + cover + termValue(V, 'kwhr.coverTopGap');
  return { neutralTop, zoneU1, U1W, cover, incomerStack };
}

function busbarTerms({ incomerA, barW, barT, ctH, holderW, holderH }: TermsEnvironment, V: NamedValues) {
  const clearance = termValue(V, 'busbar.liveCopperClearance');
  const depth = band(C('mpanel').depth, incomerA, 600);
  /** The box is deep enough for the three bars to lie behind each other. */
  const stacked = depth >= termValue(V, 'busbar.stackFromDepth') - 0.01;
  const topClear = Math.max(clearance, ctH / 2 - barW / 2);
  const feederTopBand = topClear + barW + (stacked ? 0 : 2 * (holderH + barT)) + holderH / 2;

  const holderPitch = holderW + termValue(V, 'holders.airMin');
  const phasePitch = barW + termValue(V, 'copper.phaseClearance');
  const standingPitch = termValue(V, 'mp.standingRiserPitch');
  const preferred = standingPitch + 1e-9 >= holderPitch ? standingPitch : holderPitch;
  const keepsPhasesApart = preferred + termValue(V, 'mp.shopTolerance') >= phasePitch;
  const riserPitch = keepsPhasesApart ? preferred : Math.max(phasePitch, holderPitch);
  const riserGap = 2 * riserPitch + barW + 2 * clearance;
  return { depth, stacked, topClear, feederTopBand, riserPitch, riserGap };
}

function uprightTerms({ barW }: TermsEnvironment, uprights: readonly UprightFeeder[], V: NamedValues) {
  const uprightCount = uprights.length;
  const uprightIsRow = uprightCount > 1;
  const uprightCharge = largestOf(uprights, ({ articleHeight, h }) => (uprightIsRow && articleHeight) || h);
  const riserFoot = termValue(V, 'busbar.uprightToRiserHolder') + termValue(V, 'busbar.riserFootClear');
  const subBarBand = uprightCount ? 2 * termValue(V, 'subBar.clearToBreakerGroups') + barW : 0;
  const uprightGapGrowth =
    subBarBand > riserFoot + termValue(V, 'mp.shopTolerance') ? subBarBand - riserFoot : 0;
  const below = termValue(V, 'busbar.uprightOutgoingMax') + termValue(V, 'feeders.uprightOutgoingToBottom');
  return {
    uprightCount,
    uprightIsRow,
    uprightCharge,
    subBarBand,
    uprightGapGrowth,
    uprightZone: uprightCount ? uprightCharge + below + riserFoot + uprightGapGrowth : 0,
    uprightAcross: largestSide(uprights),
    uprightRowWidth: sumOf(uprights, spanOf),
  };
}

function largestSide(devices: readonly Dimensions[]): number {
  return largestOf(devices, ({ w, h, d }) => Math.max(w, h, d));
}
