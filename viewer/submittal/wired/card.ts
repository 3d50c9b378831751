// The card of a tapped wire, or of the few that a tap may have meant. It floats over the drawing and can be moved.

import { html, nothing, render, repeat } from '../../kit/markup.ts';
import { colourCode, swatchFill } from '../../wires/colours.ts';
import { doneAt, u69, wireEnd } from '../../wires/names.ts';
import type { WireRow } from '../../wires/record.ts';
import { call } from '../base/app.ts';
import { AR_ONE_WIRED } from '../base/arabic.ts';
import { ui } from '../base/elements.ts';
import { toast } from '../base/messages.ts';
import { errText, ic, t, texts } from '../base/texts.ts';
import type { WiresHit } from '../gestures/handlers.ts';
import { cfg } from '../state.ts';
import { cardWidth, dragged, type Grip, placed } from './card-place.ts';
import { type WiredPage, WS } from './state.ts';

/** Over the drawing and the bars, under the sheets. */
const place = document.createElement('div');
place.className = 'wire-card card';
place.setAttribute('role', 'dialog');
place.hidden = true;

/** How far below the top of the drawing the card opens: under what floats there. */
const BELOW = 56;

/** Opens the card for wires of a page, clear of them; keys that the page does not know are left out. */
export function wswCard(page: WiredPage, keys: readonly string[], about?: WiresHit['about']): void {
  const known = keys.filter((k) => page.byK.has(k));
  if (!known.length) return;
  wswCardClose();
  WS.card = { page, keys: known };
  if (!place.isConnected) document.body.append(place);
  place.hidden = false;
  paintCard();
  placeCard(about);
}

/** Puts the open card where a new one opens: also after the device was turned, which may have left it outside. */
export function placeCard(about?: WiresHit['about']): void {
  if (!WS.card) return;
  place.removeAttribute('style');
  place.style.width = `${cardWidth(innerWidth)}px`;
  const from = ui.viewer.getBoundingClientRect().top + BELOW;
  const window = { width: innerWidth, height: innerHeight };
  const { top, maxHeight, left } = placed(place.getBoundingClientRect(), from, window, about);
  Object.assign(place.style, { left: `${left}px`, top: `${top}px`, maxHeight: `${maxHeight}px` });
}

export function wswCardClose(): void {
  WS.card = null;
  place.hidden = true;
  render(nothing, place);
}

/** Brings the open card up to date. */
export function paintCard(): void {
  if (!WS.card) return;
  const { page, keys } = WS.card;
  const rows = keys.map((k) => page.byK.get(k)!);
  const [{ n }] = rows;
  const title = rows.length > 1 ? t('Which wire?') : n ? t('Wire %n', { n }) : t('Connection');
  place.setAttribute('aria-label', title);
  render(
    html`<header title=${t('Drag to move this card')} @pointerdown=${grab} @pointermove=${drag} @pointerup=${drop}
        @pointercancel=${drop}>
        <h2>${title}</h2>
        <button class="key bare icon-only" aria-label=${t('Close')} @click=${wswCardClose}>${ic('close', 20)}</button>
      </header>
      <div class="in">${repeat(
        rows,
        (row) => row.k,
        (row) => wire(page, row),
      )}</div>
      <footer><button class="key" title=${t('Close this card')} @click=${wswCardClose}><span class="word">${t('Close')}</span></button></footer>`,
    place,
  );
}

const NONE = '—';

function wire({ panels }: WiredPage, row: WireRow) {
  const { n, c, s, d, by, loc = '', k } = row;
  const fact = (name: string, value: unknown) => html`<dt>${t(name)}</dt><dd>${value}</dd>`;
  const ends = `${wireEnd(row, 'f') || NONE} → ${wireEnd(row, 't') || NONE}`;
  const tip = !n
    ? t('This connection has no wire number')
    : u69(n)
      ? t('Underlined: it reads differently upside down')
      : nothing;
  const wired = texts.language === 'ar' ? AR_ONE_WIRED : 'Wired';
  return html`<section>
    <span class="chip ${d ? 'go' : ''}">${d ? html`${ic('check', 14)}${wired}` : t('Not wired yet')}</span>
    <dl class="facts">
      ${fact('Wire', html`<b class="ltr ${n ? 'sleeve' : ''} ${u69(n) ? 'upside' : ''}" title=${tip}>${n || NONE}</b>`)}
      ${fact(
        'Colour',
        html`${c ? html`<i class="swatch" style="--c:${swatchFill(c)}"></i> <span class="ltr">${colourCode(c)}</span>` : NONE}${
          s ? html` · <span class="ltr">${s} mm²</span>` : nothing
        }`,
      )}
      ${fact('FROM → TO', html`<span class="ltr">${ends}</span>`)}
      ${fact('Panel', html`<span dir="auto">${panels[loc] || loc || NONE}</span>`)}
      ${
        d
          ? html`${fact('Wired by', html`<span dir="auto">${by || NONE}</span>`)}${fact('When', html`<span class="ltr">${doneAt(row) || NONE}</span>`)}`
          : nothing
      }
    </dl>
    ${
      cfg.wired?.canOpen && loc
        ? html`<button class="key outline" title=${t('Open Wire one by one at this wire (the submittal stays open)')}
            @click=${() => wswOpenOne(k)}>${ic('external', 18)}<span class="word">${t('Open in Wire one by one')}</span></button>`
        : nothing
    }
  </section>`;
}

/** Opens Wire one by one at a wire of the open card, on top of this screen. */
async function wswOpenOne(k: string): Promise<void> {
  const row = WS.card?.page.byK.get(k);
  if (!row || !cfg.wired?.canOpen) return;
  wswCardClose();
  const answer = await call('open_wiring', { loc: row.loc ?? '', k });
  if (!answer.ok) toast(errText(answer, 'Wire one by one could not be opened.'), 'err', 4000);
}

/** The pointer that holds the card, and where. */
let grip: Grip | null = null;

function grab(event: PointerEvent): void {
  if ((event.target as Element).closest('button')) return;
  const { left, top, width, height } = place.getBoundingClientRect();
  grip = { id: event.pointerId, x: event.clientX - left, y: event.clientY - top, width, height };
  (event.currentTarget as Element).setPointerCapture(event.pointerId);
}

function drag(event: PointerEvent): void {
  if (grip?.id !== event.pointerId) return;
  const { left, top } = dragged(
    grip,
    { x: event.clientX, y: event.clientY },
    { width: innerWidth, height: innerHeight },
  );
  Object.assign(place.style, { left: `${left}px`, top: `${top}px` });
}

function drop(event: PointerEvent): void {
  if (grip?.id === event.pointerId) grip = null;
}
