// A few elements of a view with all that moves along with them, and the document applied to these alone: what a drag
// draws at each step, at a cost that does not grow with the board.
import type { Placement } from '../base/layout.ts';
import { str } from '../base/values.ts';
import { applyMovesV2 } from './apply-moves.ts';
import { placementsByTie, tiesOf } from './dimensions.ts';
import type { DrawnView, MovesDocument } from './document.ts';
import { type HasViews, viewsOf } from './key-index.ts';
import { applyPlaced } from './placed-parts.ts';
import { entriesOf, entryOf } from './stored-values.ts';

export interface Excerpt {
  /** The pids and shape ids of the elements, their followers, and the dimensions that hold to any of those. */
  ids: ReadonlySet<string>;
  /** The view with only these in it, drawn as a whole application of the document would draw them. */
  apply(moves: MovesDocument): DrawnView;
}

/** The ids with those of everything that moves when they do. */
export function withDependents(view: DrawnView, elements: Iterable<string>): Set<string> {
  const ids = new Set(elements);
  for (let known = -1; known !== ids.size; ) {
    known = ids.size;
    for (const { pid, follow } of view.items) if (follow && ids.has(follow)) ids.add(pid);
  }
  const byTie = placementsByTie(view.items.filter(({ pid }) => ids.has(pid)));
  for (const shape of view.shapes) if (tiesOf(shape).some((tie) => byTie.has(tie))) ids.add(shape.id);
  return ids;
}

/** The pids that decide where these elements are drawn: their own, their dimensions' other ends, and all leaders. */
function neededPids(view: DrawnView, ids: ReadonlySet<string>, placements: Placement[]): Set<string> {
  const byTie = placementsByTie(view.items);
  const ties = view.shapes.filter(({ id }) => ids.has(id)).flatMap(tiesOf);
  const needed = new Set([...ids, ...ties.flatMap((tie) => byTie.get(tie)?.pid ?? [])]);
  const leaders = new Map([...placements, ...view.items].map(({ pid, follow }) => [pid, follow]));
  // A set's loop also visits what is added to it on the way.
  for (const pid of needed) if (leaders.get(pid)) needed.add(leaders.get(pid)!);
  return needed;
}

/**
 * `drawn` is a view of `moves` applied to `auto`. The excerpt serves documents that differ from `moves` in where and
 * how these elements stand, not in what is hidden or placed.
 */
export function excerptOf(
  auto: HasViews,
  moves: MovesDocument,
  drawn: DrawnView,
  elements: Iterable<string>,
): Excerpt {
  const ids = withDependents(drawn, elements);
  const views = viewsOf(applyPlaced(auto, moves));
  const placements = views.flatMap(([, view]) => view.items);
  const needed = neededPids(drawn, ids, placements);
  const isNeeded = ({ pid }: { pid: string }) => needed.has(str(pid));
  const cutViews = views.map(([name, view]) => [
    name,
    { ...view, items: view.items.filter(isNeeded), extra: [] },
  ]);
  const cutLayout: HasViews = { views: Object.fromEntries(cutViews) };
  const keys = placements.filter(isNeeded).map(({ skey }) => str(skey));

  const apply = (changed: MovesDocument): DrawnView => {
    const cutMoves = {
      v: 2,
      items: Object.fromEntries(keys.map((skey) => [skey, entryOf(changed.items, skey) ?? {}])),
      added: { [drawn.name]: entriesOf(changed.added, drawn.name).filter(isNeeded) },
      shapes: { [drawn.name]: entriesOf(changed.shapes, drawn.name).filter(({ id }) => ids.has(id)) },
      removed: changed.removed,
      view_opts: changed.view_opts,
    };
    const view = applyMovesV2(cutLayout, cutMoves).views[drawn.name as keyof HasViews['views']];
    return { ...view, items: view.items.filter(({ pid }) => ids.has(pid)) };
  };
  return { ids, apply };
}
