// The 3D layout page: one panel's model on the stage, and everything that tells about it.
import '../kit/theme.css';
import './shell/page.css';
import type {} from '../bridge/contract.ts';
import { dressPage } from '../kit/start.ts';
import { lib } from '../scene/library.ts';
import { openDevelopment } from './exports/development.ts';
import { loadList } from './exports/load.ts';
import { drawEdges } from './loading/edges.ts';
import { relaunch } from './loading/relaunch.ts';
import { on } from './moments.ts';
import { log } from './shell/app.ts';
import { applyBg } from './shell/background.ts';
import { syncChrome } from './shell/chrome.ts';
import { fromAddress, rightsOf } from './shell/config.ts';
import { dressHeader, paintHeader } from './shell/header.ts';
import { hintOnce } from './shell/hint.ts';
import { backStep } from './shell/input/back.ts';
import { bindInput } from './shell/input/bind.ts';
import { onClick } from './shell/input/clicks.ts';
import { showError } from './shell/message.ts';
import { recallSwitches } from './shell/switches.ts';
import { t, texts } from './shell/texts.ts';
import { measChips, measDrop } from './stage/measuring.ts';
import { type Layout3dConfig, S, takeConfig } from './state.ts';

function init(given: Layout3dConfig): void {
  const { config, glb } = given.dev ? fromAddress(given, location.search) : { config: given, glb: '' };
  takeConfig(config);
  const { language, theme } = dressPage(config);
  texts.speak(language);
  Object.assign(S, rightsOf(config), { devGlb: glb });
  recallSwitches(theme);
  S.canvas = document.querySelector('canvas');
  applyBg();
  dressHeader();
  paintHeader();
  syncChrome();
  bindInput({
    // Labels, cards and the capture frame are still to come.
    labelHit: () => null,
    pickObj: (part) => S.view?.select(part?.id ?? null),
    capFit: () => {},
  });
  // Ready, with luck, before the first model is there. A failure shows when the model needs it.
  lib(log).catch(() => {});
  if (glb) openDevelopment();
  else void loadList(false);
}

function start(config: Layout3dConfig): void {
  try {
    init(config);
  } catch (failure) {
    log(`init failed: ${(failure as Error).stack}`);
    showError(t('The 3D viewer could not be started.'), () => location.reload());
  }
}

/** The Android Back key. */
window.__varoBack = () => {
  try {
    return backStep();
  } catch {
    return false;
  }
};

on('viewGone', measDrop);
on('drawn', () => {
  if (S.measV === S.view) S.meas?.frame();
});
on('built', drawEdges);
on('built', () => {
  if (!S.cap) hintOnce();
});
on('built', () => {
  S.meas?.frame();
  measChips();
});
on('restored', () => void relaunch());
on('panelGone', () => void loadList(true));

// First of all, so that a failed start can be tried again.
document.addEventListener('click', onClick);
if (window.VaroBridge) window.VaroBridge.onInit(start);
else showError('The bridge module is missing.');
