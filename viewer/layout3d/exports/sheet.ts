import { el } from '../shell/elements.ts';
import { closeFind, closeLayers } from '../shell/over-stage.ts';
import { paintInfo } from './info.ts';

/** Opens the sheet that tells where the 3D comes from, on request at its history. */
export function openInfo(toHistory = false): void {
  paintInfo();
  closeLayers();
  closeFind();
  const sheet = el('info');
  el('backdrop').hidden = sheet.hidden = false;
  sheet.focus({ preventScroll: true });
  const body = sheet.querySelector('.in')!;
  const history = toHistory && sheet.querySelector<HTMLElement>('#hist');
  // Scrolling it into view would move the whole page while the sheet still rises.
  body.scrollTop = history ? history.offsetTop - (body as HTMLElement).offsetTop : 0;
}

/** False when it was not open. */
export function closeInfo(): boolean {
  if (el('info').hidden) return false;
  el('backdrop').hidden = el('info').hidden = true;
  return true;
}
