// Puts the current wire into the viewer: on its own page, or on the page of an end that is drawn elsewhere.
import { latest } from '../../kit/latest.ts';
import { html } from '../../kit/markup.ts';
import type { WireRow } from '../../wires/record.ts';
import type { PageAnswer } from '../../workshop/page-cache.ts';
import { haptic } from '../base/app.ts';
import { messageButton, pdfBtn, showMsg, toast } from '../base/page.ts';
import { errOf, t } from '../base/texts.ts';
import { emit } from '../events.ts';
import { endWhy, epOf, offPage } from '../list/ends.ts';
import { pgAt } from '../list/order.ts';
import { cur } from '../list/rows.ts';
import { altBack, show } from '../list/stepping.ts';
import { type End, F } from '../state.ts';
import { dnPaint } from './done-wires.ts';
import { lookEnds } from './end-pages.ts';
import { ahead, forgetPage, forgetPages, getPage, getPaths, pgAhead } from './pages.ts';
import { tapListClose } from './pick.ts';
import { clearPage, showPage, V } from './view.ts';
import { marksOf } from './wire-marks.ts';

/** A page that comes sooner shows no spinner. */
const SPINNER_MS = 160;
/** An end is framed when the page has faded in. */
const FRAME_END_MS = 180;
const NO_PICTURE = 'The page picture could not be made right now — open the full PDF instead.';

const shows = latest();

function pageChanged(): void {
  dnPaint();
  emit('drawingChanged');
}

/** The last wire's boxes must not stay in sight under a head that names another. */
function showInstead(message: Parameters<typeof showMsg>[0]): void {
  clearPage();
  showMsg(message);
  pageChanged();
}

const showLoading = () => showInstead(html`<i class="ring"></i><span>${t('Loading the page…')}</span>`);

/** Null when the user has gone on meanwhile. */
async function awaitPage(pp: number, current: () => boolean): Promise<PageAnswer | null> {
  const spinner = setTimeout(() => current() && showLoading(), SPINNER_MS);
  const page = await getPage(pp);
  clearTimeout(spinner);
  if (!current()) return null;
  if (page.ok) F.pgTot = page.pages || F.pgTot;
  return page;
}

/** Boxes the wire on the picture that is in hand. */
function mark(row: WireRow, pp: number, keep: boolean): void {
  if (F.alt && F.altPg) {
    const { marks } = marksOf({ ...row, only: F.alt }, F.altPg, pp);
    showPage(
      pp,
      F.altPg,
      marks.filter(({ k }) => k !== 'weak'),
      keep,
    );
  } else if (!F.alt && F.pg) {
    const { marks, miss, loose } = marksOf(row, F.pg, pp);
    Object.assign(F, { missing: miss, loose });
    showPage(pp, F.pg, marks, keep);
    lookEnds(row, !keep);
  }
  pageChanged();
}

/** Shows the current wire on its own page, framed on one end when that is given. */
export async function showWire(focusEnd?: End): Promise<void> {
  const current = shows.begin();
  const row = cur();
  tapListClose();
  if (!row) return showInstead('');
  // Until the new source's list has come, the row's page number is that of another submittal.
  if (F.stale === 'source') return showLoading();
  if (!row.pp)
    return showInstead(html`<b>${t('This page was not found in the latest submittal PDF.')}</b>${pdfBtn()}`);

  const page = await awaitPage(row.pp, current);
  if (!page) return;
  if (!page.ok)
    return showInstead(
      html`<b>${errOf(page, NO_PICTURE)}</b><div class="wrap">${pdfBtn()}${messageButton('retry', 'Try again', '↻', 'main')}</div>`,
    );
  showMsg('');
  F.pg = page;
  mark(row, row.pp, false);
  void getPaths(row.pp);
  if (focusEnd) setTimeout(() => current() && V.focus(true, focusEnd), FRAME_END_MS);
  ahead();
  pgAhead();
}

/** Shows the page on which an end was found. */
export async function showAlt(end: End): Promise<void> {
  const row = cur();
  const found = epOf(row, end);
  if (!row || found?.st !== 'ok') return;
  const current = shows.begin();
  Object.assign(F, { alt: end, altPg: null });
  tapListClose();
  emit('drawingChanged');

  const page = await awaitPage(found.pp, current);
  if (!page) return;
  if (!page.ok) {
    toast(errOf(page, NO_PICTURE), 'err');
    return show();
  }
  showMsg('');
  F.altPg = page;
  mark(row, found.pp, false);
  void getPaths(found.pp);
}

/** A page's paths have come: the marks are made again with the server's ends, and the view stays where it is. */
export function remark(pp: number): void {
  const row = cur();
  if (row && pp === F.shown) mark(row, pp, true);
  else if (pp === pgAt()) emit('drawingChanged');
}

/** A tap on the head's FROM or TO box. */
export function endTap(end: End): void {
  const row = cur();
  if (!row) return;
  const elsewhere = F.alt !== end && offPage(row, end);
  if (F.alt !== end && !elsewhere && F.missing.includes(end)) {
    toast(endWhy(row, end), 'warn');
    return;
  }
  haptic();
  if (elsewhere) void showAlt(end);
  else if (F.alt && F.alt !== end) altBack(end);
  else V.focus(true, end);
}

export function retry(): void {
  forgetPage(pgAt());
  show();
}

/** Another submittal or wire list is read from now on. Its wire is shown when its list has come. */
export function forgetDrawing(): void {
  shows.drop();
  forgetPages();
  tapListClose();
  Object.assign(F, { pg: null, alt: '', altPg: null, missing: [], loose: [] });
  showLoading();
}
