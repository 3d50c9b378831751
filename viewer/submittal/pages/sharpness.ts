// How sharply a page is drawn. All resolutions are device px per page unit, all limits are pixels.
import type { Box } from '../../kit/geometry.ts';
import type { PageBox, Paper } from './column.ts';

/** Device px per px that drawings aim at. */
export const DPR = Math.min(2, globalThis.devicePixelRatio || 1);
/** A whole page's canvas; past this a tile covers what is in view. */
const BASE_MAX_PX = 3_000_000;
/** The first, coarse drawing of a page: half the resolution on each axis. */
const QUICK_SCALE = 0.5;
const QUICK_MAX_PX = 450_000;
/** A page of up to so many pixels is drawn sharply at once. */
const QUICK_SKIP_PX = 600_000;
/** Widths and heights of the view that a tile reaches beyond it. */
export const TILE_MARGIN = 0.15;
export const TILE_MAX_PX = 4_500_000;
/** A preview, and all previews together. */
const THUMB_PX = 200_000;
export const LO_BUDGET_PX = 32_000_000;

/** What is drawn of a page; the fields are those of `ViewerPage`. */
export interface Drawn {
  cv: object | null;
  rs: number;
  quick: boolean;
  failRs: number;
  failQuickRs: number;
  tile: { want: number; fx0: number; fy0: number; fx1: number; fy1: number } | null;
}

type Sized = Paper & Pick<PageBox, 'scale'>;

/** The resolution, lowered where the whole page would take more than `max` pixels. */
function capRs({ w1, h1 }: Paper, rs: number, max: number): number {
  const px = w1 * rs * (h1 * rs);
  return px > max ? rs * Math.sqrt(max / px) : rs;
}

/** Full sharpness: as sharp as the screen can show. */
export const needRs = (page: Sized) => page.scale * DPR;
export const wantRs = (page: Sized) => capRs(page, needRs(page), BASE_MAX_PX);
export const quickRs = (page: Sized) => capRs(page, wantRs(page) * QUICK_SCALE, QUICK_MAX_PX);

/**
 * Pixels of a preview in a document of so many pages. From 160 pages on previews are smaller, so that there is room
 * for all: a coarse page is better than a blank one. The rest is for rounding.
 */
export const previewMax = (pageCount: number) => Math.min(THUMB_PX, (0.98 * LO_BUDGET_PX) / pageCount);

export const thumbRs = (page: Sized, pageCount: number) => capRs(page, wantRs(page), previewMax(pageCount));

/** Pixels that a preview of the page takes. */
export function thumbPx(page: Sized, pageCount: number): number {
  const rs = thumbRs(page, pageCount);
  return Math.ceil(page.w1 * rs) * Math.ceil(page.h1 * rs);
}

/** The page is worth a coarse drawing before its sharp one. */
export function bigPage(page: Sized): boolean {
  const rs = wantRs(page);
  return page.w1 * rs * (page.h1 * rs) > QUICK_SKIP_PX;
}

/** The page canvas is sharp enough, and not so much too sharp that it wastes memory. */
export function baseOk(page: Sized & Drawn): boolean {
  const want = wantRs(page);
  return !!page.cv && !page.quick && page.rs >= 0.98 * want && page.rs <= 2.5 * want;
}

/** The last drawing failed at about this resolution, so that another try would fail too. */
export function failed(page: Drawn, rs: number): boolean {
  const same = (failure: number) => failure > 0 && Math.abs(failure - rs) < 0.02 * rs;
  return same(page.failRs) || same(page.failQuickRs);
}

/** Even a page canvas at its limit would be blurred. */
export const zoomedPastBase = (page: Sized) => needRs(page) > 1.15 * wantRs(page);
export const tileNeeded = (page: Sized & Drawn) => !!page.cv && needRs(page) > 1.15 * page.rs;

/** The tile is sharp and covers `part`, the part of the page in view in px of its element. */
export function tileOk(page: Sized & Pick<PageBox, 'w' | 'h'> & Drawn, part: Box | null): boolean {
  const { tile } = page;
  const need = needRs(page);
  if (!tile || Math.abs(tile.want - need) > 0.02 * need) return false;
  return (
    !part ||
    (part[0] >= tile.fx0 * page.w - 1 &&
      part[1] >= tile.fy0 * page.h - 1 &&
      part[2] <= tile.fx1 * page.w + 1 &&
      part[3] <= tile.fy1 * page.h + 1)
  );
}
