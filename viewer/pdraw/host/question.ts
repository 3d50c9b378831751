// The one yes-or-no question of the page.
import { html } from '../../kit/markup.ts';
import type { QuestionOptions } from '../base/host.ts';
import { removeLayer, runLogged, showSheet } from './layers.ts';
import { t } from './texts.ts';

/**
 * Null means that nothing is asked. The options stay beside the layer, so whoever takes the
 * question away can still tell its asker.
 */
let open: { layer: HTMLElement; options: QuestionOptions } | null = null;

/** Takes the open question away, and answers what it was asked with. */
function remove(): QuestionOptions | undefined {
  const options = open?.options;
  if (open) removeLayer(open.layer);
  open = null;
  return options;
}

export function confirm(message: string, onYes: () => void, options: QuestionOptions = {}): void {
  // A question that is still open gets `onReplaced`, not `onNo`: the user never answered it.
  remove()?.onReplaced?.();
  const answer = (label: string, action?: () => void) => () => {
    // The question goes before its action runs, so an action may ask the next one without having
    // it taken away again.
    remove();
    runLogged(label, action);
  };
  const no = answer('confirm no', options.onNo);
  const title = options.title || t('Draw panel');
  const sheet = html`<div class="sheet" role="alertdialog" aria-modal="true" aria-label=${title}>
    <header><h2>${title}</h2></header>
    <div class="in"><p class="pdr-question">${message}</p></div>
    <footer>
      <button class="key" @click=${no}>${options.no || t('No')}</button>
      <button class="key ${options.danger ? 'stop' : 'main'}" @click=${answer('confirm yes', onYes)}>${options.yes || t('Yes')}</button>
    </footer>
  </div>`;
  open = { layer: showSheet(sheet, options.unasked ? () => {} : no), options };
}

/** Back answers No. False when nothing was asked. */
export function dismissQuestion(): boolean {
  const options = remove();
  runLogged('back no', options?.onNo);
  // `confirm` defaults its options to an empty object, so undefined here can only mean that no
  // question was open, even if the open one had no `onNo`.
  return options !== undefined;
}
