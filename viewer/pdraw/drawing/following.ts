// The edits of an open drawing, once its panel's lines have changed: they follow their parts, and what that may have
// spoilt is kept for the user to see.
import type { LayoutNote, Placement } from '../base/layout.ts';
import { clashesAmong, clashNote } from '../layout/clashes.ts';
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

type Overlapping = Pick<Computed & Followed, 'auto' | 'hasFollowed' | 'meantOverlaps'>;

/**
 * Before the edits follow: parts that lie on each other in the drawing that the user knows are meant to. But nobody hides
 * one under another.
 */
export function keepOverlaps(S: Overlapping, drawn: readonly Placement[]): void {
  if (S.hasFollowed) return;
  const parts = drawn.filter(({ pk, role }) => pk && role !== 'space');
  const clashes = clashesAmong(parts, S.auto.views.inside);
  S.meantOverlaps = clashes.filter(({ hidesOne }) => !hidesOne).map(({ pattern }) => pattern);
}

/**
 * The warning that following has laid parts on each other. Moves are offsets from automatic places: where these have
 * changed, two breakers that the user exchanged may now lie in one place.
 */
export function overlapNote({
  hasFollowed,
  meantOverlaps,
  view,
  model,
}: Partial<Followed & Pick<Computed & Edited, 'view' | 'model'>>): LayoutNote | null {
  return hasFollowed && view && model ? clashNote(view.views.inside, model, meantOverlaps) : null;
}
