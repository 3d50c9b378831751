// The column of pages: where each page lies on the screen, and which place of it the reader looks at.
import { type Box, boxOf, type Point, rotXY } from '../../kit/geometry.ts';
import type { ViewerPage } from '../state.ts';

/** Px of margin around the column and between two pages. */
export const PAD = 8;
const GAP = 10;
/** Zoom limits; 1 = a page as wide as the screen. */
export const ZMIN = 0.5;
export const ZMAX = 10;

export type Turn = 0 | 90 | 180 | 270;

/** Size of a page in page units. */
export type Paper = Pick<ViewerPage, 'w1' | 'h1'>;

/** Where a page lies. */
export type PageBox = Pick<ViewerPage, 'w' | 'h' | 'scale' | 'bw' | 'bh' | 'left' | 'top'>;

/** What of the content is on the screen: a scroll position and the size of the reading area. */
export interface Window {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** First and last index, both included. */
export type Span = readonly [first: number, last: number];

/** Stacks the pages in one column. Every page comes out equally wide on the screen, whatever its paper size. */
export function column(
  papers: readonly Paper[],
  width: number,
  zoom: number,
  rot: Turn,
): { boxes: PageBox[]; cw: number; ch: number } {
  const across = Math.max(80, width - 2 * PAD) * zoom;
  const sideways = rot === 90 || rot === 270;
  const boxes = papers.map(({ w1, h1 }): PageBox => {
    const scale = across / (sideways ? h1 : w1);
    const w = Math.max(1, Math.round(w1 * scale));
    const h = Math.max(1, Math.round(h1 * scale));
    return { w, h, scale: w / w1, bw: sideways ? h : w, bh: sideways ? w : h, left: 0, top: 0 };
  });
  const cw = boxes.reduce((most, box) => Math.max(most, box.bw + 2 * PAD), width);
  let y = PAD;
  for (const box of boxes) {
    box.left = Math.round((cw - box.bw) / 2);
    box.top = y;
    y += box.bh + GAP;
  }
  return { boxes, cw, ch: boxes.length ? y - GAP + PAD : 0 };
}

/** Index of the last page that begins at or above a height of the content; 0 above the first. */
export function pageAt(boxes: readonly PageBox[], y: number): number {
  let low = 0;
  let high = boxes.length - 1;
  while (low < high) {
    const middle = (low + high + 1) >> 1;
    if (boxes[middle].top <= y) low = middle;
    else high = middle - 1;
  }
  return low;
}

/** The pages that the window touches; null without pages. */
export function pagesIn(boxes: readonly PageBox[], { top, height }: Window): Span | null {
  return boxes.length ? [pageAt(boxes, top), pageAt(boxes, top + height)] : null;
}

/** Index of the page that shows most of its height; the upper one of two that show the same. */
export function mostSeen(boxes: readonly PageBox[], view: Window): number {
  const span = pagesIn(boxes, view);
  if (!span) return 0;
  let best = span[0];
  let most = 0;
  for (let i = span[0]; i <= span[1]; i++) {
    const { top, bh } = boxes[i];
    const seen = Math.min(top + bh, view.top + view.height) - Math.max(top, view.top);
    if (seen > most + 0.5) {
      most = seen;
      best = i;
    }
  }
  return best;
}

/** A place of the column that outlives a new layout: a page and the fractions of its box, beyond 0..1 beside it. */
export interface Place {
  idx: number;
  ux: number;
  uy: number;
}

export function placeAt(boxes: readonly PageBox[], { x, y }: Point): Place {
  const idx = pageAt(boxes, y);
  const { left, top, bw, bh } = boxes[idx];
  return { idx, ux: (x - left) / bw, uy: (y - top) / bh };
}

/** Where a place lies now, in content px. */
export function pointOf(boxes: readonly PageBox[], { idx, ux, uy }: Place): Point {
  const { left, top, bw, bh } = boxes[idx];
  return { x: left + ux * bw, y: top + uy * bh };
}

/** Content px from px of the page element: the element is turned about the middle of its box. */
export function contentOfEl(page: PageBox, rot: Turn, { x, y }: Point): Point {
  const p = rotXY({ x: x - page.w / 2, y: y - page.h / 2 }, rot);
  return { x: page.left + page.bw / 2 + p.x, y: page.top + page.bh / 2 + p.y };
}

/** Px of the page element from content px. */
export function elOfContent(page: PageBox, rot: Turn, { x, y }: Point): Point {
  const p = rotXY({ x: x - page.left - page.bw / 2, y: y - page.top - page.bh / 2 }, -rot);
  return { x: p.x + page.w / 2, y: p.y + page.h / 2 };
}

/**
 * The part of a page, in px of its element, that lies in the window grown by so many widths and heights on each side;
 * null when nothing worth drawing does.
 */
export function partIn(page: PageBox, rot: Turn, view: Window, margin: number): Box | null {
  const mx = view.width * margin;
  const my = view.height * margin;
  const a = elOfContent(page, rot, { x: view.left - mx, y: view.top - my });
  const b = elOfContent(page, rot, { x: view.left + view.width + mx, y: view.top + view.height + my });
  const [x1, y1, x2, y2] = boxOf(a.x, a.y, b.x, b.y);
  const part: Box = [Math.max(0, x1), Math.max(0, y1), Math.min(page.w, x2), Math.min(page.h, y2)];
  return part[2] - part[0] > 1 && part[3] - part[1] > 1 ? part : null;
}

/**
 * Page units under a point of the screen. `onScreen` is the page element's rectangle there, which a running pinch
 * scales; null when it has no size. Beside the page the values lie outside it.
 */
export function unitsAt(
  page: PageBox & Paper,
  rot: Turn,
  onScreen: { left: number; top: number; width: number; height: number },
  { x, y }: Point,
): Point | null {
  if (!onScreen.width || !onScreen.height) return null;
  const k = onScreen.width / (rot === 90 || rot === 270 ? page.h : page.w);
  const fromMiddle = {
    x: (x - onScreen.left - onScreen.width / 2) / k,
    y: (y - onScreen.top - onScreen.height / 2) / k,
  };
  const p = rotXY(fromMiddle, -rot);
  return { x: (p.x / page.w + 0.5) * page.w1, y: (p.y / page.h + 0.5) * page.h1 };
}
