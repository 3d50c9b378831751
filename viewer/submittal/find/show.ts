// Brings the current hit into view.
import { type Box, boxAround, clamp } from '../../kit/geometry.ts';
import { paintPage } from '../marking/paint.ts';
import { scrollToRect } from '../marking/reveal.ts';
import { afterZoom, layout } from '../pages/moves.ts';
import { pages, S, type ViewerPage } from '../state.ts';
import { ui } from '../ui.ts';
import { paintFindUi } from './bar.ts';
import { hitBox } from './places.ts';
import { F } from './state.ts';

/** How much of the screen's width a framed hit takes, and all framed hits of a page together. */
const SHARE = { one: 0.22, all: 0.8 };

/** Shows the current hit. */
export function goHit(): void {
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
  S.zoom = zoom;
  layout();
  afterZoom();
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
