// The sheets as one PDF: vectors with the two standard Helvetica fonts, and a picture for each sheet whose text those
// fonts cannot write.
import type { PDFDocument, PDFFont, PDFImage, PDFPage } from '@cantoo/pdf-lib';
import { b64ToBytes } from '../../kit/base64.ts';
import type { PdfWriter } from '../../kit/pdf-writer.ts';
import { fitted, rotPt } from '../base/frames.ts';
import type { EllipsePrimitive, ImagePrimitive, Point, Primitive, TextPrimitive } from '../base/primitive.ts';
import { r2, str } from '../base/values.ts';
import { VERSION } from '../base/version.ts';
import type { SheetPage } from '../pages/page.ts';
import { dashOf, fillOpacityOf, GHOST_OPACITY, lwOf } from './ink.ts';

/** Points in a millimetre. */
const K = 72 / 25.4;

/** A text that the standard fonts can write. */
const WIN_ANSI = /^[\u0020-\u007e\u00a0-\u00ff–—‘’“”•…€×]*$/;

export interface PdfOptions {
  title?: string;
  /** Makes the JPEG of a page. Without it, what the fonts cannot write becomes question marks. */
  raster?: (page: SheetPage) => Promise<Uint8Array>;
}

/** What the pages of a document share. */
interface Resources {
  writer: PdfWriter;
  regular: PDFFont;
  bold: PDFFont;
  /** By their reference; null for one that could not be embedded. */
  pictures: Map<string, PDFImage | null>;
}

/** The page that is being drawn. It counts in points, upwards from its lower edge. */
interface Target extends Resources {
  page: PDFPage;
  height: number;
  lwScale?: number;
}

export function pageNeedsRaster({ prims }: SheetPage): boolean {
  return prims.some((prim) => prim.t === 'text' && !WIN_ANSI.test(str(prim.v)));
}

/** Rejects when the writer or a page's picture fails: there is no partial file. */
export async function renderPDF(
  sheets: readonly SheetPage[],
  writer: PdfWriter,
  options?: PdfOptions | null,
): Promise<Uint8Array> {
  const pdf = await writer.PDFDocument.create();
  // Half an emoji would swallow the character after it.
  pdf.setTitle((options?.title || 'Panel drawing').replace(/\p{Surrogate}/gu, '\ufffd'));
  pdf.setCreator('Varo Orvel Bridge — panel drawing');
  pdf.setProducer(`Varo Orvel Bridge ${VERSION}`);
  const resources: Resources = {
    writer,
    regular: await pdf.embedFont(writer.StandardFonts.Helvetica),
    bold: await pdf.embedFont(writer.StandardFonts.HelveticaBold),
    pictures: new Map(),
  };
  for (const sheet of sheets) {
    const [width, height] = [sheet.w * K, sheet.h * K];
    const page = pdf.addPage([width, height]);
    if (options?.raster && pageNeedsRaster(sheet)) {
      page.drawImage(await pdf.embedJpg(await options.raster(sheet)), { x: 0, y: 0, width, height });
      continue;
    }
    for (const prim of sheet.prims)
      if (prim.t === 'image' && !resources.pictures.has(prim.href))
        resources.pictures.set(prim.href, await embed(pdf, str(prim.href)).catch(() => null));
    const target = { ...resources, page, height, lwScale: sheet.lwScale };
    for (const prim of sheet.prims) draw(target, prim);
  }
  return pdf.save();
}

async function embed(pdf: PDFDocument, href: string): Promise<PDFImage | null> {
  const [prefix, type] = /^data:image\/(png|jpe?g);base64,/i.exec(href) ?? [];
  if (!prefix) return null;
  const bytes = b64ToBytes(href.slice(prefix.length));
  return type.toLowerCase() === 'png' ? pdf.embedPng(bytes) : pdf.embedJpg(bytes);
}

const at = ({ height }: Target, x: number, y: number) => ({ x: x * K, y: height - y * K });

/** Undefined for whatever is not three or six hexadecimal digits. */
function hexRgb({ writer }: Target, colour?: string) {
  const digits = /^#?((?:[0-9a-f]{3}){1,2})$/i.exec(str(colour))?.[1];
  if (!digits) return undefined;
  const rgb = Number.parseInt(digits.length === 3 ? digits.replace(/./g, '$&$&') : digits, 16);
  return writer.rgb((rgb >> 16) / 255, ((rgb >> 8) & 255) / 255, (rgb & 255) / 255);
}

/** The writer adds a graphics state to the page for each opacity that it is told, even a full one. */
const unlessOpaque = (opacity: number) => (opacity < 1 ? opacity : undefined);

/** Border and fill in the writer's terms. */
function paintOf(target: Target, prim: Primitive) {
  const borderWidth = Math.max(0.1, lwOf(prim, target.lwScale) * K);
  const opacity = prim.ghost ? GHOST_OPACITY : 1;
  return {
    borderWidth,
    borderColor: hexRgb(target, prim.c) ?? target.writer.rgb(0, 0, 0),
    borderDashArray: dashOf(prim, borderWidth),
    borderOpacity: unlessOpaque(opacity),
    color: hexRgb(target, prim.f),
    opacity: unlessOpaque(opacity * fillOpacityOf(prim)),
  };
}

type Paint = ReturnType<typeof paintOf>;

function draw(target: Target, prim: Primitive): void {
  const paint = paintOf(target, prim);
  switch (prim.t) {
    case 'line':
      target.page.drawLine({
        start: at(target, prim.x1, prim.y1),
        end: at(target, prim.x2, prim.y2),
        thickness: paint.borderWidth,
        color: paint.borderColor,
        dashArray: paint.borderDashArray,
        opacity: paint.borderOpacity,
        lineCap: target.writer.LineCapStyle.Round,
      });
      break;
    case 'rect': {
      const size = { width: prim.w * K, height: prim.h * K };
      if (prim.w > 0 && prim.h > 0)
        target.page.drawRectangle({ ...at(target, prim.x, prim.y + prim.h), ...size, ...paint });
      break;
    }
    case 'ellipse':
      drawEllipse(target, prim, paint);
      break;
    case 'poly':
      drawPath(target, prim.pts, Boolean(prim.closed), paint);
      break;
    case 'text':
      drawText(target, prim, paint);
      break;
    case 'image':
      drawPicture(target, prim);
  }
}

/** Only a closed path is filled. */
function drawPath({ page, height }: Target, points: Point[], closed: boolean, paint: Paint): void {
  if (points.length < 2) return;
  const path = points.map(([x, y], i) => `${i ? 'L' : 'M'}${r2(x * K)} ${r2(y * K)}`).join(' ');
  page.drawSvgPath(closed ? `${path} Z` : path, {
    x: 0,
    y: height,
    ...paint,
    color: closed ? paint.color : undefined,
  });
}

function drawEllipse(target: Target, { cx, cy, rx, ry, rot = 0 }: EllipsePrimitive, paint: Paint): void {
  const quarters = Math.round(rot / 90);
  if (Math.abs(rot - 90 * quarters) > 1e-9) {
    const outline = Array.from({ length: 72 }, (_, i) => {
      const angle = (i * Math.PI) / 36;
      return rotPt([cx + rx * Math.cos(angle), cy + ry * Math.sin(angle)], [cx, cy], rot);
    });
    drawPath(target, outline, true, paint);
    return;
  }
  const [xScale, yScale] = (quarters % 2 ? [ry, rx] : [rx, ry]).map((radius) => Math.max(0.01, radius * K));
  target.page.drawEllipse({ ...at(target, cx, cy), xScale, yScale, ...paint });
}

/** The text as far as the font can write it, and its width. */
function measure(value: string, font: PDFFont, size: number): { text: string; width: number } {
  const measured = (text: string) => ({ text, width: font.widthOfTextAtSize(text, size) });
  const latin = WIN_ANSI.test(value) ? value : value.replace(/[^\u0020-\u007e\u00a0-\u00ff]/gu, '?');
  try {
    return measured(latin);
  } catch {
    return measured(latin.replace(/[^\u0020-\u007e]/g, '?'));
  }
}

/**
 * The writer measures a text with kerning, as the SVG shows it, but draws it without, so that it would end too late.
 * Answers the spacing that makes up for it, spread over all letters.
 */
function kerningOf(text: string, width: number, font: PDFFont, size: number): number {
  let unkerned = 0;
  for (const letter of text) unkerned += font.widthOfTextAtSize(letter, size);
  return Math.round((1000 * (width - unkerned)) / Math.max(1, text.length - 1)) / 1000;
}

function drawText(target: Target, prim: TextPrimitive, paint: Paint): void {
  const font = prim.b ? target.bold : target.regular;
  const size = Math.max(0.5, prim.s * K);
  // The SVG shows a run of blanks as one, and none at the ends.
  const { text, width } = measure(str(prim.v).split(' ').filter(Boolean).join(' '), font, size);
  const beforeAnchor = prim.anchor === 'middle' ? width / 2 : prim.anchor === 'end' ? width : 0;
  // The page turns clockwise, the PDF the other way.
  const degrees = 0 - (prim.rot ?? 0);
  const angle = (degrees * Math.PI) / 180;
  const { x, y } = at(target, prim.x, prim.y);
  target.page.drawText(text, {
    x: x - beforeAnchor * Math.cos(angle),
    y: y - beforeAnchor * Math.sin(angle),
    size,
    font,
    characterSpacing: kerningOf(text, width, font, size),
    color: paint.borderColor,
    rotate: target.writer.degrees(degrees),
    opacity: paint.borderOpacity,
  });
}

/** As large as fits its box, centred, never stretched. */
function drawPicture(target: Target, prim: ImagePrimitive): void {
  const picture = target.pictures.get(prim.href);
  if (!picture || prim.w <= 0 || prim.h <= 0) return;
  const { x, y, w, h } = fitted(prim, { w: picture.width || prim.w, h: picture.height || prim.h });
  target.page.drawImage(picture, { ...at(target, x, y + h), width: w * K, height: h * K });
}
