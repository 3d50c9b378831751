// The box in which parts are found by their tag.

import { html, nothing, render, repeat } from '../../kit/markup.ts';
import type { ModelPart } from '../../scene/record.ts';
import { el } from '../base/elements.ts';
import { closeFind, closeLayers } from '../base/overlays.ts';
import { kindWord } from '../base/parts.ts';
import { icon, t } from '../base/texts.ts';
import { toast } from '../base/toast.ts';
import { isRemoved } from '../base/visibility.ts';
import { hideCard } from '../parts/card.ts';
import { S } from '../state.ts';
import { findParts } from './search.ts';

/** Nobody scrolls further; more of the tag finds it sooner. */
const MOST = 40;

const suggestion = ({ id, tag, desc, kind }: ModelPart) => html`<button data-obj=${id}>
  ${tag ? html`<b class="tag">${tag}</b>` : html`<b>${kindWord(kind)}</b>`}<span class="cut" dir="auto">${desc || kindWord(kind)}</span></button>`;

function results(search: string) {
  if (!search.trim()) return nothing;
  const parts = S.view?.list ?? [];
  // Customers are told nothing of parts that were taken out of their 3D.
  const known = S.staffUi ? parts : parts.filter(({ id }) => !isRemoved(id));
  const found = findParts(known, search, S.pns);
  if (!found.length) return html`<p class="sub">${t('No part matches.')}</p>`;
  return html`${repeat(found.slice(0, MOST), ({ id }) => id, suggestion)}${
    found.length > MOST
      ? html`<p class="sub">${t('%n more — type more of the tag.', { n: found.length - MOST })}</p>`
      : nothing
  }`;
}

/** The search box with what it finds. */
export function paintFind(search: string): void {
  const words = t('Find a tag…');
  render(
    html`<div class="row">${icon('search')}<input id="q" type="search" enterkeyhint="search" autocomplete="off"
        autocapitalize="off" spellcheck="false" placeholder=${words} aria-label=${words}>
      <button class="key bare icon-only" data-act="find-close" aria-label=${t('Close')}>${icon('x')}</button></div>
    <div class="found" role="status">${results(search)}</div>`,
    el('find'),
  );
}

/** Brings an open search up to date with the parts that can be found. */
export function refreshFind(): void {
  const typed = document.getElementById('q') as HTMLInputElement | null;
  if (typed) paintFind(typed.value);
}

/** Opens the search with the keyboard, or closes it. A notice would lie over what is typed. */
export function openFind(): void {
  if (closeFind()) return;
  hideCard();
  closeLayers();
  toast('');
  paintFind('');
  el('find').hidden = false;
  document.getElementById('q')!.focus({ preventScroll: true });
}
