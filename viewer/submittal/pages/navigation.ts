// What moves the view: layout, zoom, turn, scroll.
import { clamp, quarter } from '../../kit/geometry.ts';
import { ui } from '../base/elements.ts';
import { emit } from '../events.ts';
import { pages, S } from '../state.ts';
import { showPreviewsAround } from './canvases.ts';
import { column, PAD, ZMAX, ZMIN } from './column.ts';
import { stopMomentum } from './momentum.ts';
import { labelNear } from './pdf-pages.ts';
import { cancelFarJobs, cancelRender, schedPump } from './scheduler.ts';
import { type Anchor, anchorAt, curPage, restoreAnchor, viewNow, visRange } from './view.ts';

/** Gives every page its place for the current width, zoom and rotation. */
export function layout(): void {
  S.vw = ui.viewer.clientWidth || window.innerWidth;
  const { boxes, cw, ch } = column(pages, S.vw, S.zoom, S.rot);
  S.cw = cw;
  S.ch = ch;
  boxes.forEach((box, i) => {
    const page = Object.assign(pages[i], box);
    const left = box.left + (box.bw - box.w) / 2;
    const top = box.top + (box.bh - box.h) / 2;
    const turn = S.rot ? `transform:rotate(${S.rot}deg)` : '';
    page.el.style.cssText = `left:${left}px;top:${top}px;width:${box.w}px;height:${box.h}px;${turn}`;
  });
  ui.sizer.style.width = `${cw}px`;
  ui.sizer.style.height = `${ch}px`;
}

/** Zooms about a point of the reading area; 1 is fit width. */
export function setZoom(zoom: number, fx: number, fy: number): void {
  const z = clamp(zoom, ZMIN, ZMAX);
  if (!pages.length || Math.abs(z - S.zoom) < 0.001) return;
  layOutAt(z, anchorAt(fx, fy));
}

/** Lays the pages out in another zoom, with the anchor's place where it says; without one the view scrolls nowhere. */
export function layOutAt(zoom: number, anchor?: Anchor): void {
  S.zoom = zoom;
  layout();
  if (anchor) restoreAnchor(anchor);
  afterZoom();
}

/** Every page has a new size: what is drawn for the old one gives way. */
function afterZoom(): void {
  cancelRender();
  emit('zoomed');
  onScroll();
  schedPump(0);
}

/** Back to fit width with the same place at the top. */
export function fitWidth(): void {
  if (!pages.length) return;
  layOutAt(1, { ...anchorAt(0, 0), ux: 0 });
  ui.viewer.scrollLeft = 0;
}

/** Turns the view, not the file: 1 = right, −1 = left. */
export function rotateView(direction: 1 | -1): void {
  if (!pages.length || S.gesture) return;
  const page = curPage();
  S.rot = quarter(S.rot + 90 * direction);
  stopMomentum();
  layout();
  ui.viewer.scrollLeft = 0;
  scrollToPage(page);
  afterZoom();
}

let relayoutTimer = 0;

/** Takes up page sizes that became known, without moving what the reader looks at. */
export function relayoutKeep(): void {
  clearTimeout(relayoutTimer);
  relayoutTimer = window.setTimeout(() => {
    if (!pages.length || S.gesture) return;
    const anchor = anchorAt(0, 0);
    layout();
    restoreAnchor(anchor);
    for (const page of pages) page.dimsChanged = false;
    emit('zoomed');
    follow();
    schedPump(0);
  }, 60);
}

let refitTimer = 0;

/** A turned phone or a changed width comes back to fit width. */
export function onViewerResize() {
  if (!pages.length) return;
  if (Math.abs(ui.viewer.clientWidth - S.vw) <= 1) return follow();
  clearTimeout(refitTimer);
  refitTimer = window.setTimeout(() => {
    if (!S.gesture) fitWidth();
  }, 120);
}

/** Brings the top of a page (from 1) to the top of the view. */
export function scrollToPage(n: number): void {
  const page = pages[clamp(n, 1, pages.length) - 1];
  if (!page) return;
  stopMomentum();
  ui.viewer.scrollTop = page.top - PAD;
  follow();
}

let frame = 0;
let seen = '';
const position = () => `${ui.viewer.scrollLeft} ${ui.viewer.scrollTop}`;

/** The web view reports a scroll, its own or one of ours; ours were dealt with there and then. */
export function onScrollEvent(): void {
  if (position() !== seen) onScroll();
}

/** The view is moving under a finger or a wheel: drawings wait until it rests. */
export function onScroll(): void {
  S.scrollAt = performance.now();
  follow();
}

/**
 * The view may have moved, if only by a new layout that keeps the reader's place: takes its direction, and once a frame
 * brings along everything that follows it.
 */
export function follow(): void {
  seen = position();
  const top = ui.viewer.scrollTop;
  if (Math.abs(top - S.lastTop) > 2) {
    S.scrollDir = top > S.lastTop ? 1 : -1;
    S.lastTop = top;
  }
  if (frame) return;
  frame = requestAnimationFrame(() => {
    frame = 0;
    const visible = visRange();
    if (!visible) return;
    labelNear(visible);
    showPreviewsAround(viewNow());
    emit('scrolled', curPage());
    cancelFarJobs();
    schedPump(S.jobs ? 0 : 50);
  });
}
