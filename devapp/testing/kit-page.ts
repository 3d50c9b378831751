// The page that kit.browser.test.ts looks at: a sheet layer, a toast and the kit to play with.
import '../../viewer/kit/theme.css';
import { html } from '../../viewer/kit/markup.ts';
import { ask } from '../../viewer/kit/question.ts';
import {
  changedUnderFinger,
  guardOpening,
  guardSecondTaps,
  letRepeat,
  zoomByDoubleTap,
} from '../../viewer/kit/second-taps.ts';
import { createSheet, type SheetRecord } from '../../viewer/kit/sheet.ts';
import { createToast } from '../../viewer/kit/toast.ts';

function place(className = ''): HTMLElement {
  const element = document.createElement('div');
  element.className = className;
  document.body.append(element);
  return element;
}

guardSecondTaps(window);

const log: string[] = [];
const rules = { t: (text: string) => text, log: (line: string) => log.push(line) };

const kit = {
  log,
  html,
  ask,
  letRepeat,
  changedUnderFinger,
  guardOpening,
  zoomByDoubleTap,
  sheet: createSheet(place(), rules),
  toast: createToast(place('toast-place bottom'), () => 3000),
  /** A sheet with a field, a locked field and a button that counts its taps in the log. */
  record: (kind: string, more: Partial<SheetRecord> = {}): SheetRecord => ({
    kind,
    focus: 'textarea',
    view: () => ({
      title: kind,
      body: html`<textarea rows="3">typed</textarea><input data-lock disabled />`,
      foot: html`<button class="key main" @click=${() => log.push(`tap ${kind}`)}>Done</button>`,
    }),
    onClose: () => log.push(`closed ${kind}`),
    ...more,
  }),
};

declare global {
  interface Window {
    kit: typeof kit;
  }
}
window.kit = kit;
