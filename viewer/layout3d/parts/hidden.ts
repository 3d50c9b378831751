// Parts that the user hides for this page only. Removing them for everyone is another matter.
import type { ModelPart } from '../../scene/record.ts';
import { closeLayers } from '../base/overlays.ts';
import { hidList, hidMap } from '../base/parts.ts';
import { t } from '../base/texts.ts';
import { toast } from '../base/toast.ts';
import { isHid } from '../base/visibility.ts';
import { shownChanged } from '../stage/views.ts';
import { S } from '../state.ts';
import { hideCard } from './card.ts';

/** Keeps the ids as the ones hidden on the panel on the stage, in this order. */
function hideJust(ids: readonly string[]): void {
  if (!S.cur) return;
  S.hidOrder[S.cur.exportId] = [...ids];
  // Without a prototype: a part may be called "constructor".
  const marks: Record<string, true> = Object.create(null);
  for (const id of ids) marks[id] = true;
  S.hid[S.cur.exportId] = marks;
  shownChanged();
}

export function hidePart(part: ModelPart): void {
  if (isHid(part.id)) return;
  hideCard();
  hideJust([...hidList(), part.id]);
  toast(t('Part hidden — the Hidden button brings it back'));
}

/** Shows a part again that was hidden on this page. One that was removed for everyone stays away. */
export function unhide(id: string): void {
  if (!hidMap()[id]) return;
  hideJust(hidList().filter((one) => one !== id));
  if (S.sheet === 'hidden' && hidList().length === 0) closeLayers();
}

export function unhideAll(): void {
  hideJust([]);
  closeLayers();
}

/** Makes everything that hides a wanted part show it. What this device remembers of the switches stays as it is. */
export function revealGroup(part: ModelPart): void {
  if (part.group === 'door') {
    S.doors = true;
    S.groups.enclosure = true;
  } else S.groups[part.group as keyof typeof S.groups] = true;
  if (part.onDoor) Object.assign(S, { doors: true, doorDevs: true });
  if (hidMap()[part.id]) unhide(part.id);
  else shownChanged();
}
