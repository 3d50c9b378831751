// A PDF made of page pictures.
import { loadPdfWriter } from '../../kit/pdf-writer.ts';
import type { Snapshot } from './snapshots.ts';

/** The longer side of a page in points: that of A4. */
const LONGER_SIDE = 842;

/** A PDF with one page per picture; null when there are no pictures or they cannot be written. */
export async function sbmkPngPdf(shots: readonly Snapshot[]): Promise<Uint8Array | null> {
  if (!shots.length) return null;
  try {
    const { PDFDocument } = await loadPdfWriter();
    const doc = await PDFDocument.create();
    for (const { file } of shots) {
      const picture = await doc.embedPng(file);
      const { width, height } = picture.scale(LONGER_SIDE / Math.max(picture.width, picture.height));
      doc.addPage([width, height]).drawImage(picture, { width, height });
    }
    return await doc.save();
  } catch {
    return null;
  }
}
