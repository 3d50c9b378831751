// The measuring tool on the view, and the two buttons that open its menu: in the views pill and in the capture bar.
import { log } from '../base/app.ts';
import { el } from '../base/elements.ts';
import { closeFind, closeLayers } from '../base/overlays.ts';
import { t, texts } from '../base/texts.ts';
import { toast } from '../base/toast.ts';
import { S } from '../state.ts';
import { showWhole } from './framing.ts';

/** The tool on the live view, attached on first use with the switches of the view before. Null when it cannot be had. */
export function measGet(): typeof S.meas {
  const { view } = S;
  if (!window.VaroL3DMeasure || !view || view.dead || view.lost) return null;
  if (S.measV !== view) measDrop();
  if (S.meas) return S.meas;
  let shown = false;
  try {
    S.meas = window.VaroL3DMeasure.attach({
      T: view.L,
      V: view,
      stage: el('stage'),
      lang: texts.language,
      phone: true,
      dark: () => S.bg === 'dark',
      nominal: () => null,
      onChange({ auto }) {
        measChips();
        // A panel that the user has turned stays as it is.
        if (auto && !shown && S.viewName && !S.cap) showWhole(S.viewName);
        shown = auto;
      },
    });
    S.measV = view;
  } catch (failure) {
    log(`measure attach: ${(failure as Error).message}`);
    return null;
  }
  const kept = S.measKeep;
  S.measKeep = null;
  if (S.cap || kept?.auto) S.meas.setAuto(true);
  if (kept?.manual) S.meas.setManual(true);
  return S.meas;
}

/** A new model stands on the stage: what the tool showed on the one before, it shows on this one. */
export function measBuilt(): void {
  if (S.measKeep) measGet();
  S.meas?.frame();
  measChips();
  if (S.meas?.state().auto && !S.cap) showWhole('iso', false);
}

/** The tool leaves its view; the next one begins with the same switches. */
export function measDrop(): void {
  if (!S.meas) return;
  try {
    const { auto, manual } = S.meas.state();
    S.measKeep = { auto, manual };
  } catch {
    S.measKeep = null;
  }
  S.meas.dispose();
  S.meas = null;
  S.measV = null;
  measChips();
}

/** The tool shows dimensions or measures, or waits for two points, on the live view. */
export const measOn = (): boolean => S.meas !== null && S.measV === S.view && S.meas.active();

/** Lights the buttons while the tool shows anything. An attribute does it: a class would change their size. */
export function measChips(): void {
  for (const id of ['measChip', 'capMeas']) {
    const button = document.getElementById(id);
    if (!button) continue;
    if (S.meas) button.dataset.vl3m = measOn() ? 'on' : 'off';
    else delete button.dataset.vl3m;
    button.ariaPressed = String(measOn());
  }
}

/** Opens the tool's menu under its button, or closes it. */
export function measMenu(button: HTMLElement): void {
  if (!S.view || !S.cur || S.msgKind) return;
  const tool = measGet();
  if (!tool) {
    toast(t('The measuring tool could not be loaded.'), 'err');
    return;
  }
  closeLayers();
  closeFind();
  tool.menu(button);
}

/** For Back: closes the open menu. False when there is none. */
export function measBack(): boolean {
  if (!S.meas || !document.querySelector('.vl3m-menu')) return false;
  S.meas.closeMenu();
  return true;
}

/** For Back: ends measuring between two points; the measures stay. False when it was off. */
export function endTwoPoints(): boolean {
  if (!S.meas?.state().manual) return false;
  S.meas.setManual(false);
  return true;
}
