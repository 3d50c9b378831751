// What lies over the stage and in what it hides the rest: the search box, the sheet and the message card.

import { clamp } from '../../kit/geometry.ts';
import { html, nothing, render, type TemplateResult } from '../../kit/markup.ts';
import { changedUnderFinger } from '../../kit/second-taps.ts';
import { emit } from '../events.ts';
import { S } from '../state.ts';
import { el } from './elements.ts';
import { icon, t } from './texts.ts';

/** Closes the sheet over the stage, whatever it shows. False when none was open. */
export function closeLayers(): boolean {
  const sheet = el('layers');
  if (sheet.hidden) return false;
  sheet.hidden = true;
  S.sheet = '';
  emit('sheetClosed');
  return true;
}

/** Closes the search box and drops what was typed; the keyboard goes with it. False when it was not open. */
export function closeFind(): boolean {
  const box = el('find');
  if (box.hidden) return false;
  if (box.contains(document.activeElement)) (document.activeElement as HTMLElement).blur();
  box.hidden = true;
  render(nothing, box);
  return true;
}

/** Brings everything that lies over the stage in step with the model and with the message that may cover it. */
export function syncChrome(): void {
  const onStage = S.cur !== null && S.view !== null && !S.view.lost;
  const clear = onStage && S.msgKind === null;
  const { classList } = el('app');
  classList.toggle('busy', onStage && !clear);
  classList.toggle('l3-nomeas', !clear);
  // Browsers draw a broken picture in place of lost graphics.
  classList.toggle('no-graphics', S.view?.lost === true);
  // The capture bar takes the place of both.
  el('tools').hidden = el('views').hidden = !clear || S.cap !== null;
  el('labels').hidden = !clear || !S.tags;
  el('amps').hidden = !clear || el('amps').childElementCount === 0;
  if (!clear) {
    el('card').hidden = true;
    S.card = null;
    closeLayers();
    closeFind();
    S.meas?.closeMenu();
  }
  emit('chrome', clear);
}

// The message card in the middle of the stage: loading, an error, nothing to show, or a view that was lost.

type Kind = NonNullable<typeof S.msgKind>;

/** Shows a message over the stage in place of the one before. */
export function msgShow(kind: Kind, markup: TemplateResult): void {
  const card = el('msg');
  render(markup, card);
  card.className = `card ${kind}`;
  card.hidden = false;
  S.msgKind = kind;
  syncChrome();
}

export function msgHide(): void {
  const card = el('msg');
  card.hidden = true;
  render(nothing, card);
  S.msgKind = null;
  syncChrome();
  changedUnderFinger();
}

/** Tells what is being waited for, and how far it is when a percent is known. */
export function progress(text: string, percent?: number | null): void {
  const known = typeof percent === 'number' && Number.isFinite(percent);
  const done = known ? clamp(percent, 0, 100) : 0;
  msgShow(
    'progress',
    html`<div class="state" role="status"><i class="ring"></i><span>${text}</span>
      <div class="progress tall ${known ? '' : 'unknown'}" style="--done:${done}%"><i></i></div>
      <small class="ltr">${known ? `${Math.round(done)} %` : nothing}</small></div>`,
  );
}

/** Tells what went wrong, with a way to try again where there is one. The detail stays as the server wrote it. */
export function showError(text: string, retry?: (() => void) | null, detail?: string): void {
  S.lastRetry = retry ?? null;
  msgShow(
    'err',
    html`<div class="state wrong" role="alert">${icon('alert', 'big')}<b>${text}</b>
      ${detail ? html`<small class="ltr">${detail}</small>` : nothing}
      ${retry ? html`<button class="key main" data-act="retry">${icon('refresh')}<span class="word">${t('Try again')}</span></button>` : nothing}
    </div>`,
  );
}
