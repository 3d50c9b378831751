// Pictures of pages with their marks, and the PDF that is made of them.
import { clamp } from '../../kit/geometry.ts';
import { loadPdfWriter } from '../../kit/pdf-writer.ts';
import { markUnit } from '../../marks/geometry.ts';
import { t } from '../base/texts.ts';
import { numbers } from '../marking/marks.ts';
import { forgetFar, newCanvas, scrap } from '../pages/canvases.ts';
import { getPdfPage, labelOf } from '../pages/pdf-pages.ts';
import { visRange } from '../pages/view.ts';
import { pages, S } from '../state.ts';
import { paintMarksOnCanvas } from './canvas-marks.ts';
import { safeFileName } from './file-names.ts';

export interface Snapshot {
  /** PNG. */
  file: Uint8Array;
  name: string;
  page: number;
}

/** The longer side of a picture in px; small pages are drawn at most three times their size, large ones whole. */
const LONGER_SIDE = 2400;

export const snapshotName = (n: number): string => safeFileName(`${t('Marked page')} ${labelOf(n)}`, '.png');

/** A picture of a page with all its marks; null when there is no such page or the picture cannot be encoded. */
export async function snapOne(n: number): Promise<Snapshot | null> {
  const page = pages[n - 1];
  if (!page) return null;
  const pdf = await getPdfPage(page);
  const whole = pdf.getViewport({ scale: 1 });
  const scale = clamp(LONGER_SIDE / Math.max(whole.width, whole.height), 1, 3);
  const view = pdf.getViewport({ scale });
  const canvas = newCanvas(view.width, view.height);
  try {
    page.held = true;
    await pdf.render({ canvas, viewport: view, background: '#fff' }).promise;
    const marks = S.marks.filter((mark) => mark.page === n);
    paintMarksOnCanvas(canvas.getContext('2d')!, view, markUnit(whole.width) * scale, marks, numbers());
    const png = await new Promise<Blob | null>((encoded) => canvas.toBlob(encoded, 'image/png'));
    if (!png) return null;
    const file = new Uint8Array(await png.arrayBuffer());
    return { file, name: snapshotName(n), page: n };
  } finally {
    scrap(canvas);
    // The next page's content needs the room.
    forgetFar(visRange() ?? [0, -1]);
  }
}

/** Pictures of pages with their marks, one made after the other; a page whose picture cannot be made is left out. */
export async function snapAll(list: readonly number[]): Promise<Snapshot[]> {
  const shots: Snapshot[] = [];
  for (const n of list) {
    const shot = await snapOne(n).catch(() => null);
    if (shot) shots.push(shot);
  }
  return shots;
}

/** The longer side of a page of pictures, in points: that of A4. */
const PAGE_SIDE = 842;

/** A PDF with one page per picture; null when there are no pictures or they cannot be written. */
export async function sbmkPngPdf(shots: readonly Snapshot[]): Promise<Uint8Array | null> {
  if (!shots.length) return null;
  try {
    const { PDFDocument } = await loadPdfWriter();
    const doc = await PDFDocument.create();
    for (const { file } of shots) {
      const picture = await doc.embedPng(file);
      const { width, height } = picture.scale(PAGE_SIDE / Math.max(picture.width, picture.height));
      doc.addPage([width, height]).drawImage(picture, { width, height });
    }
    return await doc.save();
  } catch {
    return null;
  }
}
