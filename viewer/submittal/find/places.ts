// Where found text stands on its page.
import { type Box, boxAround } from '../../kit/geometry.ts';
import { type PageView, r2 } from '../../marks/geometry.ts';
import type { Match } from './match.ts';

/** Left, top, width, height in page units. */
export type Rect = readonly [x: number, y: number, w: number, h: number];

/** How a piece of text lies on the page, in PDF points. */
export interface Run {
  /** Length of its text. */
  len: number;
  /** From text space to the page: a b c d e f. Line ends have none. */
  tr: readonly number[] | null;
  /** Its length on the page. */
  w: number;
  /** It is read from right to left, so its text begins at the far end. */
  rtl: boolean;
}

/** How far letters reach below and above the baseline, in font heights. */
const BELOW = -0.22;
const ABOVE = 0.92;

/** The rectangles of a match, one for every piece of text that it covers. */
export function matchRects(runs: readonly Run[], view: PageView, { bd, bo, ed, eo }: Match): Rect[] {
  const rects: Rect[] = [];
  for (let piece = bd; piece <= ed; piece++) {
    const run = runs[piece];
    const rect = run && rectOf(run, view, piece === bd ? bo : 0, piece === ed ? eo : run.len);
    if (rect) rects.push(rect);
  }
  return rects;
}

function rectOf({ len, tr, w, rtl }: Run, view: PageView, start: number, end: number): Rect | null {
  if (tr?.length !== 6 || !tr.every(Number.isFinite)) return null;
  const [a, b, c, d, e, f] = tr;
  const along = Math.hypot(a, b) || 1;
  const corners = [start, end].flatMap((offset) => {
    const far = (w * (rtl ? len - offset : offset)) / Math.max(1, len) / along;
    return [BELOW, ABOVE].map((up): Box => {
      const [x, y] = view.convertToViewportPoint(e + a * far + c * up, f + b * far + d * up);
      return [x, y, x, y];
    });
  });
  const [x1, y1, x2, y2] = boxAround(corners)!;
  return [r2(x1), r2(y1), Math.max(1, r2(x2 - x1)), Math.max(1, r2(y2 - y1))];
}

/** The box around the rectangles of a hit; there is at least one. */
export const hitBox = (rects: readonly Rect[]): Box =>
  boxAround(rects.map(([x, y, w, h]): Box => [x, y, x + w, y + h]))!;
