// Finds room for the parts that a change in Orvel brought, among parts that stay where the user had them.
import { ltr } from '../../../kit/texts.ts';
import { centreOf, plBounds } from '../../base/frames.ts';
import type { Layout, LayoutNote } from '../../base/layout.ts';
import { mkT } from '../../base/texts.ts';
import { r2 } from '../../base/values.ts';
import type { PressPoint } from '../../editor/contract.ts';
import type { MovesDocument } from '../../moves/document.ts';
import { areaFor, boxHit, freeSpot, obstaclesOf } from '../../moves/free-spots.ts';
import { applyAll } from '../../moves/loading.ts';
import type { FreshPart } from '../../moves/rekey.ts';
import { mm } from '../../moves/stored-values.ts';
import { tagOf } from '../parts.ts';
import type { ShellState } from '../state.ts';

/** Millimetres that a new part keeps from every other. */
const GAP = 3;

/** The drawing in work. Each part that is placed moves in `drawn` too, and so is an obstacle for the next. */
interface Work {
  auto: Layout;
  moves: MovesDocument;
  drawn: Layout;
  shown: { view: string; pid: string }[];
  /** Tags. */
  noRoom: string[];
}

/**
 * Adds an offset to the one already stored, so a part that was moved before keeps that move. An
 * axis that comes to zero is deleted, and an edit with no keys left goes from `moves.items`: a
 * stored dy of 40 shifted by −40 leaves no dy.
 */
function shift(moves: MovesDocument, skey: string, by: { dx: number; dy: number }): void {
  const edit = { ...moves.items[skey] };
  for (const axis of ['dx', 'dy'] as const) {
    edit[axis] = r2(mm(edit[axis]) + by[axis]);
    if (!edit[axis]) delete edit[axis];
  }
  if (Object.keys(edit).length) moves.items[skey] = edit;
  else delete moves.items[skey];
}

function placeDrawn(work: Work, { view: viewName, skey }: FreshPart, wanted: PressPoint | null): void {
  const view = work.drawn.views[viewName];
  const pl = view.items.filter((item) => item.skey === skey).at(-1);
  if (!pl) return;
  // A part that is locked, or that needs no other place, is still among the parts to show.
  work.shown.push({ view: viewName, pid: pl.pid });
  if (pl.lock) return;
  const box = plBounds(pl);
  // Without its own pid taken out, the part would clash with itself.
  const obstacles = obstaclesOf(view, { [pl.pid]: 1 });
  const clashes = obstacles.some((other) => boxHit(box, other, GAP));
  // Without a pressed point, a part that keeps GAP from the others stays where the layout put it.
  // With a point it is moved there even when nothing is in its way.
  if (!clashes && !wanted) return;
  const [x, y] = centreOf(box);
  const around = wanted ?? { x, y };
  const spot = freeSpot(view, box, around, areaFor(work.drawn, viewName, around), { obstacles, gap: GAP });
  if (spot) {
    // The spot is for the bounding box, whose corner need not be `pl.x` and `pl.y`, so the
    // difference is applied to both: a box at x 100 with its spot at 130 gives a dx of 30.
    const [dx, dy] = [spot.x - box.x, spot.y - box.y];
    shift(work.moves, skey, { dx, dy });
    Object.assign(pl, { x: pl.x + dx, y: pl.y + dy });
  } else if (clashes) work.noRoom.push(tagOf(pl));
}

function placeLeftOut(work: Work, { skey }: FreshPart, wanted: PressPoint | null): void {
  const entry = work.auto.notDrawn.filter(({ pl }) => pl?.skey === skey).at(-1);
  if (!entry?.pl) return;
  const { inside } = work.drawn.views;
  const spot = freeSpot(inside, entry.pl, wanted, areaFor(work.drawn, 'inside', wanted), { gap: GAP });
  if (!spot) {
    work.noRoom.push(entry.tag || skey);
    return;
  }
  // The layout gave this part no place to be offset from, so a whole place is stored under
  // `placed` instead of a dx and dy.
  work.moves.placed = { ...work.moves.placed, [skey]: { view: 'inside', ...spot, rot: 0 } };
  inside.items.push({ ...entry.pl, ...spot });
  work.shown.push({ view: 'inside', pid: entry.pl.pid });
}

function noRoomNote(tags: string[]): LayoutNote {
  const text = 'The new item has no free room in the drawing — move parts to make room, then Re-layout.';
  return {
    code: 'orvel_added_no_room',
    sev: 'warn',
    en: `${text} (${tags.join(', ')})`,
    ar: `${mkT({ lang: 'ar' })(text)} (${tags.map(ltr).join('، ')})`,
  };
}

/** Writes the new parts' places into the moves, and answers the parts to show. Those without room get a note. */
export function orvelPlaceFresh(
  { auto, moves, orvelNotes }: Pick<ShellState, 'auto' | 'moves' | 'orvelNotes'>,
  fresh: FreshPart[],
  at?: PressPoint | null,
): Work['shown'] {
  // The obstacles have to stand where the user put them, so the moves are applied before the first
  // part is placed.
  const work: Work = { auto, moves, drawn: applyAll(auto, moves), shown: [], noRoom: [] };
  // A point pressed in one view says nothing about a part in another; that part is placed as if no
  // point was given.
  for (const part of fresh)
    (part.nd ? placeLeftOut : placeDrawn)(work, part, at?.view === part.view ? at : null);
  if (work.noRoom.length) orvelNotes.push(noRoomNote(work.noRoom));
  return work.shown;
}
