// The Word / Excel screen: one document, workbook or numbered letter. The folders, each importing only those below it:
//
//   chrome/     the start, head, bar, File menu, and the tables of commands, keys and Back
//   letters/    numbered letters: opening, details, saving, sending, releasing
//   live/       live editing: joining and sharing a document, its strip, people, changes and versions
//   saving/     the three saves, sharing, the folder picker, new documents
//   word/       a Word document: its view and its editor
//   sheet/      a workbook: its file, its formulas and its grid
//   base/       texts, names, formats, reasons, the busy layer, sheets and questions, calls to the app
import '../kit/theme.css';
import './office.css';
import type { OfficeConfig } from './actions.ts';
import { $ } from './base/page.ts';
import { paintBar } from './chrome/bar.ts';
import { onBack, onClick, onKey, saveKey } from './chrome/commands.ts';
import { paintHead, paintWarn } from './chrome/head.ts';
import { configure, start } from './chrome/start.ts';
import { on, paint } from './events.ts';
import { paintDetails } from './letters/details.ts';
import { ltrPaintStrip } from './letters/head.ts';
import { onPush } from './live/session.ts';
import { coPaint } from './live/strip.ts';
import { refitDocx } from './word/view/zoom.ts';

const NARROW_PX = 560;

function layoutClass(): void {
  $('app').classList.toggle('narrow', innerWidth < NARROW_PX);
}

function onInit(config: OfficeConfig): void {
  configure(config);
  layoutClass();
  addEventListener('resize', layoutClass);
  addEventListener('resize', refitDocx);
  $('app').addEventListener('click', onClick);
  document.addEventListener('keydown', onKey, true);
  $('head').replaceChildren();
  paint();
  void start();
}

on('changed', paintHead);
on('changed', paintBar);
on('changed', paintWarn);
on('changed', coPaint);
on('changed', ltrPaintStrip);
on('changed', paintDetails);
on('saveKey', saveKey);

window.__varoBack = onBack;
window.__varoPush = onPush;
window.VaroBridge.onInit(onInit);
