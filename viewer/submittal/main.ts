// The Submittal screen: reads one drawing set, marks it and decides on it. The folders, each importing only those below:
//
//   input/      the tables of button commands, keys and Back
//   bars/       the screen's frame: top bar, menu, tool strip, action bar
//   decisions/  approve, decline, save, request changes, reject, share
//   output/     the marks written into the PDF, into page pictures and into words
//   find/       search in the document
//   wired/      done wires over the pages, and the wire card
//   marking/    making, changing and painting marks; their draft and their sync with the group
//   gestures/   fingers, pen and mouse on the reading area
//   pages/      the document, the layout of its pages and their rendering
//   renderer/   the PDF library and its workers
//   base/       texts, configuration, elements, messages, sheet, calls to the app
import '../kit/theme.css';
import { openBridge } from '../bridge/assembly.ts';
import { applyLanguageAndTheme } from '../kit/start.ts';
import { buildUi, closePopups, fitActs, paintSide, paintStatus, renderActs } from './bars/screen.ts';
import { type GivenConfig, normCfg, startPageOf, titleOf } from './base/config.ts';
import { ui } from './base/elements.ts';
import { showState } from './base/messages.ts';
import { t, texts } from './base/texts.ts';
import { on } from './events.ts';
import { bindFind } from './find/find.ts';
import { bindGestures } from './gestures/pointers.ts';
import { backStep } from './input/back.ts';
import { onClick } from './input/commands.ts';
import { onKey, onWheel } from './input/keys.ts';
import { takeKeptMarks } from './marking/changes.ts';
import { restoreTexts } from './marking/draft.ts';
import { bindMarking, markingHandlers } from './marking/event-handlers.ts';
import { bindPages, load } from './pages/document.ts';
import { linksPref, setLinks } from './pages/links.ts';
import { bars, cfg, S, takeConfig } from './state.ts';
import { wiredHandlers, wswInit } from './wired/event-handlers.ts';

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
  bindGestures({ ...markingHandlers, ...wiredHandlers, closePopups });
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
on('statusChanged', paintStatus);
on('rightsChanged', renderActs);
on('busyChanged', paintSide);
on('scrolled', (page) => {
  if (page === bars.page) return;
  bars.page = page;
  paintSide();
});
