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
  /** In place of `removed`: which unit of its line an old part is of now; null when it is gone. */
  unitNow?: (part: Placement) => number | null;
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

const VIEWS = ['inside', 'front'] as const;

type ViewName = (typeof VIEWS)[number];
type Part = Placement & { skey: string };

interface Candidate extends PartRef {
  pl: Part;
  nd: boolean;
}

interface Pair {
  old: Part;
  /** The old layout left it out: only its edits are carried. */
  wasLeftOut: boolean;
  now: Candidate;
}

type LaidOut = HasViews & Partial<Pick<LayoutResult, 'notDrawn'>>;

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
export function unitAfter({ line_id, unit }: PartRef, removed: RekeyOptions['removed']): number | null {
  const ofLine = objectsIn(removed).filter((entry) => line_id && int(entry.line_id) === line_id);
  const units = [...new Set(ofLine.map((entry) => int(entry.unit)))];
  if (units.some((gone) => gone <= 0 || gone === unit)) return null;
  return unit - units.filter((gone) => gone < unit).length;
}

const kindOf = ({ pl }: Candidate) => JSON.stringify([str(pl.role), int(pl.def_id)]);

/** What the pid adds to the part key where one unit is drawn as several devices: ":contactor", ":relay". */
const deviceOf = ({ pl }: Candidate) => str(pl.pid).split(str(pl.pk))[1] ?? '';

const unitOf = ({ line_id, unit }: PartRef) => (line_id ? `${line_id}:${unit}` : null);

type Likeness = (part: Candidate) => string | null;

/** What two parts of one unit must share to be matched, surest first. A part without an answer sits that pass out. */
const IN_UNIT: Likeness[] = [
  // A new layout may list a starter's devices in another order; by line and unit alone they would swap their boxes.
  (part) => (part.line_id ? `${part.line_id}:${part.unit}${deviceOf(part)}` : null),
  unitOf,
];

/** The same where the panel has no such unit any more. */
const IN_PANEL: Likeness[] = [
  (part) => (part.pl.attrs?.LOAD ? JSON.stringify([part.pl.attrs.LOAD, kindOf(part)]) : null),
  (part) => JSON.stringify([part.pl.skey, kindOf(part), str(part.pl.designation)]),
  kindOf,
];

/**
 * In each pass, every old part that is still alone takes the first free new part that is like it. `units` are those of the
 * whole new layout: a part whose unit it draws in the other view only must not take another's place here.
 */
function matchParts(olds: Candidate[], news: Candidate[], units: ReadonlySet<string | null>) {
  const matches = new Map<Candidate, Candidate>();
  for (const likenessOf of [...IN_UNIT, ...IN_PANEL]) {
    const taken = new Set(matches.values());
    const free = new Map<string | null, Candidate[]>();
    for (const part of news) {
      const likeness = taken.has(part) ? null : likenessOf(part);
      if (likeness === null) continue;
      if (!free.get(likeness)?.push(part)) free.set(likeness, [part]);
    }
    for (const old of olds) {
      const sitsOut = matches.has(old) || (IN_PANEL.includes(likenessOf) && units.has(unitOf(old)));
      const match = sitsOut ? undefined : free.get(likenessOf(old))?.shift();
      if (match) matches.set(old, match);
    }
  }
  return matches;
}

function matchView(
  before: LaidOut,
  view: ViewName,
  news: Candidate[],
  units: ReadonlySet<string | null>,
  { removed, unitNow = (pl) => unitAfter(partRef(pl), removed) }: RekeyOptions,
) {
  const olds: Candidate[] = [];
  const dropped: Part[] = [];
  const leftOut = view === 'inside' ? partsAmong(before.notDrawn?.map((entry) => entry.pl)) : [];
  for (const pl of [...partsAmong(before.views[view].items), ...leftOut]) {
    const unit = unitNow(pl);
    if (unit === null) dropped.push(pl);
    else olds.push({ pl, nd: leftOut.includes(pl), line_id: partRef(pl).line_id, unit });
  }
  const matches = matchParts(olds, news, units);
  const pairs: Pair[] = [];
  for (const old of olds) {
    const now = matches.get(old);
    if (now) pairs.push({ old: old.pl, wasLeftOut: old.nd, now });
    else dropped.push(old.pl);
  }
  const taken = new Set(pairs.flatMap(({ wasLeftOut, now }) => (wasLeftOut ? [] : now)));
  const fresh = news
    .filter((part) => !taken.has(part))
    .map(({ pl, nd, line_id, unit }): FreshPart => ({ view, skey: pl.skey, pid: pl.pid, nd, line_id, unit }));
  return { pairs, dropped, fresh };
}

/**
 * The new name of what a stable key or a pid named; null when that is gone, undefined for what is no part, and keeps its
 * name.
 */
type NewName = (name: string) => string | null | undefined;

/** Labels and handles: each goes with its leader, to the one that has its role there. */
function matchFollowers(before: HasViews, after: HasViews, leaders: ReadonlyMap<string, string | null>) {
  const followersIn = (layout: HasViews) =>
    viewsOf(layout).flatMap(([, view]) => objectsIn(view.items).filter(({ follow, pk }) => follow && !pk));
  const nameOf = (leader: unknown, { role }: Placement) => `${str(leader)} ${str(role)}`;
  const news = new Map(followersIn(after).map((pl) => [nameOf(pl.follow, pl), pl]));
  return followersIn(before).flatMap((old) => {
    const leader = leaders.get(str(old.follow));
    return leader === undefined ? [] : [{ old, now: news.get(nameOf(leader, old)) }];
  });
}

type Followers = ReturnType<typeof matchFollowers>;

/** The part's own key in that of a device on its door, such as "fr:st:starter:2:1:sel". */
const PART_KEY = /[a-z]+:\d+:\d+/;

function newNames(pairs: Pair[], dropped: Part[], followers: Followers): NewName {
  const names = new Map<string, string | null>();
  const parts = new Map<string, string | null>();
  const note = (old: Placement, now?: Placement) => {
    names.set(old.pid, now?.pid ?? null).set(str(old.skey), now?.skey ?? null);
    if (old.pk) parts.set(old.pk, now?.pk ?? null);
  };
  for (const old of dropped) note(old);
  for (const { old, now } of followers) note(old, now);
  for (const { old, now } of pairs) note(old, now.pl);
  return (name) => {
    if (names.has(name)) return names.get(name);
    const [part = ''] = PART_KEY.exec(name) ?? [];
    const now = parts.get(part);
    return now && name.replace(part, now);
  };
}

/** Edits of what is no part stay under their keys, unless a part's edit is carried to the same key. */
function carryEdits<Edit>(items: Record<string, Edit>, newName: NewName) {
  const carried = new Map<string, Edit>();
  for (const [skey, edit] of Object.entries(items)) {
    const now = newName(skey);
    if (typeof now === 'string') carried.set(now, edit);
    else if (now === undefined && !carried.has(skey)) carried.set(skey, edit);
  }
  return carried;
}

const carryKeys = (keys: readonly string[], newName: NewName) =>
  keys.flatMap((skey) => {
    const now = newName(skey);
    return now === null ? [] : (now ?? skey);
  });

/** The edits kept for the other engine. */
const stashIn = ({ alt }: MovesDocument) =>
  Object.values(recordOf(alt)).filter(isObj) as Partial<EngineEdits>[];

/** They follow the same parts. Their layout is not at hand, so none is pinned. */
function carryStash(stash: Partial<EngineEdits>[], newName: NewName): void {
  for (const kept of stash) {
    if (isObj(kept.items)) kept.items = Object.fromEntries(carryEdits(kept.items, newName));
    if (isObj(kept.placed)) kept.placed = Object.fromEntries(carryEdits(kept.placed, newName));
    if (Array.isArray(kept.removed)) kept.removed = carryKeys(kept.removed, newName);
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
    if (!options.pinAll && !now.nd) continue;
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
function carryDimensionEnds(documents: Partial<EngineEdits>[], newName: NewName): void {
  const carry = (end: DimensionEnd): DimensionEnd => {
    const now = newName(tieOf(end));
    if (typeof now === 'string') return { ...end, [end.k ? 'k' : 'pid']: now };
    const [x, y] = storedPoint(end);
    return now === null ? { x, y } : end;
  };
  for (const shape of documents.flatMap(({ shapes }) => (isObj(shapes) ? allEntries(shapes) : []))) {
    if (shape.t !== 'dim') continue;
    for (const side of ['a', 'b'] as const) if (tieOf(shape[side])) shape[side] = carry(shape[side]);
  }
}

function matchLayouts(before: LaidOut, newAuto: LayoutResult, options: RekeyOptions) {
  const shared = VIEWS.filter((view) => isObj(before?.views?.[view]) && isObj(newAuto?.views?.[view]));
  const news = shared.map((view) => newCandidates(newAuto, view));
  const units = new Set(news.flat().map(unitOf));
  const views = shared.map((view, i) => matchView(before, view, news[i], units, options));
  const pairs = views.flatMap((view) => view.pairs);
  const droppedParts = views.flatMap((view) => view.dropped);
  const leaders = new Map<string, string | null>(droppedParts.map(({ pid }) => [pid, null]));
  for (const { old, now } of pairs) leaders.set(old.pid, now.pl.pid);
  const newName = newNames(pairs, droppedParts, matchFollowers(before, newAuto, leaders));
  const drawn = pairs.filter(({ wasLeftOut }) => !wasLeftOut);
  return { drawn, droppedParts, newName, fresh: views.flatMap((view) => view.fresh) };
}

/** Carries any number of documents from one layout to another. `preAuto` is the one that they were made on. */
export function rekeyer(preAuto: LaidOut, newAuto: LayoutResult, options: RekeyOptions = {}) {
  let withoutPlaced: ReturnType<typeof matchLayouts> | undefined;
  return (stored?: MovesDocument | null): RekeyResult => {
    const moves = completeCopy(stored);
    const before = options.preFinal ? preAuto : applyPlaced(preAuto, moves);
    const match =
      before === preAuto
        ? (withoutPlaced ??= matchLayouts(before, newAuto, options))
        : matchLayouts(before, newAuto, options);
    const { drawn, droppedParts, newName, fresh } = match;

    const edits = carryEdits(moves.items, newName);
    moves.placed = Object.fromEntries(placeAndPin(drawn, moves, edits, options));
    moves.items = Object.fromEntries(edits);
    moves.removed = carryKeys(moves.removed, newName);
    const stash = stashIn(moves);
    carryDimensionEnds([moves, ...stash], newName);
    carryStash(stash, newName);

    const dropped = [...new Set(droppedParts.map(({ skey }) => skey))];
    const map = Object.fromEntries(drawn.map(({ old, now }) => [old.skey, now.pl.skey]));
    return { moves, matched: drawn.length, dropped, fresh, map };
  };
}

/** No argument is changed. */
export const rekeyMoves = (
  preAuto: LaidOut,
  newAuto: LayoutResult,
  stored?: MovesDocument | null,
  options?: RekeyOptions | null,
): RekeyResult => rekeyer(preAuto, newAuto, options ?? {})(stored);
