// Text marks in pictures: with the same lines as on the screen, whatever the size.

import { colourOf } from '../../marks/colours.ts';
import type { TeamMark } from '../../marks/record.ts';
import {
  isRtlText,
  LINE_PITCH,
  MEASURED_AT,
  TEXT_MARGIN,
  TEXT_SIZE,
  textLines,
  textWidth,
} from '../../marks/text.ts';
import { newCanvas, scrap } from '../pages/canvases.ts';

/** The least size of a drawn text box, in u. */
export const leastWidth = 8;
export const leastHeight = 1.3 * TEXT_SIZE;

interface Frame {
  x: number;
  y: number;
  width: number;
  height: number;
}

/**
 * Draws a text mark into a frame: white paper, a dashed outline and the words, broken into lines for a box of
 * `wrapAt`. `u` is the size unit in the surface's pixels.
 */
export function paintTextBox(
  surface: CanvasRenderingContext2D,
  mark: TeamMark,
  { x, y, width, height }: Frame,
  wrapAt: number,
  u: number,
): void {
  const colour = colourOf(mark);
  surface.fillStyle = 'rgb(255 255 255 / .82)';
  surface.fillRect(x, y, width, height);
  surface.strokeStyle = colour;
  surface.lineWidth = 0.8 * u;
  surface.setLineDash([3 * u, 2 * u]);
  surface.strokeRect(x, y, width, height);

  const size = TEXT_SIZE * u;
  const rtl = isRtlText(mark.text);
  surface.fillStyle = colour;
  surface.font = `${size}px Arial, sans-serif`;
  surface.direction = rtl ? 'rtl' : 'ltr';
  surface.textAlign = rtl ? 'right' : 'left';
  const start = rtl ? x + width - TEXT_MARGIN * u : x + TEXT_MARGIN * u;
  for (const [i, line] of textLines(mark, wrapAt, u).entries()) {
    const widest = mark.wrap && line ? (textWidth(line) * size) / MEASURED_AT : undefined;
    surface.fillText(line, start, y + size + i * LINE_PITCH * u, widest);
  }
}

/** A picture of a text mark for a box of page units, `k` pixels per unit, as a data URL. */
export function sbmkTextPng(mark: TeamMark, width: number, height: number, u: number, k: number): string {
  const canvas = newCanvas(Math.max(2, width * k), Math.max(2, height * k));
  const surface = canvas.getContext('2d')!;
  // The outline runs inside the picture's edge.
  const frame = { x: 0.5, y: 0.5, width: canvas.width - 1, height: canvas.height - 1 };
  paintTextBox(surface, mark, frame, width * k, u * k);
  const url = canvas.toDataURL('image/png');
  scrap(canvas);
  return url;
}
