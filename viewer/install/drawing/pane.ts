// What the drawing pane shows for the current item: its wiring page with the tag circled, a message, or its card.
import { latest } from '../../kit/latest.ts';
import { html, nothing, render, type TemplateResult } from '../../kit/markup.ts';
import { haptic } from '../../workshop/feedback.ts';
import type { PageAnswer } from '../../workshop/page-cache.ts';
import type { PagePicture } from '../../workshop/record.ts';
import { spin, tip } from '../base/controls.ts';
import { drawVisible, el } from '../base/elements.ts';
import { tagOf } from '../base/names.ts';
import { errOf, t } from '../base/texts.ts';
import { loadDet } from '../list/details.ts';
import { cur } from '../list/rows.ts';
import type { InstallRow } from '../record.ts';
import { F } from '../state.ts';
import { mechHtml } from './card.ts';
import { drawItems } from './installed-tags.ts';
import { ahead, forgetPages, forgetPagesOf, getPage } from './pages.ts';
import { marking, V, view } from './view.ts';
import { greens, type HitBox } from './viewer.ts';

const SPINNER_MS = 150;
const REASK_MS = 10_000;
const MOST_CHIPS = 12;
/** After these no picture can be made, however often it is asked for. */
const FINAL = ['no_render', 'no_page', 'no_pdf'];

const shows = latest();

/** The page chosen with a chip, else the main one; 0 when the item has none. */
export function pageOf({ k, mech, pp = [] }: InstallRow): number {
  return mech ? 0 : (pp.find((page) => page === F.ppSel.get(k)) ?? pp[0] ?? 0);
}

const hasCard = (row: InstallRow) => !!row.mech || (!pageOf(row) && row.pg_state !== 'building');

function showMessage(message: TemplateResult | null): void {
  el('msg').hidden = !message;
  render(message ? html`<div class="state card">${message}</div>` : nothing, el('msg'));
}

/** Takes the page away: the last item's circle must not stay in sight under a head that names another. */
function showInstead(message: TemplateResult | null): void {
  Object.assign(F, { ppCur: 0, pg: null });
  view.clear();
  showMessage(message);
  marking.mkPaint();
}

function chips(row: InstallRow) {
  const names = F.det.get(row.k)?.pages ?? [];
  return (row.pp ?? []).slice(0, MOST_CHIPS).map((pp, i) => {
    const name = names.find((page) => page.pp === pp)?.name;
    return html`<button role="tab" data-pp=${pp} aria-selected=${pp === pageOf(row)}
      title=${[t('Show this page of the drawings'), name].filter(Boolean).join(' — ')}>
      ${t('p %n', { n: pp })}${i === 0 ? ` · ${t('main')}` : ''}</button>`;
  });
}

/** Paints what follows from the item and its details alone: the page chips, or the card. */
export function paintFacts(): void {
  const row = drawVisible() ? cur() : null;
  const card = row && hasCard(row) ? mechHtml(row) : null;
  const several = row && !card && (row.pp?.length ?? 0) > 1;
  el('mech').hidden = !card;
  el('view').hidden = !!card;
  el('pchips').hidden = !several;
  render(card ?? nothing, el('mech'));
  render(several ? chips(row) : nothing, el('pchips'));
}

function failure(answer: Extract<PageAnswer, { ok: false }>): TemplateResult {
  const again = html`<button class="key main" data-a="retry" ${tip('Try to load this page again')}>↻ <span>${t('Try again')}</span></button>`;
  return html`<b role="alert">${errOf(answer, 'The page picture could not be made right now — open the full PDF instead.')}</b>
    <div class="wrap">
      <button class="key" data-a="pdf" ${tip('Open the whole latest submittal PDF')}>📄 <span>${t('Open the full PDF')}</span></button>
      ${FINAL.includes(answer.code ?? '') ? nothing : again}
    </div>`;
}

const hitBoxes = ({ hits = [], tag }: PagePicture, row: InstallRow): HitBox[] =>
  hits.map(([x, y, w, h], i) =>
    i === 0 ? { x, y, w, h, k: 'n', lv: tag || tagOf(row) } : { x, y, w, h, k: 'hn' },
  );

function tellNotCircled(missing: boolean): void {
  el('miss').hidden = !missing;
  el('miss').textContent = missing ? t('Not circled: the tag was not found as text on this page.') : '';
}

async function showPage(row: InstallRow, pp: number, current: () => boolean): Promise<void> {
  // The page stays while the next one comes, since it often is the same; the last item's hits go at once.
  if (F.pg) {
    F.pg = { ...F.pg, hits: [], tag: '' };
    view.show(F.ppCur, F.pg, [], true);
  }
  const spinner = setTimeout(() => {
    if (!current()) return;
    const loading = spin(t('Loading the page…'));
    if (pp === F.ppCur) showMessage(loading);
    else showInstead(loading);
  }, SPINNER_MS);
  const page = await getPage(pp, row.k);
  clearTimeout(spinner);
  if (!current()) return;
  if (!page.ok) {
    F.drawnKey = '';
    return showInstead(failure(page));
  }
  showMessage(null);
  Object.assign(F, { ppCur: pp, pg: page });
  view.show(pp, page, hitBoxes(page, row));
  tellNotCircled(!page.hits?.length);
  drawGreen();
  marking.mkPaint();
  await ahead();
}

/** The server is still finding the item's pages. */
async function reask(k: string, current: () => boolean): Promise<void> {
  if (current()) await loadDet(k);
  if (current()) drawShow(true);
}

/** Shows the current item. Without `force` nothing is loaded when the pane shows it already. */
export function drawShow(force = false): void {
  const row = cur();
  const pp = row ? pageOf(row) : 0;
  const key = row ? `${row.k}|${hasCard(row) ? 'm' : pp || row.pg_state}` : '';
  paintFacts();
  if (!force && key && key === F.drawnKey) return;
  const current = shows.begin();
  // A hidden pane loads when it is shown.
  F.drawnKey = drawVisible() ? key : '';
  tellNotCircled(false);
  if (!row || !drawVisible() || hasCard(row)) {
    if (marking.on) marking.mkOn(false);
    showInstead(null);
  } else if (pp) void showPage(row, pp, current);
  else {
    showInstead(spin(t('Finding this device on the drawings…')));
    setTimeout(() => void reask(row.k, current), REASK_MS);
  }
}

export function drawGreen(): void {
  if (F.pg && drawVisible()) greens(V, drawItems(F.ppCur, F.pg), F.who);
}

/** Panes were shown or hidden. */
export function followPanes(): void {
  drawShow();
  drawGreen();
  marking.mkPaint();
}

/** A page chip was pressed. */
export function choosePage(pp: string): void {
  const row = cur();
  if (!row) return;
  F.ppSel.set(row.k, Number(pp));
  haptic();
  drawShow(true);
}

export function retry(): void {
  forgetPagesOf(cur()?.k ?? '');
  drawShow(true);
}

/** Another submittal is read from now on. Its page is shown when the items have come. */
export function forgetDrawing(): void {
  shows.drop();
  forgetPages();
  F.drawnKey = '';
  tellNotCircled(false);
  showInstead(null);
}
