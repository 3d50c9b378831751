// The pair that the tool calls, `migrateMoves` and `applyMovesV2`: the bare steps with placed parts and locks around
// them. The same two wrappers go around whatever is assigned to those names on the namespace.
import { isObj, yes } from '../base/values.ts';
import { PD } from '../namespace.ts';
import { applyDocument } from './application.ts';
import type { DrawnView, MovesDocument } from './document.ts';
import { type HasViews, viewsOf } from './key-index.ts';
import { migrateDocument } from './migration.ts';
import { applyPlaced } from './placed-parts.ts';
import { entryOf, objectsIn, recordOf, storedCopy } from './stored-values.ts';

type Applier = typeof applyDocument;
type Migration = typeof migrateDocument;

/** A wrapper is known by the function that it keeps. */
type Wrapper<F> = F & { wrapped: F };

/** Sets `lock` on what the document locks, in the applied layout itself. */
export function applyLocks<L extends HasViews>(layout: L, moves?: unknown): L {
  const edits = recordOf(moves).items as MovesDocument['items'] | undefined;
  for (const [, view] of viewsOf(layout)) {
    for (const pl of view.items ?? []) {
      const holder = pl.added ? pl : pl.skey ? entryOf(edits, pl.skey) : undefined;
      if (yes(holder?.lock)) pl.lock = 1;
    }
    for (const shape of objectsIn((view as DrawnView).shapes)) if (yes(shape.lock)) shape.lock = 1;
  }
  return layout;
}

export function withPlacedAndLocks(apply: Applier): Wrapper<Applier> {
  const wrapper: Applier = (layout, moves) => applyLocks(apply(applyPlaced(layout, moves), moves), moves);
  return Object.assign(wrapper, { wrapped: apply });
}

export function keepingPlaced(migrate: Migration): Wrapper<Migration> {
  const wrapper: Migration = (stored, layout) => {
    const moves = migrate(stored, layout);
    const { placed } = recordOf(stored);
    if (isObj(placed) && isObj(moves) && !isObj(moves.placed))
      Object.assign(moves, { placed: storedCopy(placed) });
    return moves;
  };
  return Object.assign(wrapper, { wrapped: migrate });
}

/** The drawn layout of a document of any version. Neither argument is changed. */
export const applyMovesV2: Applier = withPlacedAndLocks(applyDocument);

/** Any stored document, or none, as a clean version 2 document that shares nothing with it. */
export const migrateMoves: Migration = keepingPlaced(migrateDocument);

/** From now on every function under this name of the namespace is wrapped, once. */
export function r3Wrap<F>(name: string, wrap: (bare: F) => Wrapper<F>): void {
  const wrapOnce = (value: unknown) =>
    typeof value === 'function' && !('wrapped' in value) ? wrap(value as F) : value;
  let kept = wrapOnce(PD[name]);
  Object.defineProperty(PD, name, {
    configurable: true,
    enumerable: true,
    get: () => kept,
    set: (value) => {
      kept = wrapOnce(value);
    },
  });
}
