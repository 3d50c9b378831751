// Wire one by one: the wire, its two ends, done. The folders, each importing only those below it:
//
//   input/      the tables of clicks, keys, swipes and Back
//   bars/       the layout, the head, the tools, the page pill, the bottom bar, the jump list and the filter sheet
//   links/      the roads to the 3D page, the submittal and the Notes screen; the route update
//   done/       Done and Undo on their way to the server; the panels wired together
//   marking/    the team marks on the wire's page, with the renumber sheet
//   drawing/    the wire on its page: boxes, ends on other pages, done wires, picking by a tap
//   list/       the panel's wires: names, order, filter, loading, stepping
//   base/       texts, elements, toast, sheet, storage, calls to the app
import '../kit/theme.css';
import { numberOf, textOf } from '../kit/json-values.ts';
import { applyLanguageAndTheme } from '../kit/start.ts';
import { keepGuideButtonAbove } from '../workshop/guide-button.ts';
import type { WiringConfig } from './actions.ts';
import { insets, layout } from './bars/layout.ts';
import { paintScreen, paintSoon, paintSource } from './bars/screen.ts';
import { $ } from './base/page.ts';
import { recallSwitches } from './base/storage.ts';
import { t, texts } from './base/texts.ts';
import { askGroupOnce } from './done/identical-panels.ts';
import { dnPaint } from './drawing/done-wires.ts';
import { ahead } from './drawing/pages.ts';
import { forgetDrawing, remark, showWire } from './drawing/wire-display.ts';
import { on } from './events.ts';
import { onClick } from './input/clicks.ts';
import { watchGestures } from './input/gestures.ts';
import { onBack, onKey } from './input/keys.ts';
import { wsnLoadC } from './links/notes.ts';
import { rrStart } from './links/route-update.ts';
import { start } from './list/refresh.ts';
import { followPage } from './marking/layer.ts';
import { C, F } from './state.ts';

function init(config: WiringConfig): void {
  Object.assign(C, config);
  texts.speak(applyLanguageAndTheme(C).language);
  document.title = t('Wire one by one');
  F.loc = textOf(C.loc);
  F.aid = numberOf(C.archiverId);
  recallSwitches();
  layout();
  paintScreen();

  watchGestures();
  addEventListener('resize', () => layout() && paintScreen());
  const bars = new ResizeObserver(insets);
  bars.observe($('hd'));
  bars.observe($('bar'));
  keepGuideButtonAbove($('bar'));
  $('app').addEventListener('click', onClick);
  document.addEventListener('keydown', onKey);
  void start();
}

// Before the drawing's listeners: it frames the wire in the room that head and bar leave.
on('wireShown', paintScreen);
on('wireShown', showWire);
on('rowsChanged', paintSoon);
on('rowsChanged', dnPaint);
on('orderChanged', paintSoon);
on('orderChanged', ahead);
on('pathsRead', remark);
on('sourceChanged', forgetDrawing);
on('statusChanged', paintSoon);
on('drawingChanged', paintSoon);
on('drawingChanged', followPage);
on('panelsRead', paintSource);
on('panelsRead', () => void (F.loaded && wsnLoadC()));
on('listRead', (first) => {
  rrStart();
  if (!first) return;
  void wsnLoadC();
  askGroupOnce();
});

window.__varoBack = onBack;
window.VaroBridge.onInit(init);
