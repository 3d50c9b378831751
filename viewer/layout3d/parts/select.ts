import type { ModelPart } from '../../scene/record.ts';
import { onUserMove } from '../loading/hooks.ts';
import { el } from '../shell/elements.ts';
import { closeLayers } from '../shell/over-stage.ts';
import { t } from '../shell/texts.ts';
import { toast } from '../shell/toast.ts';
import { markLabels } from '../stage/tags.ts';
import { S } from '../state.ts';
import { hideCard } from './card/hide.ts';
import { showCard } from './card/show.ts';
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
export function reveal(part: ModelPart): void {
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
