// Runs the drawings that the queue chooses.
import { pages, S, type ViewerPage } from '../state.ts';
import { canvasBudget, dropTile, forgetFar, freeFar, place, scrap, setPreview } from './canvases.ts';
import { startPreviews, stopPreviews, workerMakesPreviews } from './previews.ts';
import { aheadRange, type Job, MAX_JOBS, nextJob, SCROLL_IDLE_MS, SETTLE_MS } from './queue.ts';
import { cancelDrawing, drawTo, isCancel } from './rendering.ts';
import {
  bigPage,
  needRs,
  quickRs,
  TILE_MARGIN,
  TILE_MAX_PX,
  thumbRs,
  wantRs,
  zoomedPastBase,
} from './sharpness.ts';
import { viewNow, viewRect, visRange } from './view.ts';

let pumpTimer = 0;
let pumpAt = Number.POSITIVE_INFINITY;

/**
 * Looks for work in so many ms, or sooner when that was asked for already: a long scroll asks at every frame and must
 * not put it off until it ends.
 */
export function schedPump(ms: number): void {
  const at = performance.now() + ms;
  if (at >= pumpAt) return;
  clearTimeout(pumpTimer);
  pumpAt = at;
  pumpTimer = window.setTimeout(() => {
    pumpAt = Number.POSITIVE_INFINITY;
    pump();
  }, ms);
}

function pump(): void {
  const visible = visRange();
  if (!S.doc || !visible || S.gesture) return;
  const ahead = S.saving ? visible : aheadRange(pages, visible, viewNow(), S.scrollDir);
  const still = performance.now() - S.scrollAt;
  const moving = still < SCROLL_IDLE_MS;
  forgetFar(ahead);
  // Before new canvases are made; not while the view moves, since a page may need a preview made first.
  if (!moving) freeFar(visible, ahead, S.saving ? 0 : canvasBudget());
  // A drawing that holds still for the finger must not keep a preview from being made.
  const limit = () => (moving ? 1 + S.active.filter((page) => page.paused).length : MAX_JOBS);
  while (S.jobs < limit()) {
    const { thumbsDone, loPx } = S;
    const seen = (page: ViewerPage) => viewRect(page, 0);
    const withoutPreviews = S.saving || workerMakesPreviews();
    const next = nextJob({ pages, visible, ahead, still, thumbsDone, withoutPreviews, loPx, seen });
    S.thumbsDone = next.thumbsDone;
    next.pastTiles.forEach(dropTile);
    if (next.job === 'wait') schedPump(moving ? SCROLL_IDLE_MS : SETTLE_MS);
    if (!next.job || next.job === 'wait' || (S.jobs && isLargest(next.job)) || !start(next.job)) break;
  }
  if (S.jobs) return;
  for (const page of pages) if (page.tile && (page.idx < visible[0] || page.idx > visible[1])) dropTile(page);
}

/** A page canvas at its limit waits for other drawings to end: while it is drawn it takes twice its memory. */
const isLargest = (job: Job<ViewerPage>) => job.kind === 'page' && !job.quick && zoomedPastBase(job.page);

/** Begins the first drawing of a page before the view is known. */
export const drawFirst = (page: ViewerPage): void => renderPage(page, bigPage(page));

function start(job: Job<ViewerPage>): boolean {
  if (job.kind === 'tile') return renderTile(job.page);
  if (job.kind === 'preview') renderThumb(job.page);
  else renderPage(job.page, job.quick);
  return true;
}

/** Runs one drawing of a page from its begin to its end, whatever comes of it. */
async function work(
  page: ViewerPage,
  kind: 'preview' | 'page',
  name: string,
  draw: () => Promise<void>,
  onFailure: () => void,
): Promise<void> {
  page.busy = true;
  page.jobKind = kind;
  S.jobs++;
  S.active.push(page);
  try {
    await draw();
  } catch (error) {
    if (!isCancel(error)) {
      onFailure();
      window.VaroBridge.log(`${name}${page.n} failed: ${(error as Error)?.message}`);
    }
  }
  page.busy = false;
  page.paused = false;
  page.task = null;
  page.jobKind = null;
  // A closed document has emptied the list already.
  const at = S.active.indexOf(page);
  if (at >= 0) {
    S.active.splice(at, 1);
    S.jobs--;
  }
  schedPump(0);
}

function renderPage(page: ViewerPage, quick: boolean): void {
  const rs = quick ? quickRs(page) : wantRs(page);
  const draw = async () => {
    const canvas = await drawTo(page, rs);
    scrap(page.cv);
    place(page, canvas, page.tile?.canvas);
    page.cv = canvas;
    page.rs = rs;
    page.quick = quick;
    page.failRs = 0;
    page.failQuickRs = 0;
    // Under a sharp page the preview would only be one more layer to scroll.
    if (page.lo?.el) page.lo.el.hidden = !quick;
  };
  work(page, 'page', 'Render p', draw, () => {
    if (quick) page.failQuickRs = rs;
    else page.failRs = rs;
  });
}

function renderThumb(page: ViewerPage): void {
  // Not sooner: until a preview is due, the first page needs the phone's whole strength.
  startPreviews(() => schedPump(0));
  const draw = async () => {
    const canvas = await drawTo(page, thumbRs(page, pages.length));
    if (page.lo) return scrap(canvas);
    setPreview(page, canvas);
  };
  work(page, 'preview', 'Preview p', draw, () => {
    page.thumbFail = true;
  });
}

/** Draws what is in view, and a little more, at full sharpness. False when nothing of the page is near the view. */
function renderTile(page: ViewerPage): boolean {
  const part = viewRect(page, TILE_MARGIN);
  if (!part) return false;
  const [x1, y1, x2, y2] = part;
  const want = needRs(page);
  const { w, h, scale } = page;
  const full = ((x2 - x1) * (y2 - y1) * want * want) / (scale * scale);
  const k = Math.min(1, Math.sqrt(TILE_MAX_PX / full));
  /** Device px per px of the page element. */
  const f = (want / scale) * k;
  const draw = async () => {
    const cut = { x: x1 * f, y: y1 * f, width: (x2 - x1) * f, height: (y2 - y1) * f };
    const canvas = await drawTo(page, want * k, cut);
    if (page.w !== w || page.h !== h) return scrap(canvas);
    dropTile(page);
    const [fx0, fy0, fx1, fy1] = [x1 / w, y1 / h, x2 / w, y2 / h];
    Object.assign(canvas.style, {
      left: `${fx0 * 100}%`,
      top: `${fy0 * 100}%`,
      width: `${(fx1 - fx0) * 100}%`,
      height: `${(fy1 - fy0) * 100}%`,
    });
    place(page, canvas);
    page.tile = { canvas, want, fx0, fy0, fx1, fy1 };
    page.tileFail = 0;
  };
  work(page, 'page', 'Tile p', draw, () => {
    page.tileFail = want;
  });
  return true;
}

/** A save needs the memory: from its start to its answer only what is in view stays drawn, and no previews are made. */
export function yieldToSave(on: boolean): void {
  S.saving = on;
  if (on) stopPreviews();
  schedPump(0);
}

/** Cancels every running drawing. */
export function cancelRender(): void {
  S.active.forEach(cancelDrawing);
}

/** Cancels drawings of pages that the reader has scrolled away from; their previews go on. */
export function cancelFarJobs(): void {
  const visible = S.jobs ? visRange() : null;
  if (!visible) return;
  const [first, last] = aheadRange(pages, visible, viewNow(), S.scrollDir);
  for (const page of S.active)
    if (page.jobKind === 'page' && (page.idx < first || page.idx > last)) cancelDrawing(page);
}
