// The canvases of a page: a preview, over it the page canvas, over that a tile. They are shrunk to nothing before they
// are let go, which frees their memory at once.
import type { ViewerPage } from '../state.ts';

/** Kept off the GPU, where drawings queue up and then hold back a frame for seconds. */
export const OPAQUE: CanvasRenderingContext2DSettings = { alpha: false, willReadFrequently: true };

export function newCanvas(width: number, height: number): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = Math.max(1, Math.round(width));
  canvas.height = Math.max(1, Math.round(height));
  return canvas;
}

/** Frees a canvas and takes it off its page. */
export function scrap(canvas: HTMLCanvasElement | HTMLImageElement | null | undefined): void {
  if (!canvas) return;
  if (canvas instanceof HTMLCanvasElement) {
    canvas.width = 0;
    canvas.height = 0;
  }
  canvas.remove();
}

/** Puts a drawing on its page, under the canvas `above`, or over the other drawings when there is none. */
export function place(
  page: ViewerPage,
  canvas: HTMLCanvasElement | HTMLImageElement,
  above?: HTMLCanvasElement | null,
): void {
  page.el.insertBefore(canvas, above ?? page.el.querySelector(':not(canvas, img)'));
  page.el.classList.add('drawn');
}

export function dropTile(page: ViewerPage): void {
  scrap(page.tile?.canvas);
  page.tile = null;
}

export const pixels = (canvas: HTMLCanvasElement) => canvas.width * canvas.height;
