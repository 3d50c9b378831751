// Marks drawn on a canvas: all kinds over the picture of a page, and a text mark as a picture of its own.
import type { Box } from '../../kit/geometry.ts';
import { colourOf } from '../../marks/colours.ts';
import { type PageView, rectToVp } from '../../marks/geometry.ts';
import type { MarkTool, TeamMark } from '../../marks/record.ts';
import { LINE_PITCH, paintedLines, TEXT_MARGIN, TEXT_SIZE } from '../../marks/text.ts';
import { newCanvas, scrap } from '../pages/canvases.ts';

/** Of the colour inside a box, and of the white under a text. */
export const TINT_OPACITY = 0.08;
export const PAPER_OPACITY = 0.82;

interface Brush {
  surface: CanvasRenderingContext2D;
  view: PageView;
  u: number;
  colour: string;
  width: number;
  number: string;
}

type Point = readonly number[];

function paintNumber({ surface, u, number }: Brush, x: number, y: number): void {
  surface.fillStyle = '#fff';
  surface.font = `bold ${9 * u}px sans-serif`;
  surface.textAlign = 'center';
  surface.textBaseline = 'middle';
  surface.fillText(number, x, y);
}

/** Fills the current path with the mark's colour, with a white rim. */
function fillRimmed({ surface, u, colour }: Brush): void {
  surface.fillStyle = colour;
  surface.fill();
  surface.strokeStyle = '#fff';
  surface.lineWidth = 1.2 * u;
  surface.stroke();
}

function badge(brush: Brush, [x, y]: Point): void {
  const { surface, u } = brush;
  surface.beginPath();
  surface.arc(x, y, 7 * u, 0, 2 * Math.PI);
  fillRimmed(brush);
  paintNumber(brush, x, y + 0.5 * u);
}

/** Draws a mark and answers where its badge goes; null when it has none. */
type Paint = (brush: Brush, mark: TeamMark, box: Box) => Point | null;

const pin: Paint = (brush, _mark, [left, top, right, bottom]) => {
  const { surface, u } = brush;
  const x = (left + right) / 2;
  const y = (top + bottom) / 2;
  surface.beginPath();
  surface.moveTo(x, y);
  surface.lineTo(x - 6 * u, y - 13 * u);
  surface.arc(x, y - 15.5 * u, 6.6 * u, 0.85 * Math.PI, 0.15 * Math.PI);
  surface.closePath();
  fillRimmed(brush);
  paintNumber(brush, x, y - 15.5 * u);
  return null;
};

const box: Paint = ({ surface, colour, width }, _mark, [left, top, right, bottom]) => {
  surface.globalAlpha = TINT_OPACITY;
  surface.fillStyle = colour;
  surface.fillRect(left, top, right - left, bottom - top);
  surface.globalAlpha = 1;
  surface.strokeStyle = colour;
  surface.lineWidth = width;
  surface.strokeRect(left, top, right - left, bottom - top);
  return [left, top];
};

const ink: Paint = ({ surface, view, colour, width }, { points }) => {
  if (!points.length) return null;
  const line = points.map(([x, y]) => view.convertToViewportPoint(x, y));
  surface.beginPath();
  for (const [x, y] of line) surface.lineTo(x, y);
  surface.strokeStyle = colour;
  surface.lineWidth = width;
  surface.lineCap = 'round';
  surface.lineJoin = 'round';
  surface.stroke();
  return line[0];
};

interface Frame {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Where a text mark is drawn: its box, but never too small for a letter. */
export const textFrame = ([left, top, right, bottom]: Box, u: number): Frame => ({
  x: left,
  y: top,
  width: Math.max(8 * u, right - left),
  height: Math.max(1.3 * TEXT_SIZE * u, bottom - top),
});

/**
 * Draws a text mark's dashed outline and its words, broken into lines for a box of `wrapAt`.
 * `u` is the size unit in the surface's pixels.
 */
function paintTextBox(
  surface: CanvasRenderingContext2D,
  mark: TeamMark,
  { x, y, width, height }: Frame,
  wrapAt: number,
  u: number,
): void {
  const colour = colourOf(mark);
  surface.strokeStyle = colour;
  surface.lineWidth = 0.8 * u;
  surface.setLineDash([3 * u, 2 * u]);
  surface.strokeRect(x, y, width, height);

  const size = TEXT_SIZE * u;
  surface.fillStyle = colour;
  surface.font = `${size}px Arial, sans-serif`;
  for (const [i, { text, rtl, width: widest }] of paintedLines(mark, wrapAt, u).entries()) {
    surface.direction = rtl ? 'rtl' : 'ltr';
    surface.textAlign = rtl ? 'right' : 'left';
    const start = rtl ? x + width - TEXT_MARGIN * u : x + TEXT_MARGIN * u;
    surface.fillText(text, start, y + size + i * LINE_PITCH * u, widest || undefined);
  }
}

/** A text mark without its paper, for a box of page units at `k` pixels per unit, as a PNG data URL. */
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

const text: Paint = ({ surface, u }, mark, box) => {
  const frame = textFrame(box, u);
  surface.save();
  surface.fillStyle = `rgb(255 255 255 / ${PAPER_OPACITY})`;
  surface.fillRect(frame.x, frame.y, frame.width, frame.height);
  paintTextBox(surface, mark, frame, box[2] - box[0], u);
  surface.restore();
  return [frame.x, frame.y];
};

const PAINTS: Record<MarkTool, Paint> = { pin, box, ink, text, renum: () => null };

/** Draws marks with their numbers over a page; `view` and the size unit `u` are in the surface's pixels. */
export function paintMarksOnCanvas(
  surface: CanvasRenderingContext2D,
  view: PageView,
  u: number,
  marks: readonly TeamMark[],
  numbers: ReadonlyMap<string, number>,
): void {
  for (const mark of marks) {
    const brush: Brush = {
      surface,
      view,
      u,
      colour: colourOf(mark),
      width: (mark.width || 2) * u,
      number: String(numbers.get(mark.id) ?? ''),
    };
    surface.save();
    const at = PAINTS[mark.tool](brush, mark, rectToVp(view, mark.rect));
    if (at) badge(brush, at);
    surface.restore();
  }
}
