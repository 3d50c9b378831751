// The 3D layout page: one panel's model on the stage, and everything that tells about it.
import '../kit/theme.css';
import './shell/page.css';
import './stage/stage.css';
import './parts/card/card.css';
import './capture/capture.css';
import type {} from '../bridge/contract.ts';
import { applyLanguageAndTheme } from '../kit/start.ts';
import { lib } from '../scene/library.ts';
import { capFit, capShow } from './capture/layer.ts';
import { capBuilt, capInit } from './capture/mode.ts';
import { on } from './events.ts';
import { openDevelopment } from './exports/development.ts';
import { loadList } from './exports/load.ts';
import { relaunch } from './loading/relaunch.ts';
import { hideCard } from './parts/card/hide.ts';
import { applyFocus } from './parts/focus.ts';
import { loadRemoved } from './parts/removed.ts';
import { pickObj } from './parts/select.ts';
import { routeSoon } from './route/on-page.ts';
import { log } from './shell/app.ts';
import { syncChrome } from './shell/chrome.ts';
import { fromAddress, rightsOf } from './shell/config.ts';
import { dressHeader, paintHeader } from './shell/header.ts';
import { hintOnce } from './shell/hint.ts';
import { backStep } from './shell/input/back.ts';
import { bindInput } from './shell/input/bind.ts';
import { onClick } from './shell/input/clicks.ts';
import { showError } from './shell/message.ts';
import { recallSwitches } from './shell/storage.ts';
import { t, texts } from './shell/texts.ts';
import { applyBg } from './stage/background.ts';
import { drawEdges } from './stage/edges.ts';
import { measBuilt, measDrop } from './stage/measuring.ts';
import { buildAmps } from './stage/ratings.ts';
import { loadAmps } from './stage/read-ratings.ts';
import { buildLabels, frameLabels, labelHit } from './stage/tags.ts';
import { paintTools } from './stage/tools.ts';
import { paintViews } from './stage/views.ts';
import { type Layout3dConfig, S, takeConfig } from './state.ts';

function init(given: Layout3dConfig): void {
  const { config, glb } = given.dev ? fromAddress(given, location.search) : { config: given, glb: '' };
  takeConfig(config);
  const { language, theme } = applyLanguageAndTheme(config);
  texts.speak(language);
  Object.assign(S, rightsOf(config), { devGlb: glb });
  recallSwitches(theme);
  S.canvas = document.querySelector('canvas');
  applyBg();
  dressHeader();
  if (S.staffUi && config.capture?.kind === 'rfq') void capInit();
  paintHeader();
  syncChrome();
  bindInput({
    labelHit,
    pickObj,
    capFit: () => capFit(),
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

on('opening', hideCard);
on('viewGone', measDrop);
on('chrome', capShow);
on('sheetClosed', paintTools);
on('moved', paintViews);
on('drawn', frameLabels);
on('drawn', () => {
  if (S.measV === S.view) S.meas?.frame();
});
on('built', () => {
  void loadRemoved();
  paintTools();
  paintViews();
  buildLabels();
  buildAmps();
  void loadAmps();
  drawEdges();
  if (S.cap) capBuilt();
  else hintOnce();
  measBuilt();
  applyFocus();
  routeSoon();
});
on('restored', () => void relaunch());
on('panelGone', () => void loadList(true));

// First of all, so that a failed start can be tried again.
document.addEventListener('click', onClick);
if (window.VaroBridge) window.VaroBridge.onInit(start);
else showError('The bridge module is missing.');
