// Carries a document to a new automatic layout. When the panel changes, a key may come to name another part or none,
// so each old part is matched with a new one, and its edits follow it.
import { normDeg } from '../base/frames.ts';
import type { LayoutResult, Placement } from '../base/layout.ts';
import { int, isObj, r2, str } from '../base/values.ts';
import { storedPoint, tieOf } from './dimensions.ts';
import type { DimensionEnd, EngineEdits, ItemEdit, MovesDocument, PlacedPart } from './document.ts';
import { finalGeom, pinEdit } from './item-edits.ts';
import { type HasViews, viewsOf } from './key-index.ts';
import { completeCopy } from './loading.ts';
import { applyPlaced, placedAt } from './placed-parts.ts';
import { allEntries, entryOf, mm, objectsIn, recordOf } from './stored-values.ts';

/** A unit of a priced line, counted from 1. */
export interface PartRef {
  line_id: number;
  unit: number;
}

export interface RekeyOptions {
  /** What the change took out of the panel. Without a unit above 0, the whole line. */
  removed?: readonly { line_id: number; unit?: number }[];
  /** Every matched part keeps the place, size, turn and mirror that it had. */
  pinAll?: boolean;
  /** The old layout is a saved scene: its placements are the drawn ones. */
  preFinal?: boolean;
}

/** A part of the new layout that no old part matched. */
export interface FreshPart extends PartRef {
  view: ViewName;
  skey: string;
  pid: string;
  /** The new layout left it out, and only its ready placement exists. */
  nd: boolean;
}

export interface RekeyResult {
  moves: MovesDocument;
  matched: number;
  /** The old keys of the parts that were removed or found no match. */
  dropped: string[];
  fresh: FreshPart[];
  /** From each matched old key to its new key. */
  map: Record<string, string>;
}

type ViewName = 'inside' | 'front';
type Part = Placement & { skey: string };

interface Candidate extends PartRef {
  pl: Part;
  nd: boolean;
}

interface Pair {
  old: Part;
  now: Candidate;
}

export function partRef(pl?: Partial<Placement & PartRef> | null): PartRef {
  const numbers = /:(\d+):(\d+)$/.exec(str(pl?.pk));
  if (numbers) return { line_id: int(numbers[1]), unit: int(numbers[2]) };
  return { line_id: int(pl?.line_id), unit: int(pl?.unit) || 1 };
}

/** The placements of model parts. Those of a saved scene come from the server. */
function partsAmong(items: readonly (Placement | undefined)[] | undefined): Part[] {
  return objectsIn(items).filter((pl): pl is Part => !!pl?.pk && !!pl.skey && typeof pl.skey === 'string');
}

function newCandidates(layout: LayoutResult, view: ViewName): Candidate[] {
  const candidates = partsAmong(layout.views[view].items).map((pl) => ({ pl, nd: false, ...partRef(pl) }));
  const listed = new Set(candidates.map(({ pl }) => pl.skey));
  for (const pl of view === 'inside' ? partsAmong(layout.notDrawn?.map((entry) => entry.pl)) : []) {
    if (!listed.has(pl.skey)) candidates.push({ pl, nd: true, ...partRef(pl) });
    listed.add(pl.skey);
  }
  return candidates;
}

/** A part's unit number after the change: units behind a removed one shift down. Null when it was removed itself. */
function unitAfter({ line_id, unit }: PartRef, removed: RekeyOptions['removed']): number | null {
  const ofLine = objectsIn(removed).filter((entry) => line_id && int(entry.line_id) === line_id);
  const units = [...new Set(ofLine.map((entry) => int(entry.unit)))];
  if (units.some((gone) => gone <= 0 || gone === unit)) return null;
  return unit - units.filter((gone) => gone < unit).length;
}

const kindOf = ({ pl }: Candidate) => JSON.stringify([str(pl.role), int(pl.def_id)]);

/** What the pid adds to the part key where one unit is drawn as several devices: ":contactor", ":relay". */
const deviceOf = ({ pl }: Candidate) => str(pl.pid).split(str(pl.pk))[1] ?? '';

/** What two parts must share to be matched, surest first. A part without an answer sits that pass out. */
const PASSES: ((part: Candidate) => string | null)[] = [
  // A new layout may list a starter's devices in another order; by line and unit alone they would swap their boxes.
  (part) => (part.line_id ? `${part.line_id}:${part.unit}${deviceOf(part)}` : null),
  ({ line_id, unit }) => (line_id ? `${line_id}:${unit}` : null),
  (part) => JSON.stringify([part.pl.skey, kindOf(part), str(part.pl.designation)]),
  kindOf,
];

/** In each pass, every old part that is still alone takes the first free new part that is like it. */
function matchParts(olds: Candidate[], news: Candidate[]): Map<Candidate, Candidate> {
  const matches = new Map<Candidate, Candidate>();
  for (const likenessOf of PASSES) {
    const taken = new Set(matches.values());
    const free = new Map<string | null, Candidate[]>();
    for (const part of news) {
      const likeness = taken.has(part) ? null : likenessOf(part);
      if (likeness === null) continue;
      if (!free.get(likeness)?.push(part)) free.set(likeness, [part]);
    }
    for (const old of olds) {
      const match = matches.has(old) ? undefined : free.get(likenessOf(old))?.shift();
      if (match) matches.set(old, match);
    }
  }
  return matches;
}

function matchView(before: HasViews, after: LayoutResult, view: ViewName, removed: RekeyOptions['removed']) {
  const olds: Candidate[] = [];
  const dropped: Part[] = [];
  for (const pl of partsAmong(before.views[view].items)) {
    const unit = unitAfter(partRef(pl), removed);
    if (unit === null) dropped.push(pl);
    else olds.push({ pl, nd: false, line_id: partRef(pl).line_id, unit });
  }
  const news = newCandidates(after, view);
  const matches = matchParts(olds, news);
  const pairs: Pair[] = [];
  for (const old of olds) {
    const now = matches.get(old);
    if (now) pairs.push({ old: old.pl, now });
    else dropped.push(old.pl);
  }
  const taken = new Set(matches.values());
  const fresh = news
    .filter((part) => !taken.has(part))
    .map(({ pl, nd, line_id, unit }): FreshPart => ({ view, skey: pl.skey, pid: pl.pid, nd, line_id, unit }));
  return { pairs, dropped, fresh };
}

/** Edits of what is no part stay under their keys, unless a part's edit is carried to the same key. */
function carryEdits<Edit>(items: Record<string, Edit>, map: Map<string, string>, dropped: Set<string>) {
  const carried = new Map<string, Edit>();
  for (const [skey, edit] of Object.entries(items)) {
    const newKey = map.get(skey);
    if (newKey !== undefined) carried.set(newKey, edit);
    else if (!dropped.has(skey) && !carried.has(skey)) carried.set(skey, edit);
  }
  return carried;
}

const carryKeys = (keys: readonly string[], map: Map<string, string>, dropped: Set<string>) =>
  keys.flatMap((skey) => map.get(skey) ?? (dropped.has(skey) ? [] : [skey]));

/** The edits kept for the other engine. */
const stashIn = ({ alt }: MovesDocument) =>
  Object.values(recordOf(alt)).filter(isObj) as Partial<EngineEdits>[];

/** They follow the same parts. Their layout is not at hand, so none is pinned. */
function carryStash(stash: Partial<EngineEdits>[], map: Map<string, string>, dropped: Set<string>): void {
  for (const kept of stash) {
    if (isObj(kept.items)) kept.items = Object.fromEntries(carryEdits(kept.items, map, dropped));
    if (isObj(kept.placed)) kept.placed = Object.fromEntries(carryEdits(kept.placed, map, dropped));
    if (Array.isArray(kept.removed)) kept.removed = carryKeys(kept.removed, map, dropped);
  }
}

/** Writes the pinning edits into `edits`, and answers the entries of the parts that need placing. */
function placeAndPin(
  pairs: Pair[],
  before: MovesDocument,
  edits: Map<string, ItemEdit>,
  options: RekeyOptions,
) {
  const placed = new Map<string, PlacedPart>();
  for (const { old, now } of pairs) {
    const oldEdit = entryOf(before.items, old.skey);
    const geometry = finalGeom(old, options.preFinal ? null : oldEdit);
    const spot = options.pinAll ? geometry : entryOf(before.placed, old.skey);
    let base: Placement = now.pl;
    if (now.nd && spot) {
      const place: PlacedPart = {
        view: 'inside',
        x: r2(mm(spot.x)),
        y: r2(mm(spot.y)),
        rot: normDeg(spot.rot),
      };
      placed.set(now.pl.skey, place);
      base = placedAt(now.pl, place);
    }
    if (!options.pinAll) continue;
    const edit = pinEdit(base, geometry, oldEdit);
    if (Object.keys(edit).length) edits.set(now.pl.skey, edit);
    else edits.delete(now.pl.skey);
  }
  return placed;
}

/**
 * Ties each dimension end to its part's new name. An end whose part is gone, or whose label went with its part,
 * becomes a free end where it was last drawn: the next part may inherit the key, and would be measured in its place.
 */
function carryDimensionEnds(
  documents: Partial<EngineEdits>[],
  before: HasViews,
  pairs: Pair[],
  dropped: Part[],
): void {
  const newNames = new Map<string, string>();
  for (const { old, now } of pairs) newNames.set(old.pid, now.pl.pid).set(old.skey, now.pl.skey);
  const droppedPids = new Set(dropped.map(({ pid }) => pid));
  const placements = viewsOf(before).flatMap(([, view]) => objectsIn(view.items));
  const followers = placements.filter(({ follow }) => follow && droppedPids.has(follow));
  const gone = new Set([...dropped, ...followers].flatMap(({ skey, pid }) => [skey, pid]));

  const carry = (end: DimensionEnd): DimensionEnd => {
    const newName = newNames.get(tieOf(end));
    if (newName !== undefined) return { ...end, [end.k ? 'k' : 'pid']: newName };
    const [x, y] = storedPoint(end);
    return gone.has(tieOf(end)) ? { x, y } : end;
  };
  for (const shape of documents.flatMap(({ shapes }) => (isObj(shapes) ? allEntries(shapes) : []))) {
    if (shape.t !== 'dim') continue;
    for (const side of ['a', 'b'] as const) if (tieOf(shape[side])) shape[side] = carry(shape[side]);
  }
}

/** `preAuto` is the layout that the moves were made on. No argument is changed. */
export function rekeyMoves(
  preAuto: HasViews,
  newAuto: LayoutResult,
  stored?: MovesDocument | null,
  opts?: RekeyOptions | null,
): RekeyResult {
  const options = opts ?? {};
  const moves = completeCopy(stored);
  const before = options.preFinal ? preAuto : applyPlaced(preAuto, moves);
  const views = (['inside', 'front'] as const)
    .filter((view) => isObj(before?.views?.[view]) && isObj(newAuto?.views?.[view]))
    .map((view) => matchView(before, newAuto, view, options.removed));
  const pairs = views.flatMap((view) => view.pairs);
  const droppedParts = views.flatMap((view) => view.dropped);
  const dropped = new Set(droppedParts.map(({ skey }) => skey));
  const map = new Map(pairs.map(({ old, now }) => [old.skey, now.pl.skey]));

  const edits = carryEdits(moves.items, map, dropped);
  moves.placed = Object.fromEntries(placeAndPin(pairs, moves, edits, options));
  moves.items = Object.fromEntries(edits);
  moves.removed = carryKeys(moves.removed, map, dropped);
  const stash = stashIn(moves);
  carryDimensionEnds([moves, ...stash], before, pairs, droppedParts);
  carryStash(stash, map, dropped);

  const fresh = views.flatMap((view) => view.fresh);
  return { moves, matched: pairs.length, dropped: [...dropped], fresh, map: Object.fromEntries(map) };
}
