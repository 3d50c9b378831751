// What the open drawing is called: the variant pill in the bar, and the head of the side panel.
import { drawn, html, nothing } from '../../../kit/markup.ts';
import { unlessItThrows } from '../../base/host.ts';
import { inSentence, isArabic } from '../../base/texts.ts';
import { own } from '../../base/values.ts';
import { nextSlot } from '../../drawing/slots.ts';
import { vkLabel } from '../../model/variants.ts';
import type { ShellState } from '../state.ts';
import { chipHtml, chipOf } from './chip.ts';

/** A variant's label: the server's, else one built from its key. */
export function vkLab(S: Pick<ShellState, 'vkLabels' | 'host' | 'trNames'>, key: string): string {
  return own(S.vkLabels, key) || vkLabel(key, isArabic(S.host), S.trNames);
}

/** Such as "ABB · #1 ★ · For approval". */
export function pillText(S: ShellState): string {
  const slot = S.asNew || !S.drawingId ? nextSlot(S) : S.slot;
  const place = slot < 0 ? '' : ` · ${inSentence(S.host, `#${slot + 1}`)}`;
  return `${vkLab(S, S.variant)}${place}${S.isDefault ? ' ★' : ''}${S.title && ` · ${S.title}`}`;
}

export function pillHtml(S: ShellState) {
  if (!S.data) return nothing;
  const text = pillText(S);
  if (S.phone) return html`<span class="pdr-pill"><bdi class="cut">${text}</bdi></span>`;
  const tip = `${S.T('Variant')}: ${text}\n${S.T('Choose another material or transformation for this drawing')}`;
  return html`<button class="pdr-pill" data-pd="vmenu" aria-haspopup="dialog" aria-expanded=${Boolean(S.els.vpop)} title=${tip}><bdi class="cut">${text}</bdi> ▾</button>`;
}

/** The host's own markup, where it knows the same status. */
function statusChip(S: ShellState): string {
  const { host } = S;
  const id = S.orvelId();
  const key = chipOf(S, id);
  return unlessItThrows(() => host.stateOf?.(id) === key && host.chipHtml?.(id)) || chipHtml(host, key);
}

/** As text: the editor shows it above its Properties. */
export function sideHeadHtml(S: ShellState): string {
  if (!S.data) return '';
  const { T, dirty } = S;
  const { updated_at: time, updated_by_name: name } = S.data.drawing ?? {};
  const by = name ? drawn` ${T('by')} <bdi>${name}</bdi>` : null;
  return [
    drawn`<div class="pdr-side-head"><p>${T('Status')}: `,
    statusChip(S),
    drawn`${dirty && drawn` · <span class="pdr-unsaved">${T('Unsaved changes')}</span>`}</p>`,
    drawn`<p>${T('Variant: %1', pillText(S))}</p>`,
    time ? drawn`<p>${T('Last saved')}: <bdi dir="ltr">${time}</bdi>${by}</p>` : '',
    '</div>',
  ].join('');
}
