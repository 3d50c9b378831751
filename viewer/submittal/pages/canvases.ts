// The canvases of a page: a preview, over it the page canvas, over that a tile. They are shrunk to nothing before they
// are let go, which frees their memory at once.
import { pages, S, type ViewerPage } from '../state.ts';
import type { Span } from './column.ts';
import { tooMany } from './queue.ts';
import { LO_BUDGET_PX, previewMax } from './sharpness.ts';

/** Kept off the GPU, where drawings queue up and then hold back a frame for seconds. */
const OPAQUE: CanvasRenderingContext2DSettings = { alpha: false, willReadFrequently: true };

export function newCanvas(width: number, height: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(width));
  canvas.height = Math.max(1, Math.round(height));
  return canvas;
}

/** Frees a canvas and takes it off its page. */
export function scrap(canvas: HTMLCanvasElement | HTMLImageElement | null | undefined): void {
  if (!canvas) return;
  if (canvas instanceof HTMLCanvasElement) {
    canvas.width = 0;
    canvas.height = 0;
  }
  canvas.remove();
}

/** Puts a drawing on its page, under the canvas `above`, or over the other drawings when there is none. */
export function place(
  page: ViewerPage,
  canvas: HTMLCanvasElement | HTMLImageElement,
  above?: HTMLCanvasElement | null,
): void {
  page.el.insertBefore(canvas, above ?? page.el.querySelector(':not(canvas, img)'));
  page.el.classList.add('drawn');
}

export function dropTile(page: ViewerPage): void {
  scrap(page.tile?.canvas);
  page.tile = null;
}

export const pixels = (canvas: HTMLCanvasElement) => canvas.width * canvas.height;

// Previews: small pictures of pages, under their other canvases. A document has hundreds of them, so they are kept
// compressed: as canvases they would take a hundred times the memory, and each would hold up the frame in which it
// comes into view.

/** Gives the page a preview. */
export function setPreview(page: ViewerPage, canvas: HTMLCanvasElement): void {
  page.lo = canvas;
  S.loPx += pixels(canvas);
  // Whoever looks at the page sees it at once.
  if (Math.abs(page.top - S.lastTop) < 2 * window.innerHeight) show(page, canvas);
  compressed(canvas)
    .catch(() => canvas)
    .then((picture) => {
      if (page.lo !== canvas) return;
      show(page, picture);
      if (picture !== canvas) scrap(canvas);
    });
}

function show(page: ViewerPage, preview: HTMLCanvasElement | HTMLImageElement): void {
  preview.hidden = !!page.cv && !page.quick;
  page.lo = preview;
  place(page, preview, page.cv ?? page.tile?.canvas);
}

async function compressed(canvas: HTMLCanvasElement): Promise<HTMLImageElement> {
  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/webp', 0.8));
  const image = new Image();
  // Never blank while it is unpacked.
  image.decoding = 'sync';
  await new Promise((loaded, failed) => {
    image.onload = loaded;
    image.onerror = failed;
    // An object URL would make the page wait for the browser each time.
    const reader = new FileReader();
    reader.onerror = failed;
    reader.onload = () => {
      image.src = reader.result as string;
    };
    reader.readAsDataURL(blob!);
  });
  return image;
}

/** A page that loses its canvas and has no preview keeps a small copy of it. */
function keepLo(page: ViewerPage): void {
  const { cv } = page;
  if (page.lo || !cv) return;
  const k = Math.min(1, Math.sqrt(previewMax(pages.length) / pixels(cv)));
  const width = Math.max(1, Math.floor(cv.width * k));
  const height = Math.max(1, Math.floor(cv.height * k));
  if (S.loPx + width * height > LO_BUDGET_PX) return;
  const copy = newCanvas(width, height);
  try {
    copy.getContext('2d', OPAQUE)!.drawImage(cv, 0, 0, width, height);
    setPreview(page, copy);
  } catch {
    // Out of memory: the page goes without.
    scrap(copy);
  }
}

// What far pages give back.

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
