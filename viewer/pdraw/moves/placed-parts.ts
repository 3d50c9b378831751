// Parts that the automatic layout left out and the user put on the drawing. They join the layout before the edits
// are applied, and are then moved, hidden and measured like any other.
import { isSideways, normDeg } from '../base/frames.ts';
import type { NotDrawnEntry, Placement } from '../base/layout.ts';
import { clone, r2 } from '../base/values.ts';
import type { MovesDocument, PlacedPart } from './document.ts';
import { copyPlacements, type HasViews, indexKeys, type PlacementIndex } from './key-index.ts';
import { entryOf, mm, recordOf } from './stored-values.ts';

/** A copy of a part's ready placement, turned and put where its entry says. */
export function placedAt(ready: Placement, { x, y, rot }: Omit<PlacedPart, 'view'>): Placement {
  const [w, h] = isSideways(rot) ? [ready.h, ready.w] : [ready.w, ready.h];
  return { ...clone(ready), w, h, rot: normDeg(rot), x: r2(mm(x)), y: r2(mm(y)), placed: true };
}

/** The layout with the placed parts drawn: the layout itself when the document places none, else a shallow copy. */
export function applyPlaced<L extends HasViews & { notDrawn?: NotDrawnEntry[] }>(
  layout: L,
  moves?: unknown,
): L {
  const placed = recordOf(recordOf(moves).placed) as Record<string, PlacedPart>;
  const inside = layout?.views?.inside;
  if (!Object.keys(placed).length || !inside?.items || !Array.isArray(layout.notDrawn)) return layout;

  const items = [...inside.items];
  const drawnKeys = new Set(items.map(({ skey }) => skey));
  const placedPids = new Set<string>();
  for (const { pid, pl } of layout.notDrawn) {
    const place = pl?.skey ? entryOf(placed, pl.skey) : undefined;
    if (!pl || !place || (place.view && place.view !== 'inside')) continue;
    placedPids.add(pid);
    if (!drawnKeys.has(pl.skey)) items.push(placedAt(pl, place));
    drawnKeys.add(pl.skey);
  }
  return {
    ...layout,
    views: { ...layout.views, inside: { ...inside, items } },
    notDrawn: layout.notDrawn.filter(({ pid }) => !placedPids.has(pid)),
  };
}

/** What the edit operations measure against: the automatic placements, and the placed parts where they were put. */
export function automaticIndex(auto: HasViews, moves: MovesDocument): PlacementIndex {
  return indexKeys(copyPlacements(applyPlaced(auto, moves))).byKey;
}
