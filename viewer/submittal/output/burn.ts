// The marked copy of the open document, and the PDF of page pictures that stands in when it cannot be written.
import type { PageView } from '../../marks/geometry.ts';
import { markedPages, numbers, sortedMarks } from '../marking/marks.ts';
import { vpOf } from '../pages/pdf-pages.ts';
import { S } from '../state.ts';
import { checkCopy } from './copy-check.ts';
import { type BurnOptions, headingOf, sbmkBurn } from './marked-pdf.ts';
import { sbmkPngPdf, snapAll } from './snapshots.ts';

/** The document with all marks drawn and annotated in it. Fails when it cannot be written, or does not read back. */
export async function burnMarked(options: BurnOptions): Promise<Uint8Array> {
  const { doc } = S;
  if (!doc) throw new Error('No document');
  const marks = sortedMarks();
  const number = numbers();
  const views = new Map<number, PageView>();
  const headings = new Map<number, string[]>();
  for (const n of markedPages()) {
    const view = await vpOf(n);
    if (view) views.set(n, view);
    headings.set(
      n,
      marks.filter((mark) => mark.page === n).map((mark) => headingOf(mark, number)),
    );
  }
  const bytes = await doc.getData();
  const marked = await sbmkBurn(bytes, marks, number, views, options);
  // Gives the memory back at once: the check needs as much again, and a scanned set is large.
  structuredClone(null, { transfer: [bytes.buffer] });

  const { openPdf } = await import('../renderer/pdf.ts');
  const copy = openPdf(marked, { shown: false });
  try {
    await checkCopy(doc, await copy.promise, headings);
  } finally {
    await copy.destroy().catch(() => {});
  }
  return marked;
}

/** The marked PDF, else a PDF of the marked pages' pictures, else null. Never fails. */
export async function burnOrPictures(options: BurnOptions): Promise<Uint8Array | null> {
  try {
    return await burnMarked(options);
  } catch (failure) {
    const { message } = failure as Error;
    window.VaroBridge.log(`Burn failed, picture PDF instead: ${message}`);
    return sbmkPngPdf(await snapAll(markedPages()));
  }
}
