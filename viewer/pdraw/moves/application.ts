// Lays a moves document over an automatic layout. It runs after every edit, so it copies each placement shallowly
// and finds edits, leaders and dimension ends through maps.
import type { LayoutView, Placement } from '../base/layout.ts';
import { own, r2, str } from '../base/values.ts';
import { AUTO_DIMS } from '../layout/dimensions.ts';
import { addedPlacement } from './added-symbols.ts';
import type {
  DimensionSwitches,
  DrawnLayout,
  DrawnView,
  HiddenItem,
  MovesDocument,
  Orphan,
  ResolvedShape,
} from './document.ts';
import { editedPlacement, geomOfPl } from './item-edits.ts';
import { copyPlacements, fillKeys, type HasViews, viewsOf } from './key-index.ts';
import { isVersion2, knownFields, migrateDocument } from './migration.ts';
import { paperK } from './shape-style.ts';
import { resolveShapes, shapePrims } from './shapes.ts';
import { entriesOf, entryOf, storedCopy } from './stored-values.ts';

/** What the edits did, over all views: a follower's leader may stand in another view. */
interface Edits {
  /** By pid: the automatic placement of each one that is drawn, and the drawn one. */
  byPid: Map<string, { auto: Placement; drawn: Placement }>;
  hiddenPids: Set<string>;
  /** The keys that found their placement, drawn or hidden. */
  usedKeys: Set<string>;
}

/** The document's switches over the defaults; under `none` all are off. */
function effectiveDimSets(switches: DimensionSwitches): DimensionSwitches {
  const sets: DimensionSwitches = { ...AUTO_DIMS, ...switches };
  return sets.none ? Object.fromEntries(Object.keys(sets).map((set) => [set, set === 'none'])) : sets;
}

/** Whether a primitive of this group is drawn: "dim" is the overall set, and "dim:" begins the name of another. */
export function dimSetOn(group: string | undefined, sets: DimensionSwitches): boolean {
  if (group === 'dim') return sets.overall !== false;
  if (!group?.startsWith('dim:')) return true;
  return !sets.none && own(sets, group.split(':')[1]) !== false;
}

/** What lists, menus and titles call a placement. */
export const labelOf = ({ attrs, sym, pid }: Placement): string => attrs?.TAG || attrs?.NAME || sym || pid;

function hiddenItem(pl: Placement): HiddenItem {
  const { skey, pid, sym, role } = pl;
  return { skey: skey!, pid, sym, role, label: labelOf(pl) };
}

/** Hides, adds and edits the placements of a copied view. Answers those that it hid. */
function editView(name: string, view: LayoutView, moves: MovesDocument, edits: Edits): HiddenItem[] {
  fillKeys(name, view.items);
  const removed = new Set(moves.removed);
  const hidden = view.items.filter(({ skey }) => removed.has(skey!));
  for (const { skey } of view.items) edits.usedKeys.add(skey!);
  for (const { pid } of hidden) edits.hiddenPids.add(pid);

  const shown = view.items.filter(({ skey }) => !removed.has(skey!));
  view.items = shown.concat(entriesOf(moves.added, name).map(addedPlacement)).map((auto) => {
    const edit = auto.added ? undefined : entryOf(moves.items, auto.skey!);
    // A follower is changed once more, and its own followers need its automatic place.
    const drawn = edit ? editedPlacement(auto, edit) : auto.follow ? { ...auto } : auto;
    edits.byPid.set(auto.pid, { auto, drawn });
    return drawn;
  });
  return hidden.map(hiddenItem);
}

function sameBox(one: Placement, other: Placement): boolean {
  const near = (field: 'x' | 'y' | 'w' | 'h') => Math.abs(one[field] - other[field]) <= 0.01;
  return near('x') && near('y') && near('w') && near('h') && geomOfPl(one).rot === geomOfPl(other).rot;
}

/** A follower that covered its leader exactly covers it again; any other keeps its distance. */
function followLeader(follower: Placement, { byPid }: Edits): void {
  const self = byPid.get(follower.pid);
  const leader = byPid.get(follower.follow!);
  if (!self || !leader || leader === self) return;
  if (sameBox(self.auto, leader.auto)) Object.assign(follower, geomOfPl(leader.drawn));
  else {
    follower.x = r2(follower.x + (leader.drawn.x - leader.auto.x));
    follower.y = r2(follower.y + (leader.drawn.y - leader.auto.y));
  }
  if (leader.drawn.moved) follower.moved = true;
}

function settleFollowers(view: LayoutView, edits: Edits): void {
  view.items = view.items.filter(({ follow }) => !follow || !edits.hiddenPids.has(follow));
  for (const pl of view.items) if (pl.follow) followLeader(pl, edits);
}

function orphansOf(moves: MovesDocument, { usedKeys }: Edits, hiddenKeys: Set<string>): Orphan[] {
  const found = (skey: string) => hiddenKeys.has(skey) || (usedKeys.has(skey) && entryOf(moves.items, skey));
  return Object.entries(moves.items)
    .filter(([skey]) => !found(skey))
    .map(([skey, edit]) => ({ skey, edit: storedCopy(edit) }));
}

function userLayer(
  name: string,
  view: LayoutView,
  moves: MovesDocument,
): Pick<DrawnView, 'shapes' | 'userPrims'> {
  const { dim_style, dim_units } = entryOf(moves.view_opts, name) ?? {};
  const shapes: ResolvedShape[] = resolveShapes(view, own(moves.shapes, name));
  for (const shape of shapes) {
    if (shape.t !== 'dim') continue;
    if (!shape.style && dim_style) shape.style = str(dim_style);
    if (shape.units == null && dim_units) shape.units = str(dim_units);
  }
  const K = paperK(view);
  return { shapes, userPrims: shapes.flatMap((shape) => shapePrims(shape, K)) };
}

/**
 * The drawn layout; neither argument is changed. This is the bare step, which knows nothing of placed parts: our code
 * calls `applyMovesV2`.
 */
export function applyDocument<L extends HasViews>(auto: L, stored?: unknown): DrawnLayout<L> {
  const moves = isVersion2(stored) ? knownFields(stored) : migrateDocument(stored, auto);
  const layout = copyPlacements(auto);
  const views = viewsOf(layout).filter(([, view]) => Array.isArray(view.items));
  const edits: Edits = { byPid: new Map(), hiddenPids: new Set(), usedKeys: new Set() };

  const hidden = views.map(([name, view]) => [name, editView(name, view, moves, edits)] as const);
  for (const [, view] of views) settleFollowers(view, edits);
  for (const [name, view] of views) Object.assign(view, userLayer(name, view, moves));

  const auto_dims = effectiveDimSets(moves.auto_dims);
  for (const [, view] of viewsOf(layout)) view.extra &&= view.extra.filter(({ g }) => dimSetOn(g, auto_dims));

  const hiddenKeys = new Set(hidden.flatMap(([, items]) => items.map(({ skey }) => skey)));
  const orphans = orphansOf(moves, edits, hiddenKeys);
  return { ...layout, hidden: Object.fromEntries(hidden), orphans, auto_dims } as unknown as DrawnLayout<L>;
}
