// The choices in a moves document that decide the automatic layout: engine, layout mode and dead front. The window
// makes them outside the history, so a document of another time must not bring its own back unnoticed.
import type { Computed } from '../drawing/state.ts';
import type { MovesDocument, ViewOptions } from '../moves/document.ts';
import { entryOf } from '../moves/stored-values.ts';

const VIEW_CHOICES = ['layout_mode', 'dead_front'] as const;

const insideOf = (moves: MovesDocument): ViewOptions => entryOf(moves.view_opts, 'inside') ?? {};

function setChoices(moves: MovesDocument, choose: (field: keyof ViewOptions) => unknown): void {
  const inside: Record<string, unknown> = { ...insideOf(moves) };
  for (const field of VIEW_CHOICES) {
    if (choose(field) === undefined) delete inside[field];
    else inside[field] = choose(field);
  }
  if (Object.keys(inside).length || entryOf(moves.view_opts, 'inside')) moves.view_opts.inside = inside;
}

/** Gives a document out of the history the layout mode and the dead front of the present one. */
export function keepChoices(moves: MovesDocument, present: MovesDocument): void {
  setChoices(moves, (field) => insideOf(present)[field]);
}

/** Gives a restored document those of the present choices that it does not name itself. */
export function completeChoices(moves: MovesDocument, present: MovesDocument): void {
  setChoices(moves, (field) => insideOf(moves)[field] ?? insideOf(present)[field]);
  if (!moves.engine && present.engine) moves.engine = present.engine;
}

/** Whether the document, in taking the place of `was`, names a choice that the panel is not laid out with. */
export function namesOtherChoice(
  moves: MovesDocument,
  was: MovesDocument,
  laidOut: Pick<Computed, 'engine' | 'layoutMode' | 'deadFront'>,
): boolean {
  const choices = [
    [moves.engine, was.engine, laidOut.engine],
    [insideOf(moves).layout_mode, insideOf(was).layout_mode, laidOut.layoutMode],
    [insideOf(moves).dead_front, insideOf(was).dead_front, laidOut.deadFront],
  ];
  return choices.some(([named, before, inUse]) => named != null && named !== before && named !== inUse);
}
