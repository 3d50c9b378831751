// What the screen tells without being asked: toasts, hints, and what stands in place of the pages.
import { html, nothing, render } from '../../kit/markup.ts';
import { createToast } from '../../kit/toast.ts';
import { ic, t } from './texts.ts';

/** Each message has a place of its own, which the screen puts where it belongs. */
function place(className: string): HTMLElement {
  const element = document.createElement('div');
  element.className = className;
  return element;
}

export const toastPlace = place('toast-place bottom');

/** One message above the action bar, for 3200 ms unless told otherwise; an empty text hides it. */
export const toast = createToast(toastPlace, () => 3200);

/** Hints and the restored chip, one under the other. */
export const chipsPlace = place('chips');

const HINT_MS = 2800;
const HINT_FADES_MS = 300;
const RESTORED_MS = 12_000;

const chips = { hint: '', fading: false, restored: 0 };
let hintTimer: ReturnType<typeof setTimeout> | undefined;
let restoredTimer: ReturnType<typeof setTimeout> | undefined;

function paintChips(): void {
  const { hint, fading, restored } = chips;
  render(
    html`${
      restored
        ? html`<div class="pill restored" role="status">
            <span>${t('%n marks restored', { n: restored })}</span>
            <button class="key bare" data-do="restored-clear">${t('Clear')}</button>
            <button class="key bare icon-only" data-do="restored-close" aria-label=${t('Close')}>${ic('close', 18)}</button>
          </div>`
        : nothing
    }${hint ? html`<div class="pill hint ${fading ? 'fading' : ''}" role="status">${hint}</div>` : nothing}`,
    chipsPlace,
  );
}

/** A short line over the drawing in place of the one before; an empty text takes it away. */
export function hint(text: string): void {
  clearTimeout(hintTimer);
  Object.assign(chips, { hint: text, fading: false });
  paintChips();
  if (!text) return;
  hintTimer = setTimeout(() => {
    chips.fading = true;
    paintChips();
    hintTimer = setTimeout(hint, HINT_FADES_MS, '');
  }, HINT_MS);
}

/** Tells how many marks came back from the device, and offers to clear them. */
export function restoredChip(n: number): void {
  clearTimeout(restoredTimer);
  chips.restored = n;
  paintChips();
  if (n) restoredTimer = setTimeout(dropRestChip, RESTORED_MS);
}

export const dropRestChip = (): void => restoredChip(0);

/** Over the place where the pages are. */
export const statePlace = place('over-pages');

/** What stands in place of the pages: nothing, a ring, an error with a way to try again, or that there is none. */
export function showState(
  kind: '' | 'loading' | 'error' | 'none',
  text = t('This document is unavailable.'),
): void {
  statePlace.hidden = kind === '';
  const what = {
    '': nothing,
    loading: html`<div class="state waits" role="status"><i class="ring"></i><b>${t('Loading…')}</b></div>`,
    error: html`<div class="state wrong" role="alert">${ic('warn', 34)}<b>${text}</b>
      <button class="key main" data-do="retry">${ic('refresh', 20)}<span class="word">${t('Try again')}</span></button></div>`,
    none: html`<div class="state">${ic('page', 34)}<b>${t('No document')}</b></div>`,
  };
  render(what[kind], statePlace);
}
