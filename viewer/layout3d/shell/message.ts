// The message card in the middle of the stage: loading, an error, nothing to show, or a view that was lost.
import { clamp } from '../../kit/geometry.ts';
import { html, nothing, render, type TemplateResult } from '../../kit/markup.ts';
import { S } from '../state.ts';
import { syncChrome } from './chrome.ts';
import { el } from './elements.ts';
import { icon, t } from './texts.ts';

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
