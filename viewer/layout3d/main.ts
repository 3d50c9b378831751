// The 3D layout page: one panel's model on the stage, and everything that tells about it. The folders, each importing
// only those below it:
//
//   input/     the tables of button commands, fields, taps on the model and Back
//   capture/   pictures: to share, and for a price request
//   loading/   reading the list of exports, requesting one, opening a panel's model
//   exports/   what is known of the exports and how it is shown: header, panel chips, info sheet
//   controls/  the search box and the switches of the Display sheet
//   parts/     selecting, hiding and removing parts; the part card with its measures and wires
//   stage/     what lies over the model: tools, views, labels, the Display sheet
//   route/     a wire's route through the ducts
//   measure/   the measuring tool
//   base/      texts, configuration, elements, messages, storage, lookups of parts, calls to the app
import '../kit/theme.css';
import './base/page.css';
import './stage/stage.css';
import './parts/card.css';
import './capture/capture.css';
import type {} from '../bridge/contract.ts';
import { applyLanguageAndTheme } from '../kit/start.ts';
import { lib } from '../scene/library.ts';
import { log } from './base/app.ts';
import { fromAddress, rightsOf } from './base/config.ts';
import { showError, syncChrome } from './base/overlays.ts';
import { recallSwitches } from './base/storage.ts';
import { t, texts } from './base/texts.ts';
import { hintOnce } from './base/toast.ts';
import { capBuilt, capFit, capInit, capShow } from './capture/mode.ts';
import { refreshFind } from './controls/search-box.ts';
import { on } from './events.ts';
import { initHeader, paintHeader } from './exports/header.ts';
import { backStep } from './input/back.ts';
import { onClick } from './input/commands.ts';
import { bindInput } from './input/fields.ts';
import { openDevelopment } from './loading/development.ts';
import { loadList, relaunch } from './loading/export-list.ts';
import { hideCard } from './parts/card.ts';
import { loadRemoved } from './parts/removed.ts';
import { applyFocus, pickObj } from './parts/selection.ts';
import { routeSoon } from './route/launch.ts';
import { drawEdges } from './stage/edges.ts';
import { keepStandardView } from './stage/framing.ts';
import { buildAmps, buildLabels, frameLabels, labelHit } from './stage/labels.ts';
import { measBuilt, measDrop } from './stage/measuring.ts';
import { loadAmps } from './stage/ratings.ts';
import { applyBg, paintTools } from './stage/tools.ts';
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
  initHeader();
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
on('removedRead', refreshFind);
on('sheetClosed', paintTools);
on('moved', paintViews);
on('drawn', frameLabels);
on('drawn', () => {
  if (S.measV === S.view) S.meas?.frame();
});
on('drawn', keepStandardView);
on('built', () => {
  const removals = loadRemoved();
  paintTools();
  paintViews();
  buildLabels();
  buildAmps();
  void loadAmps();
  drawEdges();
  if (S.cap) capBuilt();
  else hintOnce();
  measBuilt();
  void applyFocus(removals);
  routeSoon();
});
on('restored', () => void relaunch());
on('panelGone', () => void loadList(true));

// First of all, so that a failed start can be tried again.
document.addEventListener('click', onClick);
if (window.VaroBridge) window.VaroBridge.onInit(start);
else showError('The bridge module is missing.');
