// Previews: small pictures of pages, under their other canvases. A document has hundreds of them, so they are kept
// compressed: as canvases they would take a hundred times the memory, and each would hold up the frame in which it
// comes into view.
import { pages, S, type ViewerPage } from '../state.ts';
import { LO_BUDGET_PX, previewMax } from './sharpness.ts';
import { newCanvas, OPAQUE, pixels, place, scrap } from './surfaces.ts';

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
export function keepLo(page: ViewerPage): void {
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
