// Chooses the stock bays of a Form 2 main distribution board, and orders them around the incomer's. Numbers only.

import type { BayKind, MdbTerms } from '../../base/layout-details.ts';
import { num, r2 } from '../../base/values.ts';
import { C, rowsOf, tbl } from '../data/tables.ts';
import { largestOf, spanOf, sumOf } from '../pieces/lists.ts';
import type { MdbDevice } from './devices.ts';
import { type MdbValues, mdbValues } from './values.ts';

export interface Bay {
  kind: BayKind;
  /** The stock bay's width, and how much of it devices may use. */
  W: number;
  usable: number;
  devs: MdbDevice[];
  /** The usable width that its devices need. */
  need: number;
  /** The highest rating in it. */
  A: number;
  /** It is the incomer's bay. */
  inc: boolean;
  /** Of a column bay: the width kept for its riser, and that of its widest device. */
  band?: number;
  widest?: number;
}

export interface Lineup {
  /** Left to right. */
  bays: Bay[];
  /** A kind for each set of devices that no stock bay holds. */
  none: BayKind[];
  terms: MdbTerms;
}

/** A set of devices that asks for a bay. */
type Demand = Omit<Bay, 'W' | 'usable' | 'A'>;

/** What a sum of widths may be off by. */
const TOLERANCE = 0.001;

/** `colH` is the height that a column of feeders may take. */
export function mdbLineup(devices: readonly MdbDevice[], options?: { colH?: number }): Lineup {
  const values = mdbValues();
  const stock = stockBays();
  const [acbs, verticals, columns] = ['a', 'v', 'c'].map((set) =>
    devices.filter((device) => device.set === set),
  );
  const A = highestRating(devices);
  const leads = (group: MdbDevice[]) => group.length > 0 && highestRating(group) >= A;
  const incomerGroup = leads(acbs) ? 'acb' : leads(verticals) ? 'vertical' : 'column';

  const barWidthMm = mainBarWidth(devices);
  const headMm = values.roofMargin + values.holderH + barWidthMm + values.columnTopClearance;
  const usableHMm = values.bayHeight - values.entry_zone_mm - headMm;
  const demands = [
    ...acbDemands(acbs, incomerGroup === 'acb'),
    ...verticalDemands(
      verticals,
      incomerGroup === 'vertical',
      largestOf(stock, (bay) => bay.usable),
    ),
    ...columnDemands(columns, incomerGroup === 'column', options?.colH ?? usableHMm, values),
  ];

  const bays: Bay[] = [];
  const none: BayKind[] = [];
  for (const demand of demands) {
    const floor = Math.max(values.lineupFloor, demand.kind === 'acb' ? values.acbFloorOwn : 0);
    const bay = stock.find(
      ({ W, usable, railed }) =>
        usable + TOLERANCE >= demand.need && W + TOLERANCE >= floor && (railed || demand.kind === 'column'),
    );
    if (bay) bays.push({ ...demand, W: bay.W, usable: bay.usable, A: highestRating(demand.devs) });
    else none.push(demand.kind);
  }

  const stack = sumOf(columns, spanOf);
  const terms: MdbTerms = {
    incomerGroup,
    incomerA: A,
    barWidthMm,
    headMm,
    usableHMm,
    stackMm: r2(stack),
    widestMm: widestAcross(columns),
    feederColumns: Math.ceil(stack / Math.max(1, usableHMm)),
  };
  return { bays: aroundAnchor(bays), none, terms };
}

export function mainBarWidth(devices: readonly MdbDevice[]): number {
  return tbl(C('mdb').resBar, highestRating(devices), 80);
}

const widestAcross = (devices: readonly MdbDevice[]) => largestOf(devices, ({ h, sA, sB }) => h + sA + sB);

const highestRating = (rated: readonly { A: number }[]) => largestOf(rated, ({ A }) => A);

/** The first of the highest rating. */
const strongest = (devices: MdbDevice[]) =>
  devices.reduce((best, device) => (device.A > best.A ? device : best));

/** Narrowest first. Without a published stock the usual sizes serve, or the board would be drawn without breakers. */
function stockBays() {
  const published = rowsOf(C('mdb').stock);
  return (published.length ? published : [600, 800, 1000, 1200].map((W) => [W, W - 40, 1]))
    .map(([W, usable, railed]) => ({ W: num(W), usable: num(usable), railed: Boolean(railed) }))
    .sort((a, b) => a.W - b.W);
}

function acbDemands(acbs: MdbDevice[], holdsIncomer: boolean): Demand[] {
  const incomer = holdsIncomer && strongest(acbs);
  return acbs.map((acb) => ({ kind: 'acb', devs: [acb], need: spanOf(acb), inc: acb === incomer }));
}

function verticalDemands(verticals: MdbDevice[], holdsIncomer: boolean, widestUsable: number): Demand[] {
  const incomer = holdsIncomer && strongest(verticals);
  const ordered = incomer ? [incomer, ...verticals.filter((device) => device !== incomer)] : verticals;
  return packs(ordered, widestUsable).map((devs, i) => ({
    kind: 'vertical',
    devs,
    need: sumOf(devs, spanOf),
    inc: holdsIncomer && i === 0,
  }));
}

/** Columns are filled from the end, so the first one is the overflow, with the one-pole and the largest breakers. */
function columnDemands(
  columns: MdbDevice[],
  holdsIncomer: boolean,
  height: number,
  values: MdbValues,
): Demand[] {
  const onePole = ({ part }: MdbDevice) => Number(part.poles === 1);
  const sorted = [...columns].sort((a, b) => onePole(b) - onePole(a) || b.A - a.A);
  const chunks = packs(sorted.reverse(), height).reverse();
  return chunks.map((chunk, i) => {
    const devs = chunk.reverse();
    const duty = values.riserDiversity * sumOf(devs, ({ A }) => A);
    const band = values.tapEdgeMargin + tbl(C('mdb').riser, duty, 80) + values.tapClearance;
    const widest = widestAcross(devs);
    const inc = holdsIncomer && i === chunks.length - 1;
    return { kind: 'column', devs, need: widest + band, inc, band, widest };
  });
}

/** Cuts the list into runs that stay within `room`. A device that is too large by itself is a run of its own. */
function packs(devices: MdbDevice[], room: number): MdbDevice[][] {
  const runs: MdbDevice[][] = [];
  let used = 0;
  for (const device of devices) {
    if (!runs.length || used + spanOf(device) > room + TOLERANCE) {
      runs.push([]);
      used = 0;
    }
    runs[runs.length - 1].push(device);
    used += spanOf(device);
  }
  return runs;
}

/** Deals the bays by falling rating to the right and the left of the incomer's. The feeder columns stay together. */
function aroundAnchor(bays: Bay[]): Bay[] {
  if (!bays.length) return [];
  const anchor = bays.find((bay) => bay.inc) ?? bays[0];
  const others = bays.filter((bay) => bay !== anchor);
  const columns = others.filter((bay) => bay.kind === 'column');
  const units = others.filter((bay) => bay.kind !== 'column').map((bay) => [bay]);
  if (columns.length) units.push(columns);
  units.sort((a, b) => highestRating(b) - highestRating(a));
  const left = units.filter((_, i) => i % 2 === 1).reverse();
  // Reversed, the overflow column stands farthest from the anchor on this side too.
  const right = units.filter((_, i) => i % 2 === 0).map((unit) => unit.reverse());
  return [...left.flat(), anchor, ...right.flat()];
}
