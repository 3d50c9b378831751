// The order in which the wires are made, and the steps from page to page along it.
import type { WireRow } from '../../wires/record.ts';
import { F } from '../state.ts';
import { pass } from './filter.ts';

const byNumber = new Intl.Collator('en', { numeric: true, sensitivity: 'base' }).compare;

/** The order of the list: by number, 9 before 10; then the wires without a number, by page. */
export function natural(a: WireRow, b: WireRow): number {
  if (a.n && b.n) return byNumber(a.n, b.n) || Number(a.k > b.k) - Number(a.k < b.k);
  if (a.n || b.n) return a.n ? -1 : 1;
  return (a.pp ?? 0) - (b.pp ?? 0);
}

/** Next and Previous follow the server's wire path. */
export const pathOn = (): boolean => !F.seq && !!F.path?.length;

export function buildOrd(): void {
  const named = pathOn() ? F.path!.flatMap((k) => F.index.get(k) ?? []) : [];
  F.ord = [...new Set([...named, ...F.rows.keys()])];
  F.pos = new Array(F.ord.length);
  for (const [place, i] of F.ord.entries()) F.pos[i] = place;
}

/** The index of the filter's first wire, or of its first open one; −1 when there is none. */
export const firstOrd = (openOnly: boolean): number =>
  F.ord.find((i) => pass(F.rows[i]) && !(openOnly && F.rows[i].d)) ?? -1;

/** The current wire's place among the filter's, from 1 (0 = it is not among them), and their number. */
export function ordPos(): [place: number, count: number] {
  let place = 0;
  let count = 0;
  for (const i of F.ord) {
    if (!pass(F.rows[i])) continue;
    count++;
    if (i === F.i) place = count;
  }
  return [place, count];
}

/** What stands in the place of the number of a wire that has none. */
export function noPos(): string {
  const [place, count] = ordPos();
  return place ? `#${place} / ${count}` : '—';
}

/** The pages that hold any of these wires, ascending. */
export function pagesOf(rows: readonly WireRow[]): number[] {
  const pages = new Set<number>();
  for (const { pp } of rows) if (pp) pages.add(pp);
  return [...pages].sort((a, b) => a - b);
}

export interface PageStep {
  /** The page, and the index of the wire to show on it. */
  pp: number;
  i: number;
  /** The pages passed, ascending: those without wires, and those whose wires the filter hides. */
  skipped: number[];
  hidden: number[];
  /** Its place among the pages with wires, from 1, and their number. */
  pos: number;
  n: number;
}

/** No submittal is longer; an absurd page number must not fill the memory. */
const MOST_SKIPPED = 10_000;

/** The nearest page before (−1) or after (1) page `pp` with a wire that passes `ok`. */
export function wsfPageStep(
  rows: readonly WireRow[],
  ord: readonly number[],
  ok: (row: WireRow) => boolean,
  pp: number,
  dir: number,
): PageStep | null {
  let target = 0;
  let i = -1;
  for (const index of ord.length > 0 ? ord : rows.keys()) {
    const row = rows[index];
    if (!row.pp || (row.pp - pp) * dir <= 0) continue;
    const nearer = !target || (row.pp - target) * dir < 0;
    if (!(nearer || (row.pp === target && rows[i].d && !row.d)) || !ok(row)) continue;
    target = row.pp;
    i = index;
  }
  if (!target) return null;
  const pages = pagesOf(rows);
  const [low, high] = [Math.min(pp, target), Math.max(pp, target)];
  const hidden = pages.filter((page) => page > low && page < high);
  const between = Array.from({ length: Math.min(high - low - 1, MOST_SKIPPED) }, (_, step) => low + 1 + step);
  const skipped = between.filter((page) => !hidden.includes(page));
  return { pp: target, i, skipped, hidden, pos: pages.indexOf(target) + 1, n: pages.length };
}

/** Ascending pages said briefly: "3, 5–8". */
export function wsfPgRanges(pages: readonly number[]): string {
  const runs: number[][] = [];
  for (const page of pages) {
    const run = runs.at(-1);
    if (run?.[1] === page - 1) run[1] = page;
    else runs.push([page, page]);
  }
  return runs.map(([first, last]) => (first === last ? first : `${first}–${last}`)).join(', ');
}

/** The current wire's page; 0 = none. */
export const pgAt = (): number => F.rows[F.i]?.pp ?? 0;

/** Where the page pill's ‹ (−1) or › (1) leads. */
export const pgStep = (dir: number): PageStep | null =>
  pgAt() ? wsfPageStep(F.rows, F.ord, pass, pgAt(), dir) : null;
