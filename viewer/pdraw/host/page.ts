// The drawing page inside the app: builds the host object, opens the drawing window, answers Back, and tells the app
// when the tool is finished.

import { b64ToBytes } from '../../kit/base64.ts';
import { noVerdict } from '../../kit/failure.ts';
import { esc, render } from '../../kit/markup.ts';
import { loadPdfWriter } from '../../kit/pdf-writer.ts';
import type { DrawingConfig } from '../actions.ts';
import { closeFloating } from '../base/floating.ts';
import type { Host } from '../base/host.ts';
import { type IconName, smallIcon } from '../base/icons.ts';
import { changeErrText } from '../base/texts.ts';
import { api, call } from './api.ts';
import { confirm, dismissQuestion } from './question.ts';
import { t, texts } from './texts.ts';
import { toast } from './toasts.ts';
import { createWindowStack } from './windows.ts';

/** A drawing was saved or published, or the panel's lines were changed. */
let changed = false;

/**
 * Runs when the last window has closed. The app hears whether anything was changed before the page
 * is closed.
 */
const windows = createWindowStack(document.getElementById('windows') ?? document.body, () => {
  void call('done', { changed });
  window.VaroBridge.close();
});

/**
 * Nothing is shown on success. Without a verdict the answer is replaced by null, so its own error
 * text does not reach the message.
 */
function showRefusal(answer: { ok: boolean }): void {
  if (!answer.ok) toast(changeErrText({ lang: texts.language }, noVerdict(answer) ? null : answer), 'err');
}

export function download(bytes: Uint8Array, name?: string, mime?: string): void {
  call('file', { name: name || 'drawing', mime: mime || 'application/octet-stream' }, { file: bytes }).then(
    showRefusal,
  );
}

function iconMarkup(name: string): string {
  // The tool wants icons as strings, so the template is rendered into an element outside the page
  // and read back. Comments in the markup are stripped.
  const holder = document.createElement('div');
  render(smallIcon(name as IconName), holder);
  return holder.innerHTML.replace(/<!--.*?-->/g, '');
}

function createHost(config: DrawingConfig): Host {
  return {
    lang: texts.language,
    phone: false,
    // Hands the English text back unchanged. The page's own texts go through the imported `t`.
    t: (english) => english,
    esc,
    icon: iconMarkup,
    toast,
    api,
    docWindow: windows.open,
    confirm,
    loadPdfLib: loadPdfWriter,
    setDirty: (dirty) => window.VaroBridge.setDirty(dirty),
    pdfView(base64, name, title) {
      call('pdf', { name: name || 'drawing.pdf', title: title || '' }, { file: b64ToBytes(base64) }).then(
        showRefusal,
      );
    },
    logo: 'varo-logo-drawing.jpg',
    canOrvelEdit: () => Boolean(config.can_orvel_edit),
    orvelEditorState: () => ({ open: false, dirty: false, other_dirty: false }),
    dsCan: () => false,
    onDrawingChanged(orvel_id, drawing) {
      // Stays set until the page ends, so `done` reports the change as well. Without a drawing the
      // id is sent as 0.
      changed = true;
      void call('changed', { orvel_id, drawing_id: drawing?.id || 0 });
    },
    onPanelOrvelChanged() {
      changed = true;
      void call('changed', { orvel: 1 });
    },
  };
}

const isFilledList = (value: unknown) => Array.isArray(value) && value.length > 0;

function windowOptions(config: DrawingConfig) {
  const { orvel_id, name, orvel_ids, queue, variant, drawing_id, web_project_id, dead_front } = config;
  // Spreading `false`, `undefined` or 0 adds no key, so an option without a value is absent from
  // the object. `dead_front` is tested by its type, because `false` is a value that has to get
  // through.
  return {
    orvel_id,
    name: name || '',
    ...(isFilledList(orvel_ids) && { orvel_ids }),
    ...(isFilledList(queue) && { queue }),
    ...(variant && { variant: String(variant) }),
    ...(drawing_id && { drawing_id }),
    ...(web_project_id && { web_project_id }),
    ...(typeof dead_front === 'boolean' && { dead_front }),
  };
}

export function start(given?: DrawingConfig | null): void {
  const config = given ?? {};
  // The language comes first: the texts below depend on it, and `createHost` copies it. Anything
  // but `ar` means English.
  texts.speak(config.lang === 'ar' ? 'ar' : 'en');
  document.documentElement.lang = texts.language;
  const [boot, bootText] = ['boot', 'bootText'].map((id) => document.getElementById(id)!);
  bootText.textContent = t('Loading the drawing tool…');
  // Leaves the start screen in place with the message on it. Only a successful start removes it.
  const fail = (reason: string) => {
    window.VaroBridge.log(reason);
    boot.classList.add('wrong');
    bootText.textContent = t('The drawing tool could not start.');
  };

  const PD = window.VaroPanelDraw;
  if (!PD?.open || !PD.edit) {
    fail('VaroPanelDraw missing');
    return;
  }
  try {
    PD.open(createHost(config), windowOptions(config));
    // `open` must have made its window by the time it returns, as the phone layer is attached to
    // the first one in the list. If there is none, nothing is attached and the start still counts
    // as successful.
    const [first] = windows.list;
    if (window.PdPhone) window.PdPhone.attach(first, texts.language);
    else first?.el.classList.add('pdr-phone');
    boot.remove();
  } catch (failure) {
    // Also catches a failure while the phone layer is attached. A window that is already open
    // stays.
    fail(`PD.open: ${(failure as Error)?.stack || failure}`);
  }
}

/** A sub-menu stands after its menu. The editor notices by itself that the element has gone. */
function closeContextMenu(): boolean {
  // The last menu in the document goes first, so with a sub-menu open one Back closes just that.
  // The result tells `back` whether there was a menu at all.
  const menu = [...document.querySelectorAll('.pdr-ctx')].at(-1);
  menu?.remove();
  return menu !== undefined;
}

function closeLastWindow(): boolean {
  // The list keeps the order of opening, whichever window was brought to the front.
  const last = windows.list.at(-1);
  last?.close();
  return last !== undefined;
}

/** What Back closes, in this order. Closing the drawing window ends the page. */
const BACK = [
  dismissQuestion,
  () => window.PdPhone?.back(),
  closeContextMenu,
  () => closeFloating(windows.list.at(-1)?.el),
  closeLastWindow,
];

/**
 * Stops at the first step that closed something, so one Back closes one thing. Without a phone
 * layer its step yields `undefined` and the next one is tried. False means that nothing was open.
 */
export const back = () => BACK.some((close) => close());
