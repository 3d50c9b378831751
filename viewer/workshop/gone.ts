// Tells that what the user had open is not in the source now in use, so the screen shows something else. People mark in
// rhythm, without looking: the message covers the screen until it is tapped, and lies far from the keys that mark.
import './gone.css';
import { takeBack } from '../bridge/back.ts';
import { html, nothing, render } from '../kit/markup.ts';
import { guardOpening } from '../kit/second-taps.ts';
import type { Texts } from '../kit/texts.ts';

/**
 * Answers the function that shows the message over `screen`, or takes it away: it gets the sentence, null for none, and
 * the name of what is shown now. `onRead` is called when the message was tapped.
 */
export function createGoneMessage(screen: HTMLElement, t: Texts['t'], onRead: () => void) {
  const layer = Object.assign(document.createElement('div'), { className: 'sheet-layer gone', hidden: true });
  screen.append(layer);
  let releaseBack = () => {};

  /** Enter marks, too. So no key reaches the screen, and none but the space bar on the message's button closes it. */
  function holdKeys(event: KeyboardEvent) {
    const target = event.target as Element;
    // The source strip's sheet lies above the message, outside the screen.
    const isAbove = target !== document.body && !screen.contains(target);
    if (layer.hidden || isAbove || event.key === 'Tab') return;
    event.stopImmediatePropagation();
    const isOnButton = target.matches('button') && layer.contains(target);
    if (event.key === 'Enter' || (event.key === ' ' && !isOnButton)) event.preventDefault();
  }
  addEventListener('keydown', holdKeys, true);

  return (sentence: string | null, now?: string | null): void => {
    const opens = layer.hidden && sentence !== null;
    layer.hidden = sentence === null;
    if (layer.hidden) releaseBack();
    render(
      sentence === null
        ? nothing
        : html`<div class="state card" role="alertdialog" aria-modal="true" tabindex="-1" aria-label=${sentence} @click=${onRead}>
            <b>⚠ ${sentence}</b>
            ${now ? html`<p>${t('Now shown: %n', { n: now })}</p>` : nothing}
            <button class="key main"><span class="word">${t('Continue')}</span></button>
          </div>`,
      layer,
    );
    if (!opens) return;
    // Back would change what lies under the message, or leave the screen before it was read.
    releaseBack = takeBack(() => {});
    guardOpening(layer);
    (layer.firstElementChild as HTMLElement).focus({ preventScroll: true });
  };
}
