// Opens what lies over the stage; only one of card, search and sheet is open at a time.
import { hideCard } from '../parts/card/hide.ts';
import { hidList } from '../parts/current.ts';
import { el } from '../shell/elements.ts';
import { closeFind, closeLayers } from '../shell/over-stage.ts';
import { t } from '../shell/texts.ts';
import { toast } from '../shell/toast.ts';
import { S } from '../state.ts';
import { paintFind } from './find.ts';
import { paintLayers } from './sheet.ts';
import { paintTools } from './tools.ts';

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

/** Opens the search with the keyboard, or closes it. A notice would lie over what is typed. */
export function openFind(): void {
  if (closeFind()) return;
  hideCard();
  closeLayers();
  toast('');
  paintFind('');
  el('find').hidden = false;
  document.getElementById('q')!.focus({ preventScroll: true });
}
