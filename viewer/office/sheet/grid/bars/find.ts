// Find and replace: a bar above the cells, which stay in sight and can be used meanwhile.
import { icon } from '../../../../kit/icons.ts';
import { html, nothing, render, type TemplateResult } from '../../../../kit/markup.ts';
import { toast } from '../../../base/page.ts';
import { t } from '../../../base/texts.ts';
import { findAll, type Hit, type Query, replaceIn } from '../../model/commands/find.ts';
import { rangeOf } from '../../model/ranges.ts';
import { focusCells, perform } from '../input/actions.ts';
import { finishTyping } from '../input/typing.ts';
import { type Grid, goTo, type Popup } from '../state.ts';
import { addPopup, element, keepFocus } from './backdrop.ts';
import { barIcon } from './icons.ts';
import { buttonBox, type Entry, openMenu } from './menu.ts';

/** After the last letter or change. */
const SEARCH_MS = 200;

/**
 * The keys are the names of the flags in the query: `options` reads and switches them by these
 * names.
 */
const OPTIONS = {
  matchCase: 'Match case',
  wholeCell: 'Whole cell only',
  inFormulas: 'Look in formulas',
  allSheets: 'All sheets',
};

/**
 * Without `pressed` the attribute is left out, so a plain button is not announced as a switch.
 */
const key = (
  label: string,
  picture: TemplateResult,
  onTap: (event: Event) => void,
  { pressed, repeats }: { pressed?: boolean; repeats?: boolean } = {},
) =>
  html`<button class="key bare icon-only" aria-label=${label} title=${label} aria-pressed=${pressed ?? nothing}
    ?data-repeats=${repeats} @click=${onTap}>${picture}</button>`;

/**
 * Keeps a query and the hits last found for it. Whatever may change the hits sets `known` to null,
 * and the next use of `hits`, usually by a paint, searches again. `searchSoon` delays that paint,
 * so a run of letters or changes costs one search. The object outlives its popup: text, options
 * and replacement are still there when the bar is opened again.
 */
export class FindBar {
  private readonly grid: Grid;
  private readonly bar = element('find-bar');
  private readonly query: Query & { allSheets?: boolean } = { text: '' };
  private replacement = '';
  private replacing = false;
  /** Null when they have to be looked for again. */
  private known: Hit[] | null = null;
  /**
   * Null while the bar is closed; `paint` and `searchSoon` go by it.
   */
  private popup: Popup | null = null;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(grid: Grid) {
    this.grid = grid;
    keepFocus(this.bar);
    // Changes from the book or the view only refresh the count. With `true` the selection would
    // jump while somebody works in the cells.
    grid.events.on('changed', () => this.searchSoon(false));
    // A search through all sheets has the same hits on whichever sheet is shown, so they are kept.
    grid.events.on('sheetShown', () => this.query.allSheets || this.searchSoon(false));
    grid.book.listenToView(() => this.searchSoon(false));
    // Another active cell changes the place among the hits, not the hits. While they are unknown
    // nothing is painted here.
    grid.events.on('selected', () => this.known && this.paint());
    grid.view.events.on('laidOut', () => this.keepInSight());
  }

  /**
   * Also called while the bar is open, by "Replace…": the popup is then kept and only the second
   * row is added.
   */
  open(replacing: boolean): void {
    const { grid, bar } = this;
    this.replacing = grid.editable && replacing;
    this.popup ??= addPopup(grid, false, () => {
      this.popup = null;
      // A search still waiting would otherwise run after the bar is gone.
      clearTimeout(this.timer);
      grid.root.classList.remove('finding');
      bar.remove();
      focusCells(grid);
    });
    grid.root.classList.add('finding');
    if (!bar.isConnected) grid.root.insertBefore(bar, grid.root.querySelector('.formula, .cells'));
    this.known = null;
    // The first paint creates the input that is looked up next, and it needs `popup` to be set
    // already.
    this.paint();
    const field = bar.querySelector('input')!;
    field.focus({ preventScroll: true });
    field.select();
  }

  /**
   * Searches only when `known` is null. Sheets with `hide` at 1 are left out of a search through
   * all sheets.
   */
  private get hits(): Hit[] {
    const { book } = this.grid;
    const sheets = this.query.allSheets ? book.sheets().filter(({ hide }) => hide !== 1) : [book.active];
    this.known ??= findAll(book, sheets, this.query);
    return this.known;
  }

  /** Negative for a hit before the active cell, 0 for one on it. */
  private fromActive({ sheet, r, c }: Hit): number {
    const { book, selection } = this.grid;
    const sheets = book.sheets();
    // Tabs are compared first, then rows, then columns, each only if the one before gives 0. With
    // C5 active, a hit in A5 of the same sheet gives 0, 0 and then -2, so it lies before.
    const tabs = sheets.findIndex(({ index }) => index === sheet) - sheets.indexOf(book.active);
    return tabs || r - selection.active.r || c - selection.active.c;
  }

  /**
   * -1 when the active cell is no hit.
   */
  private get current(): number {
    return this.hits.findIndex((hit) => this.fromActive(hit) === 0);
  }

  /** When the keyboard has come up over the cell that was found. */
  private keepInSight(): void {
    const { selection, view } = this.grid;
    // `known` is tested first because `current` would otherwise start a search at every layout.
    if (this.known && this.bar.contains(document.activeElement) && this.current >= 0)
      requestAnimationFrame(() => view.reveal(rangeOf(selection.active.r, selection.active.c)));
  }

  /**
   * Each call starts the wait anew. `going` also moves to a hit, except while somebody types in a
   * cell, since `go` would end that typing.
   */
  private searchSoon(going: boolean): void {
    this.known = null;
    clearTimeout(this.timer);
    if (this.popup)
      this.timer = setTimeout(() => (going && !this.grid.typing ? this.go(0) : this.paint()), SEARCH_MS);
  }

  /** To the next hit or the one before, round the end; with 0 the active cell itself may be it. */
  private go(by: -1 | 0 | 1): void {
    clearTimeout(this.timer);
    // Ends the typing before the hits are read, and stays put when that cannot be done.
    if (!finishTyping(this.grid)) return;
    // Reversed in a copy, since `reverse` works in place and would turn the order of `known`
    // round.
    const hits = by < 0 ? [...this.hits].reverse() : this.hits;
    // Relies on hits in the order of sheets, rows and columns. With 1 a hit must lie at least one
    // step after the active cell; with 0 the cell itself will do. When none fits, the first of the
    // list is taken, which in the reversed copy is the last hit.
    const hit =
      hits.find((one) => (by < 0 ? this.fromActive(one) < 0 : this.fromActive(one) >= by)) ?? hits[0];
    if (hit) goTo(this.grid, hit.sheet, rangeOf(hit.r, hit.c));
    this.paint();
  }

  /** Answers how many cells changed; null when it was refused, or when one that had to stay was the only one. */
  private replace(hits: readonly Hit[]): number | null {
    let [count, kept] = [0, 0];
    const isDone = perform(this.grid, ({ book }) => {
      const { edits, ...counts } = replaceIn(book, hits, this.query, this.replacement);
      // The counts are carried out of the callback, as `perform` takes only the edits from it.
      ({ count, kept } = counts);
      return edits;
    });
    if (!isDone || kept === 0) return isDone ? count : null;
    const several =
      'Cells changed: %n. Left as they were, because they would be no numbers or dates any more: %k.';
    toast(
      hits.length === 1
        ? t('Not replaced, because the result is no number or date.')
        : t(several, { n: count, k: kept }),
      'warn',
    );
    // Null keeps `replaceAll` from showing a second message over this one, and `replaceOne` from
    // moving on.
    return null;
  }

  /** Only a cell that is selected is changed: from elsewhere this goes to the next hit first. */
  private replaceOne(): void {
    // With the active cell on no hit the index is -1, which gives `undefined`, so nothing is
    // replaced and the search goes on.
    const hit = this.hits[this.current];
    if (!hit || this.replace([hit]) !== null) this.go(1);
  }

  private replaceAll(): void {
    const count = this.replace(this.hits);
    if (count !== null) toast(count > 0 ? t('Cells changed: %n', { n: count }) : t('Nothing was replaced.'));
  }

  private options(): Entry[] {
    return (Object.keys(OPTIONS) as (keyof typeof OPTIONS)[]).map((name) => ({
      label: t(OPTIONS[name]),
      checked: !!this.query[name],
      after: 'stay',
      // The menu stays open, so several options can be switched in a row. A flag not set before
      // counts as off.
      run: () => {
        this.query[name] = !this.query[name];
        this.searchSoon(true);
      },
    }));
  }

  /** Past the buttons that stand between the two fields. */
  private tabToOtherField(event: KeyboardEvent): void {
    // The find field comes first and the replace field second. In the one already reached, Tab
    // keeps its usual effect and leads on to the buttons.
    const other = this.bar.querySelectorAll('input')[event.shiftKey ? 0 : 1];
    if (other === event.target) return;
    event.preventDefault();
    other.focus({ preventScroll: true });
    other.select();
  }

  private field(label: string, value: string, take: (text: string) => void, enter: (back: boolean) => void) {
    const onKey = (event: KeyboardEvent) => {
      // Only with both rows shown is there a second field to go to.
      if (event.key === 'Tab' && this.replacing) return this.tabToOtherField(event);
      if (event.key !== 'Enter' || event.isComposing) return;
      event.preventDefault();
      enter(event.shiftKey);
    };
    return html`<input class="search" placeholder=${label} aria-label=${label} .value=${value} dir="auto"
      autocomplete="off" autocapitalize="off" spellcheck="false" enterkeyhint="search"
      @input=${({ target }: Event) => take((target as HTMLInputElement).value)} @keydown=${onKey}>`;
  }

  private findRow() {
    // Reading `hits` here is what starts a search when a paint finds none known.
    const { query, hits, current } = this;
    const take = (text: string) => {
      query.text = text;
      this.searchSoon(true);
    };
    const offersReplace = this.grid.editable && !this.replacing;
    const replace = { label: t('Replace…'), run: () => this.open(true) };
    // Looks for the boolean `true`, so a search for the word "true" does not light the button.
    const hasOptions = Object.values(query).includes(true);
    const openOptions = (event: Event) =>
      openMenu(this.grid, buttonBox(event), () => [...this.options(), offersReplace && replace]);
    // The count reads "3/12" on the third of twelve hits, "12" when the active cell is none of
    // them, and nothing without a search text.
    return html`<div>
      <span class="find-field">
        ${this.field(t('Find'), query.text, take, (back) => this.go(back ? -1 : 1))}
        <output>${query.text ? `${current < 0 ? '' : `${current + 1}/`}${hits.length}` : ''}</output>
      </span>
      ${key(t('Previous'), icon('up'), () => this.go(-1), { repeats: true })}
      ${key(t('Next'), icon('down'), () => this.go(1), { repeats: true })}
      ${key(t('Search options'), barIcon('sliders-horizontal'), openOptions, { pressed: hasOptions })}
      ${key(t('Close'), icon('close'), () => this.popup?.close())}
    </div>`;
  }

  private replaceRow() {
    // The replacement has no influence on the hits, so no new search is needed.
    const take = (text: string) => {
      this.replacement = text;
    };
    return html`<div>
      ${this.field(t('Replace with'), this.replacement, take, () => this.replaceOne())}
      <button class="key slim" @click=${() => this.replaceOne()}>${t('Replace')}</button>
      <button class="key slim" aria-label=${t('Replace all')} @click=${() => this.replaceAll()}>${t('All')}</button>
    </div>`;
  }

  /**
   * Without a popup nothing is rendered, so listeners that fire after closing do not start a
   * search.
   */
  private paint(): void {
    if (this.popup) render([this.findRow(), this.replacing ? this.replaceRow() : nothing], this.bar);
  }
}
