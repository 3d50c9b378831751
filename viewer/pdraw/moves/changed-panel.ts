// What a change of the panel does to a drawing's edits: they follow their parts to the new layout, and those whose part
// is gone are named. An edit finds its part by a key, and a changed panel may give that key to another part: so a save
// and a draft also keep what the keys named.
import type { LayoutResult, Placement } from '../base/layout.ts';
import type { PanelModel } from '../base/model.ts';
import { int, isObj, sameJson, str } from '../base/values.ts';
import type { MovesDocument } from './document.ts';
import { changesPart } from './item-edits.ts';
import type { HasViews } from './key-index.ts';
import { type PartRef, partRef, rekeyer, unitAfter } from './rekey.ts';
import { objectsIn, recordOf } from './stored-values.ts';

/** What the key of a placement names. */
export interface KeyedPart
  extends Pick<Placement, 'pid' | 'skey' | 'pk' | 'role' | 'def_id' | 'designation' | 'follow'> {
  attrs: { TAG?: string; LOAD?: string };
}

/** What the keys of an automatic layout name: its parts, hidden and undrawn ones too, with their labels and handles. */
export type PartKeys = Record<'inside' | 'front', KeyedPart[]>;

/** A panel with its automatic layout. */
interface LaidOut {
  auto: LayoutResult;
  model: PanelModel;
}

export interface FollowedMoves {
  moves: MovesDocument;
  /** Tags of the edited parts that the panel no longer has. */
  lost: string[];
}

export function partKeys({ auto, model }: LaidOut): PartKeys {
  const loads = new Map(model.parts.map(({ key, load }) => [key, load]));
  const keyed = (placements: readonly Placement[]) =>
    placements
      .filter(({ pk, follow }) => pk || follow)
      .map(({ pid, skey, pk, role, def_id, designation, follow, attrs }): KeyedPart => {
        const LOAD = loads.get(str(pk)) || undefined;
        return { pid, skey, pk, role, def_id, designation, follow, attrs: { TAG: attrs.TAG, LOAD } };
      });
  const { inside, front } = auto.views;
  const undrawn = auto.notDrawn.flatMap(({ pl }) => pl ?? []);
  return { inside: keyed([...inside.items, ...undrawn]), front: keyed(front.items) };
}

/** A part's key: the view, its role, its definition, its name and a number. */
const PART_KEY = /^(?:in|fr):[^:]+:\d+:([^:]*):\d+$/;

const keysIn = (table: unknown) => Object.keys(recordOf(table));

/** The keys of all that a document edits, for either engine. */
function editedKeys(moves: MovesDocument): Set<string> {
  const documents = [moves, ...Object.values(recordOf(moves.alt)).map(recordOf)];
  return new Set(
    documents.flatMap(({ items, placed, removed }) => [
      ...keysIn(items),
      ...keysIn(placed),
      ...(Array.isArray(removed) ? removed.map(str) : []),
    ]),
  );
}

/** What a stored scene lists for each view. */
export function storedViews<Part = Placement>(views: unknown): Record<'inside' | 'front', Part[]> {
  const { inside, front } = recordOf(views);
  const listed = (list: unknown) => (Array.isArray(list) ? objectsIn(list as Part[]) : []);
  return { inside: listed(inside), front: listed(front) };
}

/**
 * What the keys of a saved drawing named; null when it was saved without its scene. An older save only tells what was
 * drawn: the parts that its moves hide cannot be found again, and stand there as parts of no line.
 */
export function savedKeys(scene: unknown, moves: MovesDocument): PartKeys | null {
  const { keys, views } = recordOf(scene);
  const stored = keys ?? views;
  if (!isObj(stored)) return null;
  const { inside, front } = storedViews<KeyedPart>(stored);
  if (keys) return { inside, front };
  const drawn = new Set([...inside, ...front].map(({ skey }) => skey));
  const hidden = [...editedKeys(moves)].flatMap((skey): KeyedPart[] => {
    const TAG = PART_KEY.exec(skey)?.[1];
    return TAG === undefined || drawn.has(skey)
      ? []
      : [{ pid: skey, skey, pk: 'hidden', role: 'hidden', attrs: { TAG } }];
  });
  return { inside: [...inside, ...hidden], front };
}

const partsIn = ({ inside, front }: PartKeys): KeyedPart[] => [...inside, ...front].filter(({ pk }) => pk);

/**
 * Whether each key names the part that it named. The load tells two equal breakers that have changed places. Line numbers
 * do so only where all are still there: the pricing system may number the lines of an unchanged panel anew.
 */
function nameSameParts(before: PartKeys, after: PartKeys): boolean {
  const areSame = (textOf: (pl: KeyedPart) => string) => {
    const [was, is] = [before, after].map((keys) => partsIn(keys).map(textOf).sort());
    return sameJson(was, is);
  };
  const named = ({ skey, attrs }: KeyedPart) => `${skey}\n${str(attrs?.LOAD)}`;
  return areSame(named) && (areSame((pl) => `${named(pl)}\n${pl.pk}`) || !areSame(({ pk }) => str(pk)));
}

/** What each unit of each line feeds. */
function unitsByLine(keys: PartKeys): Map<number, Map<number, string>> {
  const lines = new Map<number, Map<number, string>>();
  for (const pl of partsIn(keys)) {
    const { line_id, unit } = partRef(pl);
    const units = lines.get(line_id) ?? new Map<number, string>();
    lines.set(line_id, units.set(unit, units.get(unit) || str(pl.attrs?.LOAD)));
  }
  return lines;
}

/** What is drawn stands in the layout's order. */
const inOrder = (units: ReadonlyMap<number, string>) => [...units].sort(([a], [b]) => a - b);

/**
 * From each unit of a line to the one that it is now: that with its load, else with its number. The others are gone. Those
 * of one load, such as spares, keep their order.
 */
function followUnits(was: ReadonlyMap<number, string>, is: ReadonlyMap<number, string>): Map<number, number> {
  const free = new Map(inOrder(is));
  const found = new Map<number, number>();
  const take = (unit: number, now?: number) => {
    if (now !== undefined && free.delete(now)) found.set(unit, now);
  };
  for (const [unit, load] of inOrder(was))
    if (load) take(unit, [...free].find(([, other]) => other === load)?.[0]);
  for (const [unit] of was) if (!found.has(unit)) take(unit, unit);
  return found;
}

/** By line: from each of its units to the one that it is now. */
function findUnits(before: PartKeys, after: PartKeys): Map<number, Map<number, number>> {
  const [was, is] = [before, after].map(unitsByLine);
  return new Map([...was].map(([line, units]) => [line, followUnits(units, is.get(line) ?? new Map())]));
}

/**
 * Tells which unit of its line a part is of now. The edit of one that is gone must not pass to a like part that another
 * line has gained. Where no line has kept its number all are numbered anew, and only the loads tell what is gone.
 */
function unitFinder(before: PartKeys, after: PartKeys): (part: KeyedPart) => number | null {
  const [old, now] = [before, after].map(partsIn);
  const lineOf = (pl: KeyedPart) => `${partRef(pl).line_id}:${int(pl.def_id)}`;
  const lines = new Set(now.map(lineOf));
  if (!old.some((pl) => lines.has(lineOf(pl)))) {
    const fed = new Set(now.map(({ attrs }) => str(attrs?.LOAD)));
    return (pl) => (!pl.attrs?.LOAD || fed.has(pl.attrs.LOAD) ? partRef(pl).unit : null);
  }
  const found = findUnits(before, after);
  return (pl) => found.get(partRef(pl).line_id)?.get(partRef(pl).unit) ?? null;
}

/** The tags of the dropped parts that were edited, by an edit of their own or of a label or a device on their door. */
function lostParts(before: PartKeys, moves: MovesDocument, dropped: readonly string[]): string[] {
  const locked = keysIn(moves.items).filter((skey) => !changesPart(recordOf(moves.items[skey])));
  const edited = [...editedKeys({ ...moves, alt: {} })].filter((skey) => !locked.includes(skey));
  const gone = new Set(dropped);
  const parts = partsIn(before).filter(
    ({ skey = '', pk }) =>
      gone.has(skey) &&
      edited.some((key) => key === skey || key.startsWith(`${skey}:`) || key.includes(`:${pk}:`)),
  );
  return [...new Set(parts.map(({ attrs, designation, skey }) => str(attrs?.TAG || designation || skey)))];
}

/**
 * For the step after the user's own change in Orvel: that took out what he chose, whatever the loads say. Somebody else may
 * have changed other lines meanwhile, and `lostIn` names the edits that this has cost.
 */
export function overOwnChange(before: PartKeys, now: LaidOut, removed: readonly PartRef[]) {
  const after = partKeys(now);
  const found = findUnits(before, after);
  const linesOf = (refs: readonly PartRef[]) => new Set(refs.map(({ line_id }) => line_id));
  const [own, left] = [linesOf(removed), linesOf(partsIn(after).map(partRef))];
  const unitNow = (pl: KeyedPart) => {
    const { line_id, unit } = partRef(pl);
    if (own.has(line_id) || !left.has(line_id)) return unitAfter({ line_id, unit }, removed);
    return found.get(line_id)?.get(unit) ?? null;
  };
  // Spaces are of no line: the layout makes them.
  const isTaken = (pl: KeyedPart) => {
    const { line_id } = partRef(pl);
    return line_id > 0 && !own.has(line_id) && (!left.has(line_id) || unitNow(pl) === null);
  };
  const lostIn = (moves: MovesDocument, dropped: readonly string[]) => {
    const taken = partsIn(before).flatMap((pl) => (isTaken(pl) ? str(pl.skey) : []));
    return lostParts(
      before,
      moves,
      taken.filter((skey) => dropped.includes(skey)),
    );
  };
  return { unitNow, lostIn };
}

/** Carries documents from the layout that they were made on to that of the panel as it is now. */
export function partFollower(before: PartKeys, now: LaidOut): (moves: MovesDocument) => FollowedMoves {
  const after = partKeys(now);
  if (nameSameParts(before, after)) return (moves) => ({ moves, lost: [] });
  const { inside, front } = before;
  const keyed = { views: { inside: { items: inside }, front: { items: front } } } as unknown as HasViews;
  const rekey = rekeyer(keyed, now.auto, { unitNow: unitFinder(before, after) });
  return (moves) => {
    const result = rekey(moves);
    if (!keysIn(result.moves.placed).length) delete result.moves.placed;
    return { moves: result.moves, lost: lostParts(before, moves, result.dropped) };
  };
}

export const followParts = (before: PartKeys, now: LaidOut, moves: MovesDocument) =>
  partFollower(before, now)(moves);
