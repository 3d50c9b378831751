// Which wire a tap on a drawing page means. Places on the page are in 1/10000 of its width and height; distances are in
// screen px, because a finger is as thick at every zoom.
import { boxOf, distanceToBox, distanceToSegment } from '../kit/geometry.ts';
import type { LabelStack, WireHit, WirePathEntry, WireRow } from './record.ts';

/** The wires of a page as the server answers them. */
export interface PagePaths {
  paths: readonly WirePathEntry[];
}

/** Nothing, one wire, or up to eight to choose from. */
export type WirePick = null | { k: string; how: string } | { ks: string[] };

/** The wire's own entry on the page, not that of an end whose wire is drawn elsewhere. */
export const isOwn = ({ e }: WirePathEntry) => !e || e === 'w';

const isBox = (box: unknown): box is number[] => Array.isArray(box) && box.length === 4;

/** The distance from a point to a segment, which may have no length. */
export function wsfSegD(px: number, py: number, ax: number, ay: number, bx: number, by: number): number {
  return distanceToSegment({ x: px, y: py }, { x: ax, y: ay }, { x: bx, y: by });
}

/**
 * What can be tapped of the wires besides their lines: the labels and, where a route was not traced and `ends` says so,
 * the boxes of its ends, which are all that is drawn of it.
 */
export function wsfLabStacks(
  rows: readonly Pick<WireRow, 'k'>[],
  { paths }: PagePaths,
  ends: boolean,
): LabelStack[] {
  const listed = new Set(rows.map(({ k }) => k));
  const own = new Map(
    paths.filter((entry) => isOwn(entry) && listed.has(entry.k)).map((entry) => [entry.k, entry]),
  );
  return [...own.values()].flatMap(({ k, ok, lab, f, t }) =>
    [lab, ...(ends && ok !== 1 ? [f, t] : [])].filter(isBox).map((b): LabelStack => ({ ks: [k], b, own: 1 })),
  );
}

/**
 * The wires among `keys` within the tolerance of a tap, nearest first, each once. `sx` and `sy` are the screen px of
 * one unit across and down.
 */
export function wsfHitAt(
  stacks: readonly LabelStack[],
  { paths }: PagePaths,
  keys: ReadonlySet<string>,
  ux: number,
  uy: number,
  sx: number,
  sy: number,
  tolerance: number,
): WireHit[] {
  const nearest = new Map<string, WireHit>();
  const meet = (k: string, d: number, how: string) => {
    if (keys.has(k) && d <= tolerance && d < (nearest.get(k)?.d ?? Number.POSITIVE_INFINITY))
      nearest.set(k, { k, d, how });
  };
  const x = ux * sx;
  const y = uy * sy;
  for (const { ks, b } of stacks) {
    const [left, top, width, height] = b;
    const box = boxOf(left * sx, top * sy, (left + width) * sx, (top + height) * sy);
    const d = distanceToBox({ x, y }, box);
    for (const k of ks) meet(k, d, 'label');
  }
  for (const entry of paths) {
    if (!isOwn(entry) || entry.ok !== 1) continue;
    for (const line of entry.pl ?? [])
      for (let i = 0; i + 3 < line.length; i += 2)
        meet(
          entry.k,
          wsfSegD(x, y, line[i] * sx, line[i + 1] * sy, line[i + 2] * sx, line[i + 3] * sy),
          'line',
        );
  }
  return [...nearest.values()].sort((a, b) => a.d - b.d);
}

/** Wires this close to the nearest one, in px, may have been meant as well. */
const AS_NEAR = 3;
const MOST = 8;

/** What the tap means: the nearest wire, or a choice when others are about as near. */
export function wsfHitPick(hits: readonly WireHit[]): WirePick {
  const [first] = hits;
  if (!first) return null;
  const near = hits.filter(({ d }) => d <= first.d + AS_NEAR);
  return near.length > 1 ? { ks: near.slice(0, MOST).map(({ k }) => k) } : { k: first.k, how: first.how };
}
