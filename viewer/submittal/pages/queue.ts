// Which drawing comes next, and which drawings memory has room for. State in, decision out.
import type { Box } from '../../kit/geometry.ts';
import { type PageBox, type Paper, pageAt, type Span, type Window } from './column.ts';
import {
  baseOk,
  bigPage,
  type Drawn,
  failed,
  LO_BUDGET_PX,
  needRs,
  quickRs,
  thumbPx,
  tileNeeded,
  tileOk,
  wantRs,
  zoomedPastBase,
} from './sharpness.ts';

/** The view counts as moving until its last scroll is this many ms old. */
export const SCROLL_IDLE_MS = 180;
/** Ms of rest before a tile is drawn. */
export const SETTLE_MS = 140;
/** Pixels of all page canvases. */
export const BUDGET_PX = 48_000_000;
/** View heights drawn in advance where the reader is heading, and behind. */
const AHEAD_VIEWS = 2;
const AHEAD_BACK = 0.5;
/** Pages on either side of the view that get previews before the pages ahead are drawn sharply. */
const THUMB_NEAR = 8;
/** Drawings at once, so that one page is parsed while another is painted. */
export const MAX_JOBS = 2;

/** A page as the queue sees it; `ViewerPage` is one. */
export interface Slot extends Paper, PageBox, Drawn {
  idx: number;
  lo: object | null;
  thumbFail: boolean;
  tileFail: number;
  busy: boolean;
}

export interface Sight<P extends Slot> {
  pages: readonly P[];
  visible: Span;
  /** The visible pages and those worth drawing in advance. */
  ahead: Span;
  /** Ms since the last scroll. */
  still: number;
  /** No more previews are made for this document. */
  thumbsDone: boolean;
  /** A worker makes them, or nobody may now: none is among the jobs. */
  withoutPreviews?: boolean;
  /** Pixels of all previews. */
  loPx: number;
  /** The part of a page in view, in px of its element. */
  seen: (page: P) => Box | null;
}

export type Job<P> =
  { kind: 'page'; page: P; quick: boolean } | { kind: 'preview'; page: P } | { kind: 'tile'; page: P };

export interface Choice<P> {
  /** What to draw now; 'wait' = ask again when the view rests; null = all is drawn. */
  job: Job<P> | 'wait' | null;
  /** Pages whose tile is no longer needed. */
  pastTiles: P[];
  /** Every page has a preview, or their memory is spent. */
  thumbsDone: boolean;
}

/** The pages that the reader sees or is heading towards. */
export function aheadRange(
  boxes: readonly PageBox[],
  [first, last]: Span,
  { top, height }: Window,
  direction: -1 | 0 | 1,
): Span {
  const far = direction ? AHEAD_VIEWS : 2 * AHEAD_BACK;
  const near = direction ? AHEAD_BACK : far;
  const [up, down] = direction > 0 ? [near, far] : [far, near];
  return [
    Math.min(first, pageAt(boxes, Math.max(0, top - height * up))),
    Math.max(last, pageAt(boxes, top + height * (1 + down))),
  ];
}

/**
 * The drawing that helps the reader most now.
 *
 * While the view moves, previews only: of the pages seen blank, then of those near.
 * At rest:
 *  1. pages in view that show no drawing, coarsely when they are big;
 *  2. sharp drawings of the pages in view;
 *  3. tiles where the zoom is past what a page canvas may hold, and then the canvases under them;
 *  4. a first drawing of the pages ahead that have none, previews near, sharp drawings ahead;
 *  5. previews of all other pages, the nearest first.
 */
export function nextJob<P extends Slot>(sight: Sight<P>): Choice<P> {
  const { pages, visible, ahead, still } = sight;
  const centre = (visible[0] + visible[1]) / 2;
  const nearest = (a: P, b: P) => Math.abs(a.idx - centre) - Math.abs(b.idx - centre) || a.idx - b.idx;
  const isVisible = (page: P) => page.idx >= visible[0] && page.idx <= visible[1];
  const near = pages.slice(ahead[0], ahead[1] + 1).filter((page) => !page.busy);
  const inView = near.filter(isVisible).sort(nearest);
  const coming = near.filter((page) => !isVisible(page)).sort(nearest);

  const choice: Choice<P> = { job: null, pastTiles: [], thumbsDone: sight.thumbsDone };
  const answer = (job: Choice<P>['job']) => Object.assign(choice, { job });

  const unsharp = (page: P) => !baseOk(page) && !failed(page, wantRs(page));
  const canBegin = (page: P) => !failed(page, bigPage(page) ? quickRs(page) : wantRs(page));
  const draw = (page: P, quick = false): Job<P> => ({ kind: 'page', page, quick });

  function preview(farthest: number): Job<P> | null {
    if (choice.thumbsDone || sight.withoutPreviews) return null;
    let best: P | null = null;
    let missing = 0;
    for (const page of pages) {
      if (page.lo || page.thumbFail) continue;
      missing++;
      if (page.busy || Math.abs(page.idx - centre) > farthest) continue;
      if (!best || nearest(page, best) < 0) best = page;
    }
    if (!missing || (best && sight.loPx + thumbPx(best, pages.length) > LO_BUDGET_PX)) {
      choice.thumbsDone = true;
      return null;
    }
    return best && { kind: 'preview', page: best };
  }

  if (still < SCROLL_IDLE_MS) {
    if (sight.withoutPreviews) return answer('wait');
    const blank = inView.find((page) => !page.cv && !page.lo && !page.thumbFail);
    return answer(blank ? { kind: 'preview', page: blank } : (preview(THUMB_NEAR) ?? 'wait'));
  }

  const undrawn = inView.find((page) => !page.cv && canBegin(page));
  if (undrawn) return answer(draw(undrawn, bigPage(undrawn)));

  const blurred = inView.find((page) => unsharp(page) && !zoomedPastBase(page));
  if (blurred) return answer(draw(blurred));

  for (const page of inView) {
    if (!tileNeeded(page)) {
      if (page.tile) choice.pastTiles.push(page);
    } else if (!tileOk(page, sight.seen(page)) && page.tileFail !== needRs(page)) {
      return answer(still < SETTLE_MS ? 'wait' : { kind: 'tile', page });
    }
  }

  const underTile = inView.find(unsharp);
  if (underTile) return answer(draw(underTile));

  const bare = coming.find((page) => !page.cv && !page.lo && canBegin(page));
  if (bare) return answer(draw(bare, bigPage(bare)));

  const close = preview(THUMB_NEAR);
  if (close) return answer(close);

  const unsharpAhead = coming.find(unsharp);
  return answer(unsharpAhead ? draw(unsharpAhead) : preview(Number.POSITIVE_INFINITY));
}

/** A page behind the reader counts as so many times farther away than one ahead. */
const BEHIND = 8;

/** The page whose preview the worker makes next, for a reader at the page `at`; null when none is missing. */
export function nextPreview<P extends Pick<Slot, 'idx' | 'lo' | 'thumbFail'>>(
  pages: readonly P[],
  at: number,
  direction: -1 | 0 | 1,
  ordered: ReadonlySet<number>,
): P | null {
  const away = ({ idx }: P) => Math.abs(idx - at) * ((idx - at) * direction < 0 ? BEHIND : 1);
  let best: P | null = null;
  for (const page of pages) {
    if (page.lo || page.thumbFail || ordered.has(page.idx)) continue;
    if (!best || away(page) < away(best)) best = page;
  }
  return best;
}

/**
 * The pages whose canvases go so that the rest fits the budget, farthest from the view first. Pages in view or ahead
 * are never among them.
 */
export function tooMany<P extends { idx: number }>(
  drawn: readonly { page: P; px: number }[],
  visible: Span,
  ahead: Span,
  budget = BUDGET_PX,
): P[] {
  let sum = drawn.reduce((px, one) => px + one.px, 0);
  const away = (idx: number) => Math.max(0, visible[0] - idx, idx - visible[1]);
  const leaving: P[] = [];
  for (const { page, px } of [...drawn].sort(
    (a, b) => away(b.page.idx) - away(a.page.idx) || a.page.idx - b.page.idx,
  )) {
    if (sum <= budget || (page.idx >= ahead[0] && page.idx <= ahead[1])) break;
    leaving.push(page);
    sum -= px;
  }
  return leaving;
}
