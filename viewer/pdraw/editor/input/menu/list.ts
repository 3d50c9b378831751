// The element of a menu or a sub-menu: its markup, its place on the screen, and its rows.
import { html, nothing, render } from '../../../../kit/markup.ts';
import { directionOf, isArabic } from '../../../base/texts.ts';
import { icon } from '../../icons.ts';
import { isEntry, type MenuEntry, type MenuList, type MenuRow } from '../../menu-rows.ts';
import { withAngles } from '../../properties/rows.ts';
import type { Editor } from '../../state.ts';
import { type Place, placeCalc, placeSubCalc, within } from './placing.ts';

function entryMarkup(entry: MenuEntry, index: number, rtl: boolean, withReason: boolean) {
  const { label, kbd, enabled, reason, danger, ltr, sub } = entry;
  const hint = kbd ? html`<kbd dir="ltr">${kbd}</kbd>` : nothing;
  return html`<button type="button" role="menuitem" tabindex="-1" data-i=${index}
    class=${danger ? 'stop-word' : nothing}
    title=${reason || nothing}
    aria-disabled=${enabled ? nothing : 'true'}
    aria-haspopup=${sub ? 'menu' : nothing}
    aria-expanded=${sub ? 'false' : nothing}
  >${icon(entry.icon)}<span>${ltr ? html`<bdi dir="ltr">${label}</bdi>` : withAngles(label)}</span>${
    withReason && reason ? html`<small>${reason}</small>` : nothing
  }${sub ? html`<kbd aria-hidden="true">${rtl ? '◂' : '▸'}</kbd>` : hint}</button>`;
}

/** A new menu at the end of the page, not yet placed. `withReasons` writes them under the greyed rows. */
export function showList({ host }: Editor, items: MenuRow[], withReasons: boolean): MenuList {
  const el = Object.assign(document.createElement('div'), {
    className: 'varo-orvel pdr-ctx',
    dir: directionOf(host),
    tabIndex: -1,
  });
  el.setAttribute('role', 'menu');
  const rows = items.map((row, index) => {
    if (isEntry(row)) return entryMarkup(row, index, isArabic(host), withReasons);
    return 'sep' in row ? html`<hr role="separator" />` : html`<p role="presentation">${row.label}</p>`;
  });
  render(rows, el);
  document.body.append(el);
  return { el, items };
}

/** The entries' buttons, greyed ones too. */
export const rowsOf = ({ el }: MenuList) => [...el.querySelectorAll<HTMLElement>('[data-i]')];

/** The entry's button that holds the target. */
export function rowAt(list: MenuList, target: EventTarget | null): HTMLElement | undefined {
  return rowsOf(list).find((row) => row.contains(target as Node | null));
}

export const entryOf = ({ items }: MenuList, row: HTMLElement) => items[Number(row.dataset.i)] as MenuEntry;

export const focus = (element?: HTMLElement | null) => element?.focus({ preventScroll: true });

function put(el: HTMLElement, placeFor: (w: number, h: number, vw: number, vh: number) => Place): void {
  const { clientWidth, clientHeight } = document.documentElement;
  Object.assign(el.style, { position: 'fixed', left: '0', top: '0' });
  const { left, top } = placeFor(
    el.offsetWidth,
    el.offsetHeight,
    innerWidth || clientWidth,
    (innerHeight || clientHeight) - (window.__varoKbPx ?? 0),
  );
  Object.assign(el.style, { left: `${left}px`, top: `${top}px` });
}

/** Places an element as a menu at a client point. */
export function placeAt({ host }: Editor, el: HTMLElement, x: number, y: number): void {
  put(el, (w, h, vw, vh) => placeCalc(w, h, x, y, vw, vh, isArabic(host)));
}

export function placeBeside({ host }: Editor, el: HTMLElement, row: HTMLElement): void {
  put(el, (w, h, vw, vh) => placeSubCalc(w, h, row.getBoundingClientRect(), vw, vh, isArabic(host)));
}

/** Where another menu stood. One that has grown shifts just enough to fit, and does not flip to the other side. */
export function placeOver({ host }: Editor, el: HTMLElement, was: DOMRect): void {
  put(el, (w, h, vw, vh) => ({
    left: within(isArabic(host) ? was.right - w : was.left, w, vw),
    top: within(was.top, h, vh),
  }));
}
