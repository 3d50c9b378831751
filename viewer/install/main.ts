// Install one by one: the next item, where it goes, done. The folders, each importing only those below it:
//
//   input/      the tables of clicks, keys, Back and the app's pushes
//   bars/       the layout, the head, the filter bar, the tabs, the bottom bar and the jump list
//   drawing/    the item's wiring page with the team marks, or its card
//   position/   the item on its plate or door with dimensions; the measured plate
//   model/      the item in 3D
//   notes/      the item's notes
//   queue/      Installed and Undo on their way to the server; the panels installed together
//   list/       the panels and their items: loading, polling, stepping
//   base/       texts, elements, toast, sheet, storage, calls to the app
import '../kit/theme.css';
import './base/page.css';
import { applyLanguageAndTheme } from '../kit/start.ts';
import type { InstallConfig } from './actions.ts';
import { num } from './base/numbers.ts';
import { recallPreferences } from './base/preferences.ts';
import { closeSheet } from './base/sheet.ts';
import { t, texts } from './base/texts.ts';
import { on } from './events.ts';
import { poll, pollWhole, start } from './list/loading.ts';
import { C, F } from './state.ts';

/** The app's push can come late or not at all. */
const POLL_MS = 30_000;

function init(config: InstallConfig): void {
  Object.assign(C, config, {
    me: String(config.me ?? ''),
    eid: num(config.eid),
    tech: !!config.tech,
    view: !!config.view,
  });
  texts.speak(applyLanguageAndTheme(C).language);
  document.title = [t('Install one by one'), C.title].filter(Boolean).join(' — ');
  F.pending = num(C.pending);
  recallPreferences();

  void start(String(C.loc ?? ''), String(C.k ?? ''));
  setInterval(poll, POLL_MS, false);
}

on('jumping', closeSheet);
on('waitingSent', pollWhole);

window.VaroBridge.onInit(init);
