// The grid's menus. A submenu takes its parent's place, since a phone has no room for two.
import type { Box } from '../../../../codoc/grid.ts';
import { icon } from '../../../../kit/icons.ts';
import { html, keyed, nothing, render, type TemplateResult } from '../../../../kit/markup.ts';
import { isField } from '../input/actions.ts';
import type { Grid } from '../state.ts';
import { openLayer } from './backdrop.ts';
import { barIcon } from './icons.ts';
import { placeMenu } from './menu-position.ts';

export interface Item {
  label: string;
  picture?: TemplateResult;
  /** In grey, at the end of the line. */
  hint?: string;
  /** The label's CSS font family. */
  font?: string;
  checked?: boolean;
  disabled?: boolean;
  run?(): unknown;
  /** After `run` the menu is painted again, or its parent is, in place of being closed. */
  after?: 'stay' | 'back';
  submenu?: Entries;
}

/** Keys side by side. Only a "row" shows their labels. */
export interface Keys {
  keys: Item[];
  look: 'row' | 'pictures' | 'palette';
  /** They stand for places: what is on the left stands there in Arabic too. */
  placed?: boolean;
}

export const LINE = 'line';

/** False stands for an entry that is not offered now. */
export type Entry = Item | Keys | typeof LINE | false;
export type Entries = () => Entry[];

type Choose = (item: Item) => void;

const roleOf = ({ checked }: Item) => (checked === undefined ? 'menuitem' : 'menuitemcheckbox');

/** It stays under the finger and can do the same once more, as a switch cannot. */
const repeats = ({ after, checked }: Item) => after === 'stay' && checked === undefined;

const itemView = (item: Item, choose: Choose) =>
  html`<button role=${roleOf(item)} aria-checked=${item.checked ?? nothing} aria-haspopup=${item.submenu ? 'menu' : nothing}
    ?data-repeats=${repeats(item)} ?disabled=${item.disabled} @click=${() => choose(item)}>
    ${item.picture}<span class="words" style=${item.font ? `font-family:${item.font}` : nothing}><bdi>${item.label}</bdi></span>
    ${item.hint ? html`<small dir="auto">${item.hint}</small>` : nothing}
    ${item.submenu ? barIcon('chevron-right') : item.checked ? icon('check') : nothing}
  </button>`;

const keysView = ({ keys, look, placed }: Keys, choose: Choose) =>
  html`<div class="menu-keys as-${look}" role="group" dir=${placed ? 'ltr' : nothing}>${keys.map(
    (
      key,
    ) => html`<button role=${roleOf(key)} aria-checked=${key.checked ?? nothing} aria-label=${key.label} title=${key.label}
      ?disabled=${key.disabled} @click=${() => choose(key)}>${key.picture}${look === 'row' ? key.label : nothing}</button>`,
  )}</div>`;

function entryView(entry: Entry, choose: Choose) {
  if (!entry) return nothing;
  if (entry === LINE) return html`<hr>`;
  return 'keys' in entry ? keysView(entry, choose) : itemView(entry, choose);
}

const STEPS: Record<string, number | undefined> = { ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1 };

function moveFocus(panel: HTMLElement, event: KeyboardEvent): void {
  const isTurned =
    /Left|Right/.test(event.key) && getComputedStyle(event.target as Element).direction === 'rtl';
  const byArrow = (STEPS[event.key] ?? 0) * (isTurned ? -1 : 1);
  const step = event.key === 'Tab' ? (event.shiftKey ? -1 : 1) : byArrow;
  if (!step) return;
  event.preventDefault();
  const buttons = [...panel.querySelectorAll<HTMLElement>('button:enabled')];
  const at = buttons.indexOf(document.activeElement as HTMLElement);
  buttons.at(at < 0 ? Math.min(step, 0) : (at + step) % buttons.length)?.focus();
}

export const buttonBox = (event: Event): Box => (event.currentTarget as Element).getBoundingClientRect();

/** `anchor` is the button that opened it, or a point of the window as a box without a size. */
export function openMenu(grid: Grid, anchor: Box, entries: Entries): void {
  const resizes = new ResizeObserver(() => place());
  const { layer, panel, close } = openLayer(grid, 'grid-menu', () => resizes.disconnect());
  const pages: Item[] = [{ label: '', submenu: entries }];

  function place(): void {
    const { scrollTop } = panel;
    panel.style.maxHeight = '';
    const { left, top, height } = placeMenu(
      anchor,
      panel.getBoundingClientRect(),
      layer.getBoundingClientRect(),
    );
    Object.assign(panel.style, { left: `${left}px`, top: `${top}px`, maxHeight: `${height}px` });
    panel.scrollTop = scrollTop;
  }

  function paint(): void {
    const page = pages[pages.length - 1];
    const back: Entry[] = [{ label: page.label, picture: barIcon('chevron-left'), after: 'back' }, LINE];
    const views = [...(pages.length > 1 ? back : []), ...page.submenu!()].map((one) =>
      entryView(one, choose),
    );
    render(keyed(page, views), panel);
    place();
  }

  function showPage(): void {
    panel.scrollTop = 0;
    paint();
    panel.querySelector(':scope > [aria-checked="true"]')?.scrollIntoView({ block: 'nearest' });
    if (!isField(document.activeElement)) panel.focus({ preventScroll: true });
  }

  function choose(item: Item): void {
    if (!item.submenu && !item.after) close();
    item.run?.();
    if (item.submenu) pages.push(item);
    if (item.after === 'back') pages.pop();
    if (item.after === 'stay') paint();
    else if (item.submenu || item.after) showPage();
  }

  panel.setAttribute('role', 'menu');
  panel.addEventListener('keydown', (event) => moveFocus(panel, event));
  layer.addEventListener('click', (event) => event.target === layer && close());
  // A right click beside it goes on to what lies there, which opens its own menu.
  layer.addEventListener('pointerdown', (event) => event.target === layer && event.button === 2 && close());
  showPage();
  resizes.observe(layer);
}
