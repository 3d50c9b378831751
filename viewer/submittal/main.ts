// The Submittal screen: reads one drawing set, marks it and decides on it.
import '../kit/theme.css';
import { openBridge } from '../bridge/open.ts';
import { applyLanguageAndTheme } from '../kit/start.ts';
import { on } from './events.ts';
import { bindFind } from './find/bind.ts';
import { bindGestures } from './gestures/bind.ts';
import { bindMarking, markingHands } from './marking/bind.ts';
import { takeKeptMarks } from './marking/changes.ts';
import { restoreTexts } from './marking/draft.ts';
import { bindPages } from './pages/bind.ts';
import { load } from './pages/document.ts';
import { linksPref, setLinks } from './pages/links.ts';
import { type GivenConfig, normCfg, startPageOf, titleOf } from './shell/config.ts';
import { showState } from './shell/feedback.ts';
import { backStep } from './shell/input/back.ts';
import { onClick } from './shell/input/clicks.ts';
import { onKey, onWheel } from './shell/input/keys.ts';
import { closePopups } from './shell/popups.ts';
import { buildUi, fitActs, paintSide, renderActs } from './shell/screen.ts';
import { bars } from './shell/state.ts';
import { t, texts } from './shell/texts.ts';
import { cfg, S, takeConfig } from './state.ts';
import { ui } from './ui.ts';
import { wiredHands, wswInit } from './wired/bind.ts';

// Where the page comes without its bridge script, the drawing can still be read.
window.VaroBridge ??= openBridge(window);
window.VaroBridge.onInit(init);

function init(given: GivenConfig): void {
  takeConfig(normCfg(given));
  texts.speak(applyLanguageAndTheme(cfg).language);
  S.status = String(cfg.status ?? '');
  document.title = titleOf(cfg) || t('Document');

  buildUi();
  setLinks(linksPref(), true);
  bindUi();
  bindPages();
  bindMarking();
  bindFind();
  wswInit();
  bindGestures({ ...markingHands, ...wiredHands, closePopups });
  restoreTexts();
  takeKeptMarks();

  if (cfg.docUrl) load(cfg.docUrl, startPageOf(cfg));
  else showState('none');
}

function bindUi(): void {
  document.addEventListener('click', onClick);
  document.addEventListener('keydown', onKey);
  ui.viewer.addEventListener('wheel', onWheel, { passive: false });
  window.addEventListener('resize', fitActs);
}

/** The Android Back key. */
window.__varoBack = () => {
  try {
    return backStep();
  } catch (failure) {
    window.VaroBridge.log(`back: ${(failure as Error).message}`);
    return false;
  }
};

on('loading', () => showState('loading'));
on('unavailable', () => showState('error'));
on('closed', () => {
  bars.page = 0;
  paintSide();
});
on('shown', () => showState(''));
on('countsChanged', paintSide);
on('rightsChanged', renderActs);
on('busyChanged', paintSide);
on('scrolled', (page) => {
  if (page === bars.page) return;
  bars.page = page;
  paintSide();
});
