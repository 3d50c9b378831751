// Placements by their stable keys: how a document finds them, and what the editor measures an edit against.
import type { LayoutResult, LayoutView, Placement } from '../base/layout.ts';
import { isObj, num, str } from '../base/values.ts';
import { nextKey } from '../layout/keys.ts';
import type { PerView } from './document.ts';
import { recordOf } from './stored-values.ts';

export type HasViews = Pick<LayoutResult, 'views'>;

/** By view name and stable key. */
export type PlacementIndex = PerView<Record<string, Placement>>;

export interface KeyIndex {
  /** The stable key of each pid, over all views. */
  byPid: Record<string, string>;
  byKey: PlacementIndex;
}

/** The views of a layout with their names; none for a missing layout. */
export function viewsOf(layout: HasViews | null | undefined): [name: string, view: LayoutView][] {
  return Object.entries(recordOf(layout?.views)).filter(([, view]) => isObj(view)) as [string, LayoutView][];
}

/** A copy of the layout whose views and placements may be changed. What lies inside a placement is shared. */
export function copyPlacements<L extends HasViews>(layout: L): L {
  const copy = (view: LayoutView) =>
    Array.isArray(view.items) ? { ...view, items: view.items.map((pl) => ({ ...pl })) } : { ...view };
  return { ...layout, views: Object.fromEntries(viewsOf(layout).map(([name, view]) => [name, copy(view)])) };
}

/** Keys those placements themselves that have no key: an automatic layout has none such, an old scene may. */
export function fillKeys(viewName: string, items: readonly Placement[]): void {
  const counts = new Map<string, number>();
  for (const pl of items) {
    if (pl.skey) continue;
    const isPart = !pl.added && !str(pl.pid).startsWith('add:') && (num(pl.line_id) || num(pl.def_id));
    const base = [viewName, str(pl.role), num(pl.def_id), str(pl.designation || pl.attrs?.TAG)].join(':');
    pl.skey = isPart ? nextKey(counts, base) : pl.pid;
  }
}

/** Indexes a layout, and keys what has no key yet: pass a copy. */
export function indexKeys(layout: HasViews | null | undefined): KeyIndex {
  const views = viewsOf(layout).map(([name, view]) => ({ name, items: view.items ?? [] }));
  for (const { name, items } of views) fillKeys(name, items);
  const byKey = (items: Placement[]) => Object.fromEntries(items.map((pl) => [pl.skey!, pl]));
  return {
    byPid: Object.fromEntries(views.flatMap(({ items }) => items.map((pl) => [pl.pid, pl.skey!]))),
    byKey: Object.fromEntries(views.map(({ name, items }) => [name, byKey(items)])),
  };
}
