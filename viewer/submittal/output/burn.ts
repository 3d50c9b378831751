// The marked copy of the open document, and the PDF of page pictures that stands in when it cannot be written.
import { markedPages, numbers, sortedMarks } from '../marking/marks.ts';
import { vpOf } from '../pages/pdf-pages.ts';
import { S } from '../state.ts';
import { type BurnOptions, sbmkBurn } from './marked-pdf.ts';
import type { BurnView } from './pdf-marks.ts';
import { sbmkPngPdf } from './picture-pdf.ts';
import { snapAll } from './snapshots.ts';

/** The document with all marks drawn and annotated in it. Fails when this PDF cannot be written. */
export async function burnMarked(options: BurnOptions): Promise<Uint8Array> {
  const { bytes } = S;
  if (!bytes) throw new Error('No document');
  const views = new Map<number, BurnView>();
  for (const n of markedPages()) {
    const view = await vpOf(n);
    // The writer counts in points, also on a very large sheet that declares a larger unit.
    if (view) views.set(n, view.clone({ scale: 1 / view.userUnit }));
  }
  return sbmkBurn(bytes, sortedMarks(), numbers(), views, options);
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
