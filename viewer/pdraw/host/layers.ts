// What windows, questions and the More sheet have in common: an element over the page, in the language's direction.
import { render, type TemplateResult } from '../../kit/markup.ts';
import { changedUnderFinger, guardOpening } from '../../kit/second-taps.ts';
import { raiseToasts } from '../../kit/toast.ts';
import { direction } from './texts.ts';

/** A new element that holds the content. It is not yet in the page. */
export function createLayer(tag: 'div' | 'section', className: string, content: TemplateResult): HTMLElement {
  const layer = Object.assign(document.createElement(tag), {
    className,
    dir: direction(),
  });
  render(content, layer);
  return layer;
}

/** By layer: where the focus was before. */
const openers = new WeakMap<HTMLElement, Element | null>();

/** Puts a layer on the page with the focus in it, so that keys do not go on to what lies behind. */
export function showLayer(layer: HTMLElement, parent: HTMLElement): void {
  const target = layer.querySelector<HTMLElement>('.sheet') ?? layer;
  openers.set(layer, document.activeElement);
  parent.append(layer);
  guardOpening(layer);
  target.tabIndex = -1;
  target.focus({ preventScroll: true });
}

/** Gives the focus back, but not to a field: that would raise the keyboard. */
export function removeLayer(layer: HTMLElement): void {
  const opener = openers.get(layer);
  layer.remove();
  changedUnderFinger();
  raiseToasts(document.querySelector('.sheet-layer') !== null);
  if (
    document.activeElement === document.body &&
    opener instanceof HTMLElement &&
    !opener.matches('input, textarea')
  )
    opener.focus({ preventScroll: true });
}

/** Shows a bottom sheet on a dimmed page. A tap beside it calls `dismiss`. */
export function showSheet(sheet: TemplateResult, dismiss: () => void): HTMLElement {
  const layer = createLayer('div', 'sheet-layer', sheet);
  layer.addEventListener('click', ({ target }) => {
    if (target === layer) dismiss();
  });
  showLayer(layer, document.body);
  raiseToasts(true);
  return layer;
}

/** Runs the tool's callback. What it throws is logged: the page's own bookkeeping must go on. */
export function runLogged(label: string, callback?: (() => void) | null): void {
  try {
    callback?.();
  } catch (failure) {
    window.VaroBridge.log(`${label}: ${failure}`);
  }
}
