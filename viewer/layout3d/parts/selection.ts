// Selecting and highlighting parts, and flying to them.
import { within } from '../../bridge/time-limit.ts';
import type { ModelPart } from '../../scene/record.ts';
import { el } from '../base/elements.ts';
import { closeFind, closeLayers } from '../base/overlays.ts';
import { partById } from '../base/parts.ts';
import { t } from '../base/texts.ts';
import { toast } from '../base/toast.ts';
import { partsToShow } from '../base/visibility.ts';
import { onUserMove } from '../stage/framing.ts';
import { markLabels } from '../stage/labels.ts';
import { S } from '../state.ts';
import { hideCard, showCard } from './card.ts';
import { revealGroup } from './hidden.ts';

/** How much of the stage's foot the part card covers, px. Nothing where it stands beside the middle. */
function cardCover(): number {
  if (S.card === null) return 0;
  const card = el('card').getBoundingClientRect();
  const stage = el('stage').getBoundingClientRect();
  const middle = (stage.left + stage.right) / 2;
  if (card.right < middle || card.left > middle) return 0;
  return Math.max(0, stage.bottom - card.top + 12);
}

/** Flies to the part, framed in what its card leaves free. */
export function focusObj(part: ModelPart): void {
  S.view?.focus(part, cardCover());
  onUserMove();
}

/** Selects a part and opens its card, with `fly` also goes there. Without a part the card closes. */
export function pickObj(part: ModelPart | null, fly: boolean): void {
  if (!S.view) return;
  if (!part) {
    hideCard();
    return;
  }
  closeLayers();
  S.view.select(part.id);
  showCard(part);
  if (fly) focusObj(part);
}

/** Makes sure that a wanted part can be seen. */
function reveal(part: ModelPart): void {
  if (!S.view?.isVisible(part)) revealGroup(part);
}

/** Marks several parts together and frames them, from where the camera stands, in what an open card leaves free. */
export function highlight(parts: readonly ModelPart[]): void {
  parts.forEach(reveal);
  S.view?.selectSet(parts.map(({ id }) => id));
  S.view?.view(null, { meshes: parts.flatMap(({ meshes }) => meshes) }, true, cardCover());
  onUserMove();
  markLabels();
  toast(t('%n parts highlighted', { n: parts.length }), 'ok');
}

// Parts that are asked for, by another screen or in the search: they are shown whatever hid them.

/** The new model is seen first, ms. */
const LATER = 60;

/** Nobody waits longer for the list of removed parts, ms. */
const LONGEST = 20_000;

/**
 * Highlights, once, the parts that another screen asked to show, when their panel is the first on the stage. `removals`
 * settles when it is known which parts were removed: nobody would see those.
 */
export async function applyFocus(removals: Promise<unknown>): Promise<void> {
  const { focus } = S;
  if (!focus || focus.exportId !== S.cur?.exportId) return;
  await Promise.all([
    within({ ms: LONGEST }, () => removals),
    new Promise((seen) => setTimeout(seen, LATER)),
  ]);
  if (S.focus !== focus) return;
  S.focus = null;
  if (S.cur?.exportId !== focus.exportId || !focus.nodes.length) return;
  // Somebody who has meanwhile opened another part, or looks for one, is not torn away from it.
  if (S.card !== null || !el('find').hidden) return;
  const parts = partsToShow(focus.nodes);
  if (!parts.length) toast(t('These parts are not in this 3D.'), 'err');
  else if (parts.length === 1) {
    reveal(parts[0]);
    pickObj(parts[0], true);
  } else highlight(parts);
}

/** Goes to a part that the search has found, and makes sure that it can be seen. */
export function pickFound(id: string): void {
  closeFind();
  const part = partById(id);
  if (!part) return;
  reveal(part);
  pickObj(part, true);
}
