// Any stored document, or none, as a version 2 document; and the applier of version 1, which named placements by pid.
import type { Placement } from '../base/layout.ts';
import { isObj, own, r2, str } from '../base/values.ts';
import { addedPlacement } from './added-symbols.ts';
import { emptyDocument, type ItemEdit, isEngine, type MovesDocument, type PerView } from './document.ts';
import { copyPlacements, type HasViews, indexKeys, viewsOf } from './key-index.ts';
import { entriesOf, entryOf, mm, recordOf, storedCopy } from './stored-values.ts';

type Stored = Record<string, unknown>;

export function isVersion2(moves: unknown): moves is Stored {
  return isObj(moves) && (moves.v === 2 || moves.v === '2');
}

function listsPerView<T>(stored: unknown): PerView<T[]> {
  const lists = Object.entries(recordOf(stored)).filter(([, list]) => Array.isArray(list));
  return { front: [], inside: [], ...Object.fromEntries(lists) };
}

const textsIn = (list: unknown) => (Array.isArray(list) ? list.map(str) : []);

/** The fields of a version 2 document, each of its right kind. The entries inside them are shared, and as they are. */
export function knownFields(stored: Stored): MovesDocument {
  const { placed, engine, alt } = stored;
  return {
    v: 2,
    items: recordOf(stored.items),
    added: listsPerView(stored.added),
    removed: textsIn(stored.removed),
    shapes: listsPerView(stored.shapes),
    auto_dims: recordOf(stored.auto_dims),
    view_opts: recordOf(stored.view_opts),
    ...(isObj(placed) && Object.keys(placed).length > 0 && { placed }),
    ...(isEngine(engine) && { engine }),
    ...(isObj(alt) && { alt }),
  } as MovesDocument;
}

function fromVersion1(stored: Stored, layout?: HasViews | null): MovesDocument {
  const { byPid } = indexKeys(layout && copyPlacements(layout));
  const keyOf = (pid: string) => own(byPid, pid) ?? pid;
  const items = new Map<string, ItemEdit>();
  for (const [pid, offset] of Object.entries(recordOf(stored.pos))) {
    const [dx, dy] = [r2(mm(recordOf(offset).dx)), r2(mm(recordOf(offset).dy))];
    if (!dx && !dy) continue;
    const earlier = items.get(keyOf(pid));
    items.set(keyOf(pid), { dx: r2((earlier?.dx ?? 0) + dx), dy: r2((earlier?.dy ?? 0) + dy) });
  }
  return {
    ...emptyDocument(),
    items: Object.fromEntries(items),
    added: listsPerView(stored.added),
    removed: [...new Set(textsIn(stored.removed).map(keyOf))],
  };
}

/**
 * A clean version 2 document that shares nothing with the stored one. `layout` is the automatic layout that a
 * version 1 document was made on. This is the bare step: our code calls `migrateMoves`.
 */
export function migrateDocument(stored: unknown, layout?: HasViews | null): MovesDocument {
  if (!isObj(stored)) return emptyDocument();
  const copy = storedCopy(stored);
  return isVersion2(copy) ? knownFields(copy) : fromVersion1(copy, layout);
}

/** A version 1 document laid over a copy of the layout. */
export function applyVersion1<L extends HasViews>(layout: L, moves?: unknown): L {
  const stored = recordOf(moves);
  const offsets = recordOf(stored.pos) as Record<string, ItemEdit>;
  const removed = new Set(textsIn(stored.removed));
  const shift = (pl: Placement): Placement => {
    const offset = entryOf(offsets, pl.pid) ?? (pl.follow ? entryOf(offsets, pl.follow) : undefined);
    return offset ? { ...pl, x: r2(pl.x + mm(offset.dx)), y: r2(pl.y + mm(offset.dy)), moved: true } : pl;
  };
  const result = storedCopy(layout);
  for (const [name, view] of viewsOf(result)) {
    if (name !== 'inside' && name !== 'front') continue;
    const added = entriesOf(listsPerView<object>(stored.added), name).map(addedPlacement);
    view.items = [...view.items.filter(({ pid }) => !removed.has(pid)), ...added].map(shift);
  }
  return result;
}
