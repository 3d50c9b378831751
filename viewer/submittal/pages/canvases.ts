// The canvases of a page: a preview, over it the page canvas, over that a tile. They are shrunk to nothing before they
// are let go, which frees their memory at once.
import { type Preview, pages, S, type ViewerPage } from '../state.ts';
import { pageAt, type Span, type Window } from './column.ts';
import { BUDGET_PX, tooMany } from './queue.ts';
import { DPR, LO_BUDGET_PX, previewMax } from './sharpness.ts';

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
  } else canvas.removeAttribute('src');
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

const pixels = (canvas: HTMLCanvasElement) => canvas.width * canvas.height;

// Previews: small pictures of pages, under their other canvases. A document has hundreds of them, so they are kept
// compressed, and only those around the view stand on their pages, where the web view unpacks them.

/** View heights above and below the view: a second of the fastest fling. */
const PREVIEW_VIEWS = 10;

/** The pages whose previews are shown. */
let around: Span = [0, -1];
const isAround = ({ idx }: ViewerPage) => idx >= around[0] && idx <= around[1];

/** Shows the previews around the view, and takes the others off their pages. */
export function showPreviewsAround({ top, height }: Window): void {
  // In steps of a view, so that most frames of a scroll change nothing.
  const from = Math.round(top / height) * height;
  around = [pageAt(pages, from - PREVIEW_VIEWS * height), pageAt(pages, from + (PREVIEW_VIEWS + 1) * height)];
  pages.forEach(placePreview);
}

function placePreview(page: ViewerPage): void {
  const { lo } = page;
  if (!lo) return;
  if (isAround(page)) {
    if (lo.el?.isConnected) return;
    lo.el ??= Object.assign(newImage(), { src: lo.url });
    lo.el.hidden = !!page.cv && !page.quick;
    place(page, lo.el, page.cv ?? page.tile?.canvas);
  } else if (lo.el && lo.url) {
    scrap(lo.el);
    lo.el = null;
    if (!page.cv) page.el.classList.remove('drawn');
  }
}

/** Gives the page a preview that comes compressed, as a data address, and has so many pixels. */
export function setPreviewPicture(page: ViewerPage, url: string, px: number): void {
  page.lo = { url, el: null };
  S.loPx += px;
  placePreview(page);
}

/** Gives the page a preview. It is shown at once, and stays a canvas if it cannot be compressed. */
export function setPreview(page: ViewerPage, canvas: HTMLCanvasElement): void {
  const lo: Preview = { url: '', el: canvas };
  page.lo = lo;
  S.loPx += pixels(canvas);
  placePreview(page);
  compressed(canvas).then(
    (image) => {
      if (pages[page.idx] !== page) return;
      scrap(canvas);
      lo.url = image.src;
      lo.el = image;
      placePreview(page);
    },
    () => {},
  );
}

function newImage(): HTMLImageElement {
  const image = new Image();
  // Never blank while it is unpacked.
  image.decoding = 'sync';
  return image;
}

async function compressed(canvas: HTMLCanvasElement): Promise<HTMLImageElement> {
  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/webp', 0.8));
  const image = newImage();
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
  if (page.lo?.el) page.lo.el.hidden = false;
  else page.el.classList.remove('drawn');
}

/** A small screen needs less than the whole budget, and its device has less memory: so many screens of pixels. */
const BUDGET_SCREENS = 8;

export const canvasBudget = (): number =>
  Math.min(BUDGET_PX, BUDGET_SCREENS * innerWidth * innerHeight * DPR * DPR);

/** Lets far page canvases go when all together are over so many pixels. */
export function freeFar(visible: Span, ahead: Span, budget: number): void {
  const drawn = pages.flatMap((page) => (page.cv && !page.busy ? [{ page, px: pixels(page.cv) }] : []));
  for (const page of tooMany(drawn, visible, ahead, budget)) releaseCanvas(page);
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
