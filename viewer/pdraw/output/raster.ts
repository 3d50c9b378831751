// A page as pixels, by way of its SVG, and pixels as a JPEG file. The only part of the outputs that needs a browser.
import { b64ToBytes } from '../../kit/base64.ts';
import { fitted } from '../base/frames.ts';
import type { SheetPage } from '../pages/page.ts';
import { renderSVG } from './svg.ts';

const JPEG = 'image/jpeg';

/** The page on white, as large as fits `width` × `height` pixels. */
export async function rasterize(page: SheetPage, width: number, height: number): Promise<HTMLCanvasElement> {
  const svg = renderSVG(
    { ...page, prims: page.prims.filter((prim) => prim.t !== 'image') },
    { width, height },
  );
  const drawing = await load(`data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`);
  const canvas = onWhite(drawing, width, height);
  await drawPictures(canvas, page);
  return canvas;
}

/** iPhones may draw an SVG before the pictures in it have come, so the logo is drawn by itself. */
async function drawPictures(canvas: HTMLCanvasElement, page: SheetPage): Promise<void> {
  const sheet = fitted({ x: 0, y: 0, w: canvas.width, h: canvas.height }, page);
  const scale = sheet.w / page.w;
  for (const prim of page.prims) {
    if (prim.t !== 'image' || !prim.href) continue;
    const picture = await load(prim.href).catch(() => null);
    if (!picture) continue;
    const { x, y, w, h } = fitted(prim, { w: picture.width, h: picture.height });
    canvas
      .getContext('2d')!
      .drawImage(picture, sheet.x + x * scale, sheet.y + y * scale, w * scale, h * scale);
  }
}

async function load(address: string): Promise<HTMLImageElement> {
  const picture = new Image();
  await new Promise((loaded, failed) => {
    picture.onload = loaded;
    picture.onerror = () => failed(new Error('svg_raster_failed'));
    picture.src = address;
  });
  return picture;
}

export function onWhite(picture: CanvasImageSource, width: number, height: number): HTMLCanvasElement {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d');
  if (!context) throw new Error('No memory for the picture');
  context.fillStyle = '#fff';
  context.fillRect(0, 0, width, height);
  // Thin lines would break up in a thumbnail.
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, width, height);
  return canvas;
}

/** Gives a canvas's memory back at once. iOS counts it until the next collection, and then refuses new ones. */
export function release(canvas: HTMLCanvasElement): void {
  canvas.width = canvas.height = 0;
}

/** Without a quality the canvas takes its own. */
export async function canvasJpeg(canvas: HTMLCanvasElement, quality?: number): Promise<Blob> {
  const file = canvas.toBlob
    ? await new Promise<Blob | null>((done) => canvas.toBlob(done, JPEG, quality))
    : new Blob([b64ToBytes(canvas.toDataURL(JPEG, quality).split(',')[1])], { type: JPEG });
  if (!file?.size) throw new Error('The picture could not be encoded');
  return file;
}

export async function blobBytes(file: Blob): Promise<Uint8Array> {
  if (file.arrayBuffer) return new Uint8Array(await file.arrayBuffer());
  return new Promise((read, failed) => {
    const reader = new FileReader();
    reader.onload = () => read(new Uint8Array(reader.result as ArrayBuffer));
    reader.onerror = () => failed(reader.error);
    reader.readAsArrayBuffer(file);
  });
}

/** The whole page as one JPEG, for a PDF page whose text the standard fonts cannot write. */
export async function rasterPageJpeg(page: SheetPage, dpi?: number): Promise<Uint8Array> {
  const pixels = (millimetres: number) => Math.round((millimetres / 25.4) * (dpi || 200));
  const canvas = await rasterize(page, pixels(page.w), pixels(page.h));
  try {
    return await blobBytes(await canvasJpeg(canvas, 0.88));
  } finally {
    release(canvas);
  }
}
