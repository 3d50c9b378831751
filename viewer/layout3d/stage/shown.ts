// The switches that decide what of the model is shown.
import { hideCard } from '../parts/card/hide.ts';
import { cardPart } from '../parts/current.ts';
import { lsSet } from '../shell/storage.ts';
import { type GroupKey, S } from '../state.ts';
import { paintLayers } from './sheet.ts';
import { frameLabels } from './tags.ts';
import { paintViews } from './views.ts';

/** After any change of what is shown: the model and everything that tells about it follow. */
export function shownChanged(): void {
  S.view?.paint();
  paintViews();
  paintLayers();
  frameLabels();
}

/** The card of a part that can no longer be seen closes. */
export function dropHiddenSelection(): void {
  const part = cardPart();
  if (part && !S.view?.isVisible(part)) hideCard();
}

export function setDoors(on: boolean): void {
  S.doors = on;
  shownChanged();
  dropHiddenSelection();
}

/** Shows or hides the devices mounted on the doors, and remembers it on this device. */
export function setDoorDevices(on: boolean): void {
  S.doorDevs = on;
  lsSet('varo_l3d_doordevs', on ? '1' : '0');
  shownChanged();
  dropHiddenSelection();
}

export function setGroup(key: GroupKey, on: boolean): void {
  S.groups[key] = on;
  shownChanged();
  dropHiddenSelection();
}
