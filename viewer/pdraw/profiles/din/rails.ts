// The rows of a DIN plate, as numbers: filling them end to end, measuring them, and joining them on a plate that is too low.
import { r2 } from '../../base/values.ts';
import type { DinConstants } from './defaults.ts';
import { type DinItem, isPlateItem, isStarterBreaker } from './items.ts';

/** An item with its left edge, from where the rail's end clamp ends. */
export type DinRailItem = DinItem & { x: number };

export interface Row {
  /** Upright MCCBs, DIN devices, or contactors and control items. */
  kind: 'plate' | 'dev' | 'ctl';
  items: DinRailItem[];
  /** Where it is filled to. */
  used: number;
}

/** Neighbouring items, and the height of the tallest. */
export interface Run {
  x: number;
  w: number;
  n: number;
  h: number;
}

/** A row with its zone on the plate. */
export interface DinRail extends Row {
  y0: number;
  /** The centre line. */
  cy: number;
  bottom: number;
  combs: Run[];
}

export const TOLERANCE = 0.01;

const within = (length: number, span: number) => length <= span + TOLERANCE;

function append(row: Row, item: DinItem, gap: number): void {
  const x = r2(row.used + gap);
  row.items.push({ ...item, x });
  row.used = r2(x + item.w);
}

/** Puts the items on the last row while it is of their kind and has room, and then on new rows. */
function fill(rows: Row[], kind: Row['kind'], items: DinItem[], span: number, P: DinConstants): void {
  for (const item of items) {
    const last = rows.at(-1);
    const previous = last?.items.at(-1);
    const gap = previous && (isPlateItem(previous) || isPlateItem(item)) ? P.plate_gap : 0;
    if (last?.kind === kind && within(last.used + gap + item.w, span)) {
      append(last, item, gap);
    } else {
      rows.push({ kind, items: [{ ...item, x: 0 }], used: item.w });
    }
  }
}

/** The contactors start under their starters' breakers, or as much further left as keeps the list on one row. */
function controlOffset(rows: Row[], controls: DinItem[], span: number): number {
  const breaker = rows.flatMap(({ items }) => items).find(isStarterBreaker);
  if (!breaker || controls.some(isPlateItem)) return 0;
  const total = controls.reduce((sum, { w }) => sum + w, 0);
  return r2(Math.max(0, Math.min(breaker.x, span - total)));
}

export function fillRows(
  lists: Record<Row['kind'], DinItem[]>,
  span: number,
  P: DinConstants,
): { rows: Row[]; tooWide: DinItem[] } {
  const fits = (item: DinItem) => within(item.w, span);
  const rows: Row[] = [];
  fill(rows, 'plate', lists.plate.filter(fits), span, P);
  fill(rows, 'dev', lists.dev.filter(fits), span, P);
  if (lists.ctl.length) rows.push({ kind: 'ctl', items: [], used: controlOffset(rows, lists.ctl, span) });
  fill(rows, 'ctl', lists.ctl.filter(fits), span, P);
  return { rows, tooWide: [...lists.plate, ...lists.dev, ...lists.ctl].filter((item) => !fits(item)) };
}

/** The runs of the items that `belongs` admits. Any other item ends a run, and so does a gap that `bridges` refuses. */
export function runsOf(
  items: readonly DinRailItem[],
  belongs: (item: DinRailItem) => boolean | undefined,
  bridges: (gap: number) => boolean,
): Run[] {
  const runs: Run[] = [];
  let open: Run | null = null;
  for (const item of items) {
    const { x, w, h } = item;
    if (!belongs(item)) open = null;
    else if (open && bridges(r2(x - open.x - open.w)))
      Object.assign(open, { w: r2(x + w - open.x), n: open.n + 1, h: Math.max(open.h, h) });
    else runs.push((open = { x, w, n: 1, h }));
  }
  return runs;
}

const tallest = (items: readonly { h: number }[]) => items.reduce((most, { h }) => Math.max(most, h), 0);

/** Stacks the rows under the top duct, each with a duct under it. */
export function measure(rows: readonly Row[], P: DinConstants): DinRail[] {
  let y0 = P.duct_w;
  return rows.map((row) => {
    const combs = runsOf(
      row.items,
      (item) => item.comb,
      (gap) => Math.abs(gap) <= TOLERANCE,
    );
    const [ht, hc] = [tallest(row.items), tallest(combs)];
    // Beside taller devices the comb may come up to the duct.
    const overComb = within(ht, hc) ? P.gap : 0;
    const cy = r2(y0 + Math.max(P.gap + ht / 2, combs.length ? overComb + P.comb + hc / 2 : -Infinity));
    const rail = { ...row, y0, cy, bottom: r2(cy + ht / 2 + P.gap), combs };
    y0 = r2(rail.bottom + P.duct_w);
    return rail;
  });
}

/** Moves the control items of every further control row to the nearest row above that has room; answers how many. */
function liftControls(rows: Row[], span: number, P: DinConstants): number {
  const gapOn = ({ kind }: Row) => (kind === 'plate' ? P.plate_gap : 0);
  let lifted = 0;
  for (const row of rows.filter(({ kind }) => kind === 'ctl').slice(1)) {
    const above = rows.slice(0, rows.indexOf(row)).reverse();
    row.items = row.items.filter((item) => {
      const target = 'c' in item && above.find((other) => within(other.used + gapOn(other) + item.w, span));
      if (!target) return true;
      append(target, item, gapOn(target));
      lifted++;
      return false;
    });
  }
  return lifted;
}

/** Joins the lowest pair of rows that fit on one, and answers whether there was such a pair. */
function joinLowestPair(rows: Row[], span: number, P: DinConstants): boolean {
  for (let i = rows.length - 1; i > 0; i--) {
    const [upper, lower] = [rows[i - 1], rows[i]];
    const shift = upper.used + P.plate_gap - lower.items[0].x;
    if (!within(lower.used + shift, span)) continue;
    upper.items.push(...lower.items.map((item) => ({ ...item, x: r2(item.x + shift) })));
    upper.used = r2(lower.used + shift);
    rows.splice(i, 1);
    return true;
  }
  return false;
}

/** Fewer rows that are low enough, made from a copy of these, or null when no packing gets there. */
export function packTighter(
  natural: readonly Row[],
  lowEnough: (rows: Row[]) => boolean,
  span: number,
  P: DinConstants,
): { rows: Row[]; packings: number } | null {
  const copy = natural.map((row) => ({ ...row, items: [...row.items] }));
  let packings = liftControls(copy, span, P);
  const rows = copy.filter(({ items }) => items.length);
  for (; !lowEnough(rows); packings++) if (!joinLowestPair(rows, span, P)) return null;
  return { rows, packings };
}
