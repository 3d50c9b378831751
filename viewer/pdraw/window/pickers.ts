// The window's two floating lists, each with a search field: the panels of the queue, and the symbols to add.
import { html, nothing, render, type TemplateResult } from '../../kit/markup.ts';
import { guardOpening } from '../../kit/second-taps.ts';
import { closeOnBack } from '../base/floating.ts';
import type { Placement } from '../base/layout.ts';
import type { SymbolLibrary, SymbolRecord } from '../base/symbol.ts';
import { directionOf, isArabic } from '../base/texts.ts';
import { str } from '../base/values.ts';
import { renderSVG } from '../output/svg.ts';
import { flatten } from '../primitives/flatten.ts';
import { edCall } from './editor-calls.ts';
import type { Queue, ShellState } from './state.ts';
import { chipOf, chipText } from './status/chip.ts';
import { paintFoot } from './status/foot.ts';

/**
 * Applied after the search, so a symbol beyond the first 80 matches is still reached by typing
 * more of its key or name.
 */
const MOST_SYMBOLS = 80;

interface Picker {
  name: string;
  head: string;
  placeholder: string;
  /** The rows for a search text, which is trimmed and in lower case. */
  rows(search: string, close: () => void): TemplateResult[];
}

/** True when it was open. */
function closePicker(S: ShellState, name: string): boolean {
  const open = S.win.el.querySelector(`[data-pick="${name}"]`);
  open?.remove();
  return open !== null;
}

/**
 * The list is painted once with an empty search before it is attached, then again on each input
 * event. The root element stays the same and only its content is rendered anew, with the caller's
 * rows called each time, so they can read state that has changed since the opening.
 */
function openPicker(S: ShellState, { name, head, placeholder, rows }: Picker): void {
  const el = Object.assign(document.createElement('div'), {
    className: 'pdr-pick',
    dir: directionOf(S.host),
  });
  el.dataset.pick = name;
  const close = () => el.remove();
  closeOnBack(el, close);
  const paint = (search: string) =>
    render(
      html`<header>
          <b>${head}</b>
          <button class="key bare icon-only" title=${S.T('Close this list')} aria-label=${S.T('Close')} @click=${close}>✕</button>
        </header>
        <input class="search" placeholder=${placeholder} aria-label=${placeholder} autocomplete="off">
        <div class="pdr-list">${rows(search.trim().toLowerCase(), close)}</div>`,
      el,
    );
  paint('');
  // Looked up once, after the first paint: the listener and the later focus depend on repaints
  // keeping this same input element, which also keeps the typed text and the caret.
  const field = el.querySelector('input')!;
  field.addEventListener('input', () => {
    paint(field.value);
    // A new search gives other rows, and the old scroll position could hide the first of them.
    el.querySelector('.pdr-list')?.scrollTo(0, 0);
  });
  S.win.el.append(el);
  // This works only once the element is in the document, as a detached one has no layout to
  // scroll. Only the queue's rows carry the mark; without one nothing scrolls.
  el.querySelector('[aria-current="true"]')?.scrollIntoView({ block: 'start' });
  setTimeout(() => field.focus(), 30);
  // It lies over the button that opened it.
  guardOpening(el);
}

/** Places in the queue. */
export function matchingPanels({ ids, qnames }: Pick<Queue, 'ids' | 'qnames'>, search: string): number[] {
  // Gives indexes into the queue, not panel ids: with ids 40 and 41, a search for "#41" gives [1].
  // An empty search matches every place, and a panel without an entry in qnames is still found by
  // its number. The search must be in lower case already, as only the panel's text is lowered
  // here.
  return [...ids.keys()].filter((place) => {
    const { name, type, form } = qnames[ids[place]] ?? {};
    return [name, `#${ids[place]}`, type, form].map(str).join(' ').toLowerCase().includes(search);
  });
}

/** Opens the list of the queued panels, or closes it. */
export function queuePicker(S: ShellState, goTo: (place: number) => void): void {
  // The same button opens and closes the list, so a second press ends here.
  if (closePicker(S, 'queue')) return;
  const row = (place: number, close: () => void) => {
    const id = S.ids[place];
    const { name, type } = S.qnames[id] ?? {};
    const chip = chipOf(S, id);
    const choose = () => {
      close();
      goTo(place);
    };
    return html`<button aria-current=${place === S.idx} title=${S.T('Open this panel')} @click=${choose}>
      <span class="what">
        <span class="cut"><b>${place + 1}. <bdi>${str(name) || `Orvel ${id}`}</bdi></b> <small><bdi dir="ltr">#${id}</bdi>${type ? html` · <bdi>${str(type)}</bdi>` : nothing}</small></span>
        <span class="pdr-chip pdr-chip-${chip}">${chipText(S.host, chip)}</span>
      </span>
    </button>`;
  };
  openPicker(S, {
    name: 'queue',
    head: S.T('Panels in this queue'),
    placeholder: S.T('Search panels'),
    rows: (search, close) => matchingPanels(S, search).map((place) => row(place, close)),
  });
}

export function matchingSymbols(lib: SymbolLibrary, tab: string, search: string): SymbolRecord[] {
  // Devices and annotations are offered on every tab. The third kind depends on it: "front" on the
  // front tab, "infra" on any other.
  const kinds = ['device', 'annot', tab === 'front' ? 'front' : 'infra'];
  return lib.all
    .filter(({ kind, brand }) => kinds.includes(kind) && (!brand || brand === lib.brand))
    .filter(({ key, name, name_ar }) => [key, name, name_ar].join(' ').toLowerCase().includes(search))
    .slice(0, MOST_SYMBOLS);
}

function preview(symbol: SymbolRecord): string {
  const { w, h } = symbol;
  const attrs = { TAG: 'Q1', RATING: '32A', NAME: 'NAME' };
  const prims = flatten(
    { pid: '', x: 0, y: 0, w, h, rot: 0, attrs } as Partial<Placement> as Placement,
    symbol,
  );
  // The line scale follows the longer side, as large and small symbols share the same 42 px box:
  // 120 × 60 gives 2, 30 × 30 gives 0.5.
  return renderSVG({ w, h, prims, lwScale: Math.max(w, h) / 60 }, { width: 42, height: 42 });
}

export function addPicker(S: ShellState): void {
  closePicker(S, 'add');
  // Read at the opening, so the rows keep to this library and tab while the list is open.
  const { lib, tab } = S;
  const row = (symbol: SymbolRecord, close: () => void) => {
    const choose = () => {
      close();
      // The list outlives a load, during which there is nothing to add to.
      if (S.view) edCall(S, 'addSymbol', symbol.key);
      paintFoot(S);
    };
    return html`<button title=${S.T('Add this symbol to the view')} @click=${choose}>
      <span class="pdr-preview" dir="ltr" .innerHTML=${preview(symbol)}></span>
      <span class="what"><b dir="ltr">${symbol.key}</b><small class="cut">${(isArabic(S.host) && symbol.name_ar) || symbol.name}</small></span>
    </button>`;
  };
  openPicker(S, {
    name: 'add',
    head: S.T('Pick a symbol to add to this view.'),
    placeholder: S.T('Search symbols'),
    rows: (search, close) => matchingSymbols(lib, tab, search).map((symbol) => row(symbol, close)),
  });
}
