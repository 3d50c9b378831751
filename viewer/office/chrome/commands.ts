// What taps, keys and Back do.

import { letRepeat } from '../../kit/second-taps.ts';
import { saveFmt } from '../base/formats.ts';
import { $, toast } from '../base/page.ts';
import { closeSheet, sheetOpen } from '../base/sheet.ts';
import { paint } from '../events.ts';
import { LETTER_COMMANDS, ltrMenu } from '../letters/menu.ts';
import { ltrClose, ltrMustAsk } from '../letters/release.ts';
import { LIVE_COMMANDS } from '../live/menu.ts';
import { saveAsName, saveDocument, saveToFolder } from '../saving/saves.ts';
import { openWith, pdfPreview, shareAs, toPhone } from '../saving/sharing.ts';
import { lsZoom, ZOOM_STEP } from '../sheet/host.ts';
import { sheetTools } from '../sheet/tools.ts';
import { S } from '../state.ts';
import { closeEditorPopup } from '../word/edit/editor.ts';
import { closeFind } from '../word/view/find-box.ts';
import { openMenu } from './menu.ts';
import { setMode } from './mode.ts';
import { WORD_COMMANDS } from './word-commands.ts';

/** Save, as the head's button and the shortcut mean it. */
export function saveKey(): void {
  void (S.L ? LETTER_COMMANDS.lsave() : saveDocument());
}

/** Ctrl or Cmd with S, also on an Arabic keyboard. */
export function onKey(event: KeyboardEvent): void {
  const isS = /^[a-z]$/i.test(event.key) ? event.key.toLowerCase() === 's' : event.code === 'KeyS';
  if (!isS || event.altKey || !(event.ctrlKey || event.metaKey)) return;
  event.preventDefault();
  // What is being typed into a cell is a change too.
  void Promise.resolve(S.grid?.commit()).then(
    () => S.ready && (S.dirty || S.co) && !sheetOpen() && saveKey(),
  );
}

/** By the `data-a` of the tapped button, in the head, the bar, the failure view or a File menu. */
const COMMANDS: Record<string, () => unknown> = {
  close: () => (ltrMustAsk() ? ltrClose(S.L!) : window.VaroBridge.close()),
  menu: () => (S.L ? ltrMenu(S.L) : openMenu()),
  view: () => setMode('view'),
  edit: () => setMode('edit'),
  save: saveKey,
  saveas: saveAsName,
  tofolder: saveToFolder,
  share: () => shareAs(saveFmt()),
  sharepdf: () => shareAs('pdf'),
  phone: toPhone,
  pdf: pdfPreview,
  openwith: openWith,
  ...WORD_COMMANDS,
  ...LETTER_COMMANDS,
  ...LIVE_COMMANDS,
  xtools: sheetTools,
  lzin: () => lsZoom(S.lsZoom * ZOOM_STEP),
  lzout: () => lsZoom(S.lsZoom / ZOOM_STEP),
  lz100: () => lsZoom(1),
  warnoff() {
    S.warnOff = true;
    paint();
  },
};

letRepeat('data-a', 'zin', 'zout', 'lzin', 'lzout', 'fnext', 'fprev');

export function onClick(event: MouseEvent): void {
  const target = event.target as Element;
  if (target === $('scrim')) closeSheet(false);
  const { a: command = '', why } = target.closest<HTMLElement>('[data-a]')?.dataset ?? {};
  if (!Object.hasOwn(COMMANDS, command)) return;
  if (why && command !== 'close') toast(why, 'warn');
  else {
    // A keyboard reaches the buttons behind a sheet. That dismisses it, or a save would wait for its answer for ever.
    const behindSheet = sheetOpen() && !target.closest('#sheet');
    closeSheet(!behindSheet);
    if (!behindSheet) void COMMANDS[command]();
  }
}

/** The phone's Back key: true when something was closed, false when the app may leave the screen. */
export function onBack(): boolean {
  if (sheetOpen()) {
    closeSheet(false);
    return true;
  }
  if (closeEditorPopup() || closeFind()) return true;
  if (!ltrMustAsk()) return S.grid?.back() ?? false;
  void ltrClose(S.L!);
  return true;
}
