// The offer picture as a JPEG of fixed pixel size that stays small, with the thumbnail that the pickers show.
import { bytesToB64 } from '../../kit/base64.ts';
import type { Rules, SheetRules } from '../base/rules.ts';
import { int } from '../base/values.ts';
import type { SheetPage } from '../pages/page.ts';
import { blobBytes, canvasJpeg, onWhite, rasterize, release } from './raster.ts';

interface Thumbnail {
  thumb_b64: string;
  /** Bytes. */
  thumb_size: number;
  thumb_w: number;
  thumb_h: number;
}

/** The thumbnail's fields are missing when it could not be made. */
export interface JpgResult extends Partial<Thumbnail> {
  bytes: Uint8Array;
  size: number;
  /** The quality that was kept; undefined when the rules name none. */
  q?: number;
  /** Pixels. */
  w: number;
  h: number;
  b64: string;
}

export async function renderJPG(page: SheetPage, { sheet }: Rules): Promise<JpgResult> {
  const { jpg_w: w, jpg_h: h } = sheet;
  const canvas = await rasterize(page, w, h);
  try {
    const { bytes, q } = await encodeWithinTarget(canvas, sheet);
    const thumbnail = await thumbnailOf(canvas, Math.max(80, int(sheet.thumb_w, 320))).catch(() => null);
    return { bytes, size: bytes.length, q, w, h, b64: bytesToB64(bytes), ...thumbnail };
  } finally {
    release(canvas);
  }
}

/** The first quality whose file is small enough, or else the last one. */
async function encodeWithinTarget(canvas: HTMLCanvasElement, { jpg_q, jpg_target }: SheetRules) {
  for (let i = 0; ; i++) {
    const bytes = await blobBytes(await canvasJpeg(canvas, jpg_q[i]));
    if (bytes.length <= jpg_target || i >= jpg_q.length - 1) return { bytes, q: jpg_q[i] };
  }
}

async function thumbnailOf(canvas: HTMLCanvasElement, width: number): Promise<Thumbnail> {
  const height = Math.max(1, Math.round((width * canvas.height) / canvas.width));
  const bytes = await blobBytes(await canvasJpeg(onWhite(canvas, width, height), 0.8));
  return { thumb_b64: bytesToB64(bytes), thumb_size: bytes.length, thumb_w: width, thumb_h: height };
}
