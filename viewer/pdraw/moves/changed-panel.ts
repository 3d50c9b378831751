// What a change of the panel does to a drawing's edits: they follow their parts to the new layout, and those whose part
// is gone are named.
import type { LayoutResult, Placement } from '../base/layout.ts';
import { int, own, sameJson, str } from '../base/values.ts';
import { tieOf } from './dimensions.ts';
import type { DimensionShape, Engine, EngineEdits, MovesDocument } from './document.ts';
import { changesPart } from './item-edits.ts';
import type { HasViews } from './key-index.ts';
import { completeCopy } from './loading.ts';
import { type PartRef, partRef, rekeyMoves } from './rekey.ts';
import { allEntries, entryOf, objectsIn, recordOf, setEntry } from './stored-values.ts';

export interface FollowedMoves {
  moves: MovesDocument;
  /** Tags of the edited parts that the panel no longer has. */
  lost: string[];
}

type LaidOut = HasViews & Partial<Pick<LayoutResult, 'notDrawn'>>;

const VIEWS = ['inside', 'front'] as const;

/** With the parts that had no room: the edit of one must not pass to the part that takes over its key. */
function withUndrawn(layout: LaidOut): HasViews {
  const { inside, front } = layout.views;
  const undrawn = objectsIn(layout.notDrawn).flatMap(({ pl }) => pl ?? []);
  return { views: { inside: { ...inside, items: [...objectsIn(inside.items), ...undrawn] }, front } };
}

const partsIn = ({ views }: HasViews, view: (typeof VIEWS)[number]): Placement[] =>
  objectsIn(views[view].items).filter(({ pk, skey }) => pk && skey);

/** The parts' stable keys, each with the load, which tells two equal breakers that have changed places. */
const partKeys = (layout: HasViews) =>
  VIEWS.flatMap((view) => partsIn(layout, view).map((pl) => [view, pl.skey, str(pl.attrs?.LOAD)].join('\n')));

/** Line numbers do not count: the pricing system may number the lines of an unchanged panel anew. */
function haveSameParts(before: HasViews, after: HasViews): boolean {
  const [was, is] = [before, after].map((layout) => partKeys(layout).sort());
  return sameJson(was, is);
}

function lostParts(before: HasViews, moves: MovesDocument, dropped: readonly string[]): string[] {
  const isEdited = (skey: string) =>
    changesPart(entryOf(moves.items, skey) ?? {}) ||
    entryOf(moves.placed, skey) !== undefined ||
    moves.removed.includes(skey);
  const gone = new Set(dropped.filter(isEdited));
  const parts = VIEWS.flatMap((view) => partsIn(before, view)).filter(({ skey }) => gone.has(str(skey)));
  return [...new Set(parts.map(({ attrs, designation, skey }) => str(attrs?.TAG || designation || skey)))];
}

/** What a line's units feed, in their order. */
function loadsOf(layout: HasViews, line: number): [unit: number, load: string][] {
  const loads = new Map<number, string>();
  for (const pl of partsIn(layout, 'inside')) {
    const { line_id, unit } = partRef(pl);
    if (line_id === line) loads.set(unit, loads.get(unit) || str(pl.attrs?.LOAD));
  }
  return [...loads].sort(([a], [b]) => a - b);
}

/** A line's units whose loads are gone. None when its other loads are not left in their order. */
function unitsWithoutLoad(before: HasViews, after: HasViews, line_id: number): PartRef[] {
  const left = loadsOf(after, line_id);
  const gone: PartRef[] = [];
  let found = 0;
  for (const [unit, load] of loadsOf(before, line_id)) {
    if (load === left[found]?.[1]) found++;
    else gone.push({ line_id, unit });
  }
  return found === left.length ? gone : [];
}

/**
 * The units that lines have lost: those whose loads are gone, as the others move up, else the last ones. The edit of one
 * must not pass to a like part that another line has gained.
 */
function missingUnits(before: HasViews, after: HasViews): PartRef[] {
  const [old, now] = [before, after].map((layout) => VIEWS.flatMap((view) => partsIn(layout, view)));
  const lineOf = (pl: Placement) => `${partRef(pl).line_id}:${int(pl.def_id)}`;
  const unitOf = (pl: Placement) => `${lineOf(pl)}:${partRef(pl).unit}`;
  const [lines, units] = [new Set(now.map(lineOf)), new Set(now.map(unitOf))];
  const last = old.filter((pl) => lines.has(lineOf(pl)) && !units.has(unitOf(pl))).map(partRef);
  return [...new Set(last.map(({ line_id }) => line_id))].flatMap((line) => {
    const gone = unitsWithoutLoad(before, after, line);
    return gone.length ? gone : last.filter(({ line_id }) => line_id === line);
  });
}

function follow(before: HasViews, after: LayoutResult, moves: MovesDocument, isSaved: boolean) {
  const removed = missingUnits(before, withUndrawn(after));
  const result = rekeyMoves(before, after, moves, { preFinal: isSaved, removed });
  return { moves: result.moves, lost: lostParts(before, moves, result.dropped) };
}

/** From the automatic layout that the moves were made on to that of the panel as it is now. */
export function followParts(before: LaidOut, after: LayoutResult, moves: MovesDocument): FollowedMoves {
  const all = withUndrawn(before);
  return haveSameParts(all, withUndrawn(after)) ? { moves, lost: [] } : follow(all, after, moves, false);
}

/** The edits that a document has for an engine: in use or kept aside. */
function editsFor(moves: MovesDocument, engine?: Engine): EngineEdits {
  return !engine || moves.engine === engine ? moves : completeCopy(recordOf(moves.alt)[engine]);
}

const inBoth = <Entry>(now: Record<string, Entry> = {}, opened: Record<string, Entry> = {}) =>
  Object.fromEntries(Object.entries(opened).filter(([key]) => own(now, key) !== undefined));

/** With the edits that were there at the opening and still are, as they were then. */
function withOpenedEdits(now: MovesDocument, opened: EngineEdits): MovesDocument {
  return {
    ...now,
    items: inBoth(now.items, opened.items),
    placed: inBoth(now.placed, opened.placed),
    removed: now.removed.filter((skey) => opened.removed.includes(skey)),
  };
}

const dimensionsIn = ({ shapes }: EngineEdits) =>
  allEntries(shapes).filter((shape): shape is DimensionShape => shape.t === 'dim');

/** Adds what was edited since the opening, which has its right keys already. */
function addLaterEdits(moves: MovesDocument, now: MovesDocument, opened: EngineEdits): void {
  for (const table of ['items', 'placed'] as const)
    for (const [skey, edit] of Object.entries(now[table] ?? {}))
      if (!sameJson(edit, own<unknown>(opened[table], skey))) setEntry((moves[table] ??= {}), skey, edit);
  const hidden = now.removed.filter((skey) => !opened.removed.includes(skey));
  moves.removed = [...new Set([...moves.removed, ...hidden])];
  for (const shape of dimensionsIn(moves)) {
    const [is, was] = [now, opened].map((edits) => dimensionsIn(edits).find(({ id }) => id === shape.id));
    for (const end of ['a', 'b'] as const)
      if (is && tieOf(is[end]) !== tieOf(was?.[end])) shape[end] = is[end];
  }
}

/**
 * From a saved drawing's own placements, for one that was opened after its panel had changed. `opened` is the document
 * as it was then; without it every edit counts as saved.
 */
export function followFromSaved(
  saved: HasViews,
  auto: LayoutResult,
  now: MovesDocument,
  opened: MovesDocument | null,
): FollowedMoves {
  if (haveSameParts(saved, withUndrawn(auto))) return { moves: now, lost: [] };
  if (!opened) return follow(saved, auto, now, true);
  const before = editsFor(opened, now.engine);
  const result = follow(saved, auto, withOpenedEdits(now, before), true);
  addLaterEdits(result.moves, now, before);
  return result;
}
