// The jump list: searches the filter's wires and goes to one.
import './sheets.css';
import { html, nothing } from '../../kit/markup.ts';
import type { WireRow } from '../../wires/record.ts';
import { haptic } from '../base/app.ts';
import { sheet } from '../base/page.ts';
import { t } from '../base/texts.ts';
import { clBadge, num, swatch } from '../list/badges.ts';
import { endsLine } from '../list/ends.ts';
import { fltRows } from '../list/filter.ts';
import { select } from '../list/stepping.ts';
import { F } from '../state.ts';

/**
 * Caps the buttons built at each keystroke. Wires beyond it are reached by typing more.
 */
const MOST_LISTED = 400;

function found(typed: string): WireRow[] {
  const query = typed.trim().toUpperCase();
  // The fields are joined by spaces into one text, so a query may run across them: "12 x1" finds
  // wire 12 whose source begins with X1. Both sides are in capitals, so case does not matter.
  const matches = (row: WireRow) =>
    [row.n, row.f, row.t, endsLine(row)].join(' ').toUpperCase().includes(query);
  // The cut comes after the search, so a match far down the list is still found. An empty query
  // lists the filter's wires from the start.
  return (query ? fltRows().filter(matches) : fltRows()).slice(0, MOST_LISTED);
}

/** By key: the list may have been read again under the open sheet. */
function jump({ k }: WireRow): void {
  // A key that has left the list gives undefined: the sheet closes and the current wire stays.
  // Index 0 is a valid wire, so the test must be for undefined and not for a falsy value.
  const i = F.index.get(k);
  sheet.close();
  if (i === undefined) return;
  haptic();
  select(i);
}

function listRow(row: WireRow) {
  // Counts on every listed row having its key in F.index. F.pos starts at zero, so a wire without
  // a number at position 0 is shown as #1.
  const i = F.index.get(row.k)!;
  return html`<button class="jump ${row.d ? 'done' : ''}" data-i=${i} aria-current=${i === F.i} @click=${() => jump(row)}>
    <b class="sleeve cut">${row.n ? num(row.n) : `#${F.pos[i] + 1}`}</b>
    <span class="what">
      <span class="cut"><bdi dir="ltr">${endsLine(row)}</bdi></span>
      <small class="cut sub">${swatch(row.c)} ${clBadge(row)}</small>
    </span>
    ${row.d ? html`<span class="ticked">✓</span>` : nothing}
  </button>`;
}

export function pick(): void {
  // Lives as long as this call, so each newly opened list starts with an empty search.
  let typed = '';
  function onInput({ target }: Event) {
    typed = (target as HTMLInputElement).value;
    sheet.paint();
    // A new search starts at the top, or the first matches could lie above the visible part.
    (target as HTMLElement).closest('.in')!.scrollTop = 0;
  }
  sheet.open({
    kind: 'pick',
    tall: true,
    view() {
      const rows = found(typed);
      const hint = t('Wire number, device…');
      return {
        title: t('Jump to another wire of this panel'),
        body: html`<div class="pinned">
            <input class="search" type="search" inputmode="search" dir="ltr" placeholder=${hint} aria-label=${hint} @input=${onInput}>
          </div>
          <div>${rows.length > 0 ? rows.map(listRow) : html`<p class="state">${t('No match.')}</p>`}</div>`,
      };
    },
    // Brings the current wire to the middle: a row 40 high at offset 900 in a list 400 high
    // scrolls to 900 - 180 = 720. When the current wire is not listed, the list stays at its top.
    onOpen(element) {
      const list = element.querySelector<HTMLElement>('.in')!;
      const row = list.querySelector<HTMLElement>('[aria-current="true"]');
      // Not `scrollIntoView`: the sheet is still sliding in, and that would scroll the page after it.
      if (row) list.scrollTop = row.offsetTop - (list.clientHeight - row.offsetHeight) / 2;
    },
  });
}
