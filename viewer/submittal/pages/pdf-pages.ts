// The pages of the open file: their objects, sizes and labels, read when they are first needed.
import type { PageViewport, PDFPageProxy } from 'pdfjs-dist';
import { emit } from '../events.ts';
import { pages, S, type ViewerPage } from '../state.ts';
import type { Span } from './column.ts';

/** The whole file, as it was loaded. Fails while none is. */
export async function fileBytes(): Promise<Uint8Array> {
  const bytes = S.bytes ?? (await S.doc?.getData());
  if (!bytes) throw new Error('No document');
  return bytes;
}

/** The renderer's page. Reads it on first use, and with it the page's own size. */
export async function getPdfPage(page: ViewerPage): Promise<PDFPageProxy> {
  if (page.pdf && page.vp) return page.pdf;
  const { doc } = S;
  if (!doc) throw new Error('No document');
  const pdf = await doc.getPage(page.n);
  if (S.doc === doc) setVp(page, pdf);
  return pdf;
}

function setVp(page: ViewerPage, pdf: PDFPageProxy): void {
  page.pdf = pdf;
  if (page.vp) return;
  const vp = pdf.getViewport({ scale: 1 });
  page.vp = vp;
  if (Math.abs(vp.width - page.w1) > 0.5 || Math.abs(vp.height - page.h1) > 0.5) page.dimsChanged = true;
  page.w1 = vp.width;
  page.h1 = vp.height;
  page.svg.setAttribute('viewBox', `0 0 ${page.w1} ${page.h1}`);
  page.html = null;
  emit('pageRead', page);
}

/** The geometry of a page at scale 1; null for a page that does not exist. */
export async function vpOf(n: number): Promise<PageViewport | null> {
  const page = pages[n - 1];
  if (!page) return null;
  await getPdfPage(page);
  return page.vp;
}

/** The page's label in the document, else its number. */
export const labelOf = (n: number): string => S.labels?.[n - 1] || String(n);

const LABELS = 10;

/**
 * Gives the pages in view and around it their labels. Hundreds of texts would be laid out anew with every font that a
 * PDF brings along.
 */
export function labelNear([first, last]: Span): void {
  for (const { el, n } of pages.slice(Math.max(0, first - LABELS), last + 1 + LABELS))
    el.dataset.label ??= labelOf(n);
}
