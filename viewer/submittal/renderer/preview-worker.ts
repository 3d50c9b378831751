// The worker that makes previews. It opens its own copy of the file, so that the page only has to show the pictures.
import './worker-fonts.ts';
import './polyfills.ts';
import { getDocument, type PDFDocumentProxy, PDFWorker } from 'pdfjs-dist';
import { pdfSettings } from './settings.ts';

/** The first message: the file, and the addresses of the library's files and of its worker that parses. */
export interface PreviewSource {
  bytes: Uint8Array;
  vendor: string;
  readerUrl: string;
}

/** Every later one: a page from 1, and the pixels that its picture may have. */
export interface PreviewOrder {
  n: number;
  px: number;
}

export type PreviewMessage =
  | { kind: 'open' }
  | { kind: 'unusable'; reason: string }
  | { kind: 'picture'; n: number; px: number; url: string }
  | { kind: 'failed'; n: number; reason: string };

/** Workers have it; the types of a page do not know it. */
declare const FileReaderSync: new () => { readAsDataURL(blob: Blob): string };

const tell = (message: PreviewMessage) => postMessage(message);
const reasonOf = (error: unknown) => String((error as Error)?.message);

/** The library's filters are elements of a page. Its own worker that draws goes without them too. */
class NoFilters {
  addFilter = () => 'none';
  addAlphaFilter = () => 'none';
  addLuminosityFilter = () => 'none';
  addKnockoutFilter = () => 'none';
  destroy() {}
}

function open({ bytes, vendor, readerUrl }: PreviewSource): Promise<PDFDocumentProxy> {
  // All that the library asks of a page in order to draw.
  const ownerDocument = {
    fonts: Reflect.get(globalThis, 'fonts'),
    createElement: () => new OffscreenCanvas(1, 1),
  };
  return getDocument({
    ...pdfSettings(vendor),
    data: bytes,
    worker: PDFWorker.create({ port: new Worker(readerUrl, { type: 'module' }) }),
    ownerDocument: ownerDocument as unknown as Document,
    FilterFactory: NoFilters,
  }).promise;
}

async function picture(doc: PDFDocumentProxy, { n, px }: PreviewOrder): Promise<PreviewMessage> {
  const page = await doc.getPage(n);
  const { width, height } = page.getViewport({ scale: 1 });
  const viewport = page.getViewport({ scale: Math.sqrt(px / (width * height)) });
  const [w, h] = [viewport.width, viewport.height].map((side) => Math.max(1, Math.round(side)));
  const canvas = new OffscreenCanvas(w, h);
  try {
    await page.render({ canvas: canvas as unknown as HTMLCanvasElement, viewport, background: '#fff' })
      .promise;
    const blob = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.8 });
    return { kind: 'picture', n, px: w * h, url: new FileReaderSync().readAsDataURL(blob) };
  } finally {
    canvas.width = 0;
    page.cleanup();
  }
}

addEventListener('message', serve, { once: true });

async function serve(source: MessageEvent<PreviewSource>): Promise<void> {
  try {
    if (!('OffscreenCanvas' in globalThis)) throw new Error('This web view has no canvas in workers');
    const doc = await open(source.data);
    addEventListener('message', ({ data: order }: MessageEvent<PreviewOrder>) => {
      picture(doc, order).then(tell, (error) =>
        tell({ kind: 'failed', n: order.n, reason: reasonOf(error) }),
      );
    });
    tell({ kind: 'open' });
  } catch (error) {
    tell({ kind: 'unusable', reason: reasonOf(error) });
  }
}
