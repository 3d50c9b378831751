// What the reader sees now: the screen's scroll position put together with the layout of the pages.
import type { Box, Point } from '../../kit/geometry.ts';
import { ui } from '../base/elements.ts';
import { pages, S, type ViewerPage } from '../state.ts';
import {
  mostSeen,
  type Place,
  pagesIn,
  partIn,
  placeAt,
  pointOf,
  type Span,
  unitsAt,
  type Window,
} from './column.ts';
import { SCROLL_IDLE_MS } from './queue.ts';

/** The window of the reading area onto the content. */
export function viewNow(): Window {
  const { viewer } = ui;
  return {
    left: viewer.scrollLeft,
    top: viewer.scrollTop,
    width: viewer.clientWidth || window.innerWidth,
    height: viewer.clientHeight || window.innerHeight,
  };
}

/** Indexes of the first and last page in view; null without pages. */
export const visRange = (): Span | null => pagesIn(pages, viewNow());

/** Number of the page that shows most of itself; 1 without pages. */
export const curPage = (): number => mostSeen(pages, viewNow()) + 1;

/**
 * The part of a page in view, in px of its element, with the view grown by so many of its widths and heights on each
 * side. Null when the page is out of view.
 */
export const viewRect = (page: ViewerPage, margin: number): Box | null =>
  partIn(page, S.rot, viewNow(), margin);

/** The point of a page, in page units, under a pointer. Beside the page it lies outside 0..w1 and 0..h1. */
export function ptOf(page: ViewerPage, event: { clientX: number; clientY: number }): Point | null {
  return unitsAt(page, S.rot, page.el.getBoundingClientRect(), { x: event.clientX, y: event.clientY });
}

/** The view moves: a pinch runs, or it scrolled a moment ago. */
export const viewMoving = (): boolean => S.gesture || performance.now() - S.scrollAt < SCROLL_IDLE_MS;

/** A place of the document with the point of the reading area where it belongs. */
export interface Anchor extends Place {
  fx: number;
  fy: number;
}

/** The place at a point of the content. */
export const anchorContent = (cx: number, cy: number): Place => placeAt(pages, { x: cx, y: cy });

/** Where a place lies in the content after a new layout. */
const contentOf = (place: Place): Point => pointOf(pages, place);

/** The place under a point of the reading area, to be put back there by `restoreAnchor` after a new layout. */
export function anchorAt(fx: number, fy: number): Anchor {
  const { left, top } = viewNow();
  return { ...anchorContent(left + fx, top + fy), fx, fy };
}

export function restoreAnchor(anchor: Anchor): void {
  const { x, y } = contentOf(anchor);
  ui.viewer.scrollTo(x - anchor.fx, y - anchor.fy);
}
