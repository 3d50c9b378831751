// What far pages give back.
import { pages, type ViewerPage } from '../state.ts';
import type { Span } from './column.ts';
import { keepLo } from './previews.ts';
import { tooMany } from './queue.ts';
import { dropTile, pixels, scrap } from './surfaces.ts';

function releaseCanvas(page: ViewerPage): void {
  dropTile(page);
  if (!page.cv) return;
  keepLo(page);
  scrap(page.cv);
  page.cv = null;
  page.rs = 0;
  page.quick = false;
  if (page.lo) page.lo.hidden = false;
  else page.el.classList.remove('drawn');
}

/** Lets far page canvases go when all together are over their budget. */
export function freeFar(visible: Span, ahead: Span): void {
  const drawn = pages.flatMap((page) => (page.cv && !page.busy ? [{ page, px: pixels(page.cv) }] : []));
  for (const page of tooMany(drawn, visible, ahead)) releaseCanvas(page);
}

/**
 * Lets the renderer forget the content of pages that the reader has left or not come near: a scanned page takes fifty
 * times the memory of its picture. It is read again when the page is drawn again.
 */
export function forgetFar([first, last]: Span): void {
  for (const page of pages) {
    if (!page.held || page.busy || (page.idx >= first && page.idx <= last)) continue;
    page.pdf?.cleanup();
    page.held = false;
  }
}
