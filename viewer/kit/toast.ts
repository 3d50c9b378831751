// The toast: a short notice that goes by itself.
import { html, nothing, render } from './markup.ts';

/** Green, red, plain for a while longer, or a ring beside a text that stays until it is replaced. */
export type ToastKind = '' | 'ok' | 'err' | 'warn' | 'busy';

/** Shows a short notice in place of the one before; an empty text hides it. `ms` overrules the screen's own time. */
export type Toast = (text: string, kind?: ToastKind, ms?: number) => void;

const LOOKS: Record<ToastKind, string> = { '': '', ok: 'go', err: 'stop', warn: '', busy: '' };

/**
 * The screen's toast. It shows in `place`, an element with the class `toast-place` and `top` or `bottom`, and stays
 * for as many ms as `lasts` says. It never takes taps.
 */
export function createToast(place: HTMLElement, lasts: (text: string, kind: ToastKind) => number): Toast {
  let timer: ReturnType<typeof setTimeout> | undefined;
  place.setAttribute('role', 'status');

  function paint(text: string, kind: ToastKind) {
    const ring = kind === 'busy' ? html`<i class="ring"></i>` : nothing;
    render(text ? html`<div class="toast ${LOOKS[kind]}">${ring}<span>${text}</span></div>` : nothing, place);
  }

  return (text, kind = '', ms = lasts(text, kind)) => {
    clearTimeout(timer);
    paint(text, kind);
    if (text && kind !== 'busy') timer = setTimeout(paint, ms, '', '');
  };
}

/** While a sheet is open its screen's toasts show at the top edge: lower they would hide what it asks, and its buttons. */
export function raiseToasts(on: boolean): void {
  document.documentElement.classList.toggle('toasts-raised', on);
}
