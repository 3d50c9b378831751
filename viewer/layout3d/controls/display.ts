// Opening the Display sheet and its lists, and the switches that decide what of the model is shown.

import { el } from '../base/elements.ts';
import { closeFind, closeLayers } from '../base/overlays.ts';
import { hidList } from '../base/parts.ts';
import { lsSet } from '../base/storage.ts';
import { t } from '../base/texts.ts';
import { toast } from '../base/toast.ts';
import { dropHiddenSelection, hideCard } from '../parts/card.ts';
import { paintLayers } from '../stage/display-sheet.ts';
import { buildLabels } from '../stage/labels.ts';
import { paintTools } from '../stage/tools.ts';
import { shownChanged } from '../stage/views.ts';
import { type GroupKey, S } from '../state.ts';

function openSheet(sheet: 'layers' | 'hidden' | 'removed'): void {
  hideCard();
  closeFind();
  S.sheet = sheet;
  paintLayers();
  el('layers').hidden = false;
  el('layers').querySelector('.in')!.scrollTop = 0;
  paintTools();
}

/** Opens the Display sheet or closes it. From the lists that share its place it leads back to it. */
export function toggleLayers(): void {
  if (S.sheet === 'layers') closeLayers();
  else openSheet('layers');
}

/** Opens the list of the parts hidden on this page. */
export function openHidden(): void {
  if (hidList().length) openSheet('hidden');
  else toast(t('Nothing is hidden.'));
}

/** Opens the list of the parts removed for everyone. */
export const openRemoved = (): void => openSheet('removed');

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

export function setTags(on: boolean): void {
  S.tags = on;
  buildLabels();
  paintLayers();
}
