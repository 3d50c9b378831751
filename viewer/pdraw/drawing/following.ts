// The edits of an open drawing, once its panel's lines have changed: they follow their parts, and what that may have
// spoilt is kept for the user to see.
import type { LayoutNote } from '../base/layout.ts';
import { clashNote } from '../layout/clashes.ts';
import { type PartKeys, partFollower } from '../moves/changed-panel.ts';
import { hasEdits } from '../moves/loading.ts';
import { recordOf } from '../moves/stored-values.ts';
import type { Computed, Edited, Followed } from './state.ts';

/** Whether a document has edits for either engine. */
export const editsAnything = (moves: unknown): boolean =>
  [moves, ...Object.values(recordOf(recordOf(moves).alt))].some(hasEdits);

type Following = Computed & Followed & Pick<Edited, 'moves'>;

/** The edits are on the parts that `before` names: they go to those parts in the layout that the panel has now. */
export function followTo(S: Following, before: PartKeys, follow = partFollower(before, S)): void {
  const { moves, lost } = follow(S.moves);
  S.moves = moves;
  S.lostEdits = [...new Set([...S.lostEdits, ...lost])];
  S.hasFollowed ||= editsAnything(moves);
}

/**
 * The warning that the drawing has parts on each other. Moves are offsets from automatic places: where these have
 * changed, two breakers that the user exchanged may now lie in one place.
 */
export function overlapNote({
  hasFollowed,
  view,
  model,
}: Partial<Pick<Computed & Edited & Followed, 'hasFollowed' | 'view' | 'model'>>): LayoutNote | null {
  return hasFollowed && view && model ? clashNote(view.views.inside, model) : null;
}
