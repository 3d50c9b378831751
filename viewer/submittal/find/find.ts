// Find in the document: its state, the bar, the search page by page, and the hits on the pages.
import './find.css';
import { type Box, boxAround, clamp } from '../../kit/geometry.ts';
import { type Drawn, drawn, html, render } from '../../kit/markup.ts';
import { ltr } from '../../kit/texts.ts';
import { r2 } from '../../marks/geometry.ts';
import { ui } from '../base/elements.ts';
import { ic, t } from '../base/texts.ts';
import { emit, on } from '../events.ts';
import { drawUnderMarks, paintPage } from '../marking/paint.ts';
import { scrollToRect } from '../marking/scroll-to-mark.ts';
import { layOutAt, layout } from '../pages/navigation.ts';
import { getPdfPage } from '../pages/pdf-pages.ts';
import { cfg, pages, S, type ViewerPage } from '../state.ts';
import {
  type FoldedText,
  findIndex,
  findMatches,
  findRegex,
  grownTo,
  hitBox,
  type Match,
  matchRects,
  type Rect,
  type Run,
  tokensOf,
  wholeHit,
} from './matching.ts';
import { inReadingOrder } from './reading-order.ts';

/** A place of the document where a term was found. */
export interface Hit {
  /** From 1. */
  page: number;
  rects: Rect[];
}

interface FindState {
  /** The find bar is shown. */
  open: boolean;
  /** The query the hits belong to, as typed; '' for no search. */
  q: string;
  /** Number of the running search; an older one stops at its next page. */
  seq: number;
  /** In the order they were found. */
  hits: Hit[];
  /** The hits of a page, as indexes of `hits`. */
  byPage: Map<number, number[]>;
  /** Index of the current hit, −1 for none. */
  cur: number;
  /** A search runs, and has read so many pages. */
  scanning: boolean;
  scanned: number;
  /** The search that follows a change of the field. */
  timer: ReturnType<typeof setTimeout> | undefined;
  /** Framed: the app asked for these hits, which get big red frames and are zoomed onto. */
  red: boolean;
  /** Only whole words count. */
  whole: boolean;
  /** The page where the search starts, from 0. */
  from: number;
  /** Several terms, each framed on the first page that holds it; else null. */
  terms: string[] | null;
}

/** The state of find in the document. */
export const F: FindState = {
  open: false,
  q: '',
  seq: 0,
  hits: [],
  byPage: new Map(),
  cur: -1,
  scanning: false,
  scanned: 0,
  timer: undefined,
  red: false,
  whole: false,
  from: 0,
  terms: null,
};

// The find bar under the top bar. It is painted from the state; what its buttons do is bound in input/.

/** Which hit is shown, how far the search is, or that there is none. */
function count(): string {
  if (!F.q) return '';
  if (F.hits.length) return ltr(`${F.cur + 1} / ${F.hits.length}${F.scanning ? '+' : ''}`);
  return F.scanning ? `${t('Searching…')} ${ltr(`${F.scanned}/${S.numPages}`)}` : t('No matches');
}

/** Paints the find bar. */
function paintFindUi(): void {
  const label = t('Find in document');
  const none = F.q !== '' && !F.scanning && F.hits.length === 0;
  const button = (command: string, name: string, icon: 'up' | 'down' | 'close', off = false) =>
    html`<button class="key bare icon-only" data-do=${command} aria-label=${t(name)} title=${t(name)} ?disabled=${off}>${ic(icon)}</button>`;
  ui.find.hidden = !F.open;
  render(
    html`<input class="search" type="search" dir="auto" placeholder=${label} aria-label=${label} autocomplete="off"
        autocapitalize="off" spellcheck="false" enterkeyhint="search">
      <span class="count ${none ? 'none' : ''}" role="status">${count()}</span>
      ${button('find-prev', 'Previous match', 'up', F.hits.length < 2)}${button('find-next', 'Next match', 'down', F.hits.length < 2)}
      ${button('find-close', 'Close', 'close')}`,
    ui.find,
  );
}

/** The field of the find bar. */
const findField = (): HTMLInputElement => ui.find.querySelector('input')!;

/** What the found words of a page look like, as text for its marks layer; they lie under the marks. */
function highlights(page: ViewerPage): string {
  const hits = F.q ? (F.byPage.get(page.n) ?? []) : [];
  const look = (i: number) => {
    if (F.red && (F.terms || i === F.cur)) return framed(F.hits[i], i === F.cur);
    return i === F.cur ? outlined(F.hits[i], page.scale) : filled(F.hits[i]);
  };
  return hits.map(look).join('');
}

function framed({ rects }: Hit, current: boolean): Drawn {
  const [left, top, right, bottom] = hitBox(rects);
  const grow = Math.max(5, 0.7 * (bottom - top));
  return drawn`<rect x="${r2(left - grow)}" y="${r2(top - grow)}" width="${r2(right - left + 2 * grow)}" height="${r2(bottom - top + 2 * grow)}" rx="${r2(grow / 2)}" fill="#ffeb3b" fill-opacity=".55" stroke="#e53935" stroke-width="${current ? 4 : 3}" vector-effect="non-scaling-stroke"/>`;
}

function filled({ rects }: Hit): Drawn {
  return drawn`${rects.map(([x, y, w, h]) => drawn`<rect x="${x}" y="${y}" width="${w}" height="${h}" fill="#ffd400" fill-opacity=".4"/>`)}`;
}

/** The least width and height of the current hit in screen px: at fit width a drawing's words are 4 px high. */
const LEAST_HIT_PX = 24;

function outlined({ rects }: Hit, scale: number): Drawn {
  return drawn`${grownTo(rects, LEAST_HIT_PX / scale).map(
    ([left, top, right, bottom]) =>
      drawn`<rect x="${r2(left)}" y="${r2(top)}" width="${r2(right - left)}" height="${r2(bottom - top)}" fill="#ff8a00" fill-opacity=".5" stroke="#e65100" stroke-width="1.5" vector-effect="non-scaling-stroke"/>`,
  )}`;
}

// Brings the current hit into view.

/** How much of the screen's width a framed hit takes, and all framed hits of a page together. */
const SHARE = { one: 0.22, all: 0.8 };

/** Shows the current hit. */
function goHit(): void {
  const hit = F.hits[F.cur];
  const page = hit && pages[hit.page - 1];
  if (!page) return;
  const all = F.red && F.terms !== null;
  const shown = all ? F.byPage.get(page.n)!.map((i) => F.hits[i]) : [hit];
  const box = boxAround(shown.map(({ rects }) => hitBox(rects)))!;
  // The search may have read pages whose true size is not laid out yet.
  if (page.dimsChanged) layout();
  paintPage(page);
  if (F.red) zoomOnto(page, box, all ? SHARE.all : SHARE.one);
  scrollToRect(page, box);
}

/** Zooms so that a box in page units takes a share of the screen's width, between fit width and four times that. */
function zoomOnto(page: ViewerPage, [left, , right]: Box, share: number): void {
  const atFitWidth = Math.max(8, ((right - left) * page.scale) / S.zoom);
  const zoom = clamp((ui.viewer.clientWidth * share) / atFitWidth, 1, 4);
  if (Math.abs(zoom - S.zoom) < 0.05) return;
  layOutAt(zoom);
}

/** Goes to the next hit (1) or the one before (−1), from the last to the first and back. */
export function stepHit(direction: 1 | -1): void {
  const { length } = F.hits;
  if (!length) return;
  const before = F.hits[F.cur];
  F.cur = (F.cur + direction + length) % length;
  if (before && before.page !== F.hits[F.cur].page) paintPage(pages[before.page - 1]);
  goHit();
  paintFindUi();
}

/** The text of a page, ready to be searched. */
export interface PageText {
  ix: FoldedText;
  items: Run[];
}

/** A page's texts live as long as the page: until another document is opened. */
const read = new WeakMap<ViewerPage, PageText>();

/** The text index of a page, built at the first search that comes to it. */
async function textIndex(page: ViewerPage): Promise<PageText> {
  const known = read.get(page);
  if (known) return known;
  const pdf = await getPdfPage(page);
  const { items } = await pdf.getTextContent();
  // Line ends come as pieces with an empty text, and count; marked content has none at all.
  const pieces = inReadingOrder(items.filter((item) => 'str' in item));
  const text = {
    ix: findIndex(pieces),
    items: pieces.map(({ str, transform, width, dir }) => ({
      len: str.length,
      tr: transform ?? null,
      w: width ?? 0,
      rtl: dir === 'rtl',
    })),
  };
  read.set(page, text);
  return text;
}

// The search goes through the pages one by one and shows what it finds while it runs.

interface Term {
  tokens: string[];
  pattern: RegExp;
  /** Found: it is not looked for on later pages. */
  found: boolean;
}

function termOf(text: string): Term[] {
  const tokens = tokensOf(text);
  return tokens.length ? [{ tokens, pattern: findRegex(tokens), found: false }] : [];
}

/** Forgets all hits; a running search stops at its next page. The pages lose their highlights. */
function dropHits(): void {
  F.seq++;
  const marked = [...F.byPage.keys()];
  Object.assign(F, { hits: [], byPage: new Map(), cur: -1, scanning: false, scanned: 0 });
  for (const n of marked) if (pages[n - 1]) paintPage(pages[n - 1]);
}

/**
 * Searches the document for a query and shows the first hit; a query without words only takes the old hits away. With
 * `stayAt` the hit of that index becomes the current one, and the view stays where it is.
 */
async function runFind(query: string, stayAt?: number): Promise<void> {
  dropHits();
  const { seq } = F;
  const plain = termOf(query);
  F.q = plain.length && pages.length ? query : '';
  if (!F.q) return paintFindUi();

  const several = F.terms?.flatMap(termOf) ?? [];
  F.scanning = true;
  paintFindUi();
  const start = F.from > 0 && F.from < pages.length ? F.from : 0;
  for (let i = 0; i < pages.length; i++) {
    const page = pages[(start + i) % pages.length];
    // A page that cannot be read holds nothing to find.
    const text = await textIndex(page).catch(() => null);
    if (seq !== F.seq) return;
    if (text) keep(page, text, several.length ? eachOnce(text, several) : inText(text, plain[0], F.whole));
    F.scanned = i + 1;
    if (F.byPage.has(page.n)) paintPage(page);
    if (F.cur < 0 && F.hits.length) {
      if (stayAt === undefined) {
        F.cur = 0;
        goHit();
      } else if (F.hits.length > stayAt || F.scanned === pages.length) {
        F.cur = Math.min(stayAt, F.hits.length - 1);
        paintPage(pages[F.hits[F.cur].page - 1]);
      }
    }
    paintFindUi();
    await new Promise((wake) => setTimeout(wake));
    if (seq !== F.seq) return;
  }
  F.scanning = false;
  paintFindUi();
}

function inText({ ix }: PageText, { pattern, tokens }: Term, whole: boolean): Match[] {
  const matches = findMatches(ix, pattern, tokens);
  return whole ? matches.filter((match) => wholeHit(ix, match)) : matches;
}

/** Each term counts on the first page that holds it. */
function eachOnce(text: PageText, terms: readonly Term[]): Match[] {
  return terms.flatMap((term) => {
    const matches = term.found ? [] : inText(text, term, true);
    if (matches.length) term.found = true;
    return matches;
  });
}

function keep(page: ViewerPage, { items }: PageText, matches: readonly Match[]): void {
  // A line that can be read in several ways comes several times.
  const kept = new Set<string>();
  for (const match of matches) {
    const rects = matchRects(items, page.vp!, match);
    const place = rects.length ? hitBox(rects).map(Math.round).join() : '';
    if (!place || kept.has(place)) continue;
    kept.add(place);
    F.byPage.set(page.n, [...(F.byPage.get(page.n) ?? []), F.hits.length]);
    F.hits.push({ page: page.n, rects });
  }
}

// What the find bar and the app's own questions do.

/** A change of the field is searched when it has rested for so long. */
const REST_MS = 300;

/** The user searches for something of their own: no frames, from the first page. */
function resetFraming(): void {
  clearTimeout(F.timer);
  Object.assign(F, { red: false, whole: false, from: 0, terms: null });
}

function showBar(open: boolean): void {
  F.open = open;
  paintFindUi();
  emit('countsChanged');
}

/** Opens the find bar, ready to type. */
export function openFind(): void {
  if (!S.doc) return;
  showBar(true);
  const field = findField();
  field.focus();
  field.select();
}

/** Closes the find bar and takes every highlight away. */
export function closeFind(): void {
  const field = findField();
  field.blur();
  field.value = '';
  resetFraming();
  void runFind('');
  showBar(false);
}

/** The field changed. */
function onType(): void {
  resetFraming();
  F.timer = setTimeout(() => runFind(findField().value), REST_MS);
}

/** Enter searches at once for what was typed; after that it steps through the hits. */
function onEnter(event: KeyboardEvent): void {
  if (event.key !== 'Enter') return;
  event.preventDefault();
  const { value } = findField();
  if (value === F.q) stepHit(event.shiftKey ? -1 : 1);
  else {
    clearTimeout(F.timer);
    void runFind(value);
  }
}

/** Frames what another screen asked to be shown, one term per line, from a page (from 1) on. */
function startFind(startPage: number): void {
  const terms = (cfg.find ?? '').split('\n').flatMap((term) => term.trim() || []);
  if (!terms.length || !S.doc) return;
  const query = terms.join(' · ');
  Object.assign(F, {
    red: true,
    whole: true,
    from: Math.max(0, startPage - 1),
    terms: terms.length > 1 ? terms : null,
  });
  showBar(true);
  findField().value = query;
  void runFind(query);
}

/** Joins find to the screen. Called once, when the screen has been built; the marks come first. */
export function bindFind(): void {
  drawUnderMarks(highlights);
  paintFindUi();
  ui.find.addEventListener('input', onType);
  ui.find.addEventListener('keydown', onEnter);
  let covered = 0;
  window.addEventListener('varokb', ({ detail }) => {
    if (detail > covered && document.activeElement === findField()) goHit();
    covered = detail;
  });
  /** The current hit when the last document was closed. */
  let was = 0;
  on('closed', () => {
    was = Math.max(0, F.cur);
    dropHits();
    paintFindUi();
  });
  on('pageRead', (page) => {
    if (F.byPage.has(page.n)) paintPage(page);
  });
  on('shown', (startPage, inPlace) => {
    if (inPlace) void runFind(findField().value, was);
    else startFind(startPage);
  });
}
