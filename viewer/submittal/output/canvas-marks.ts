// Marks over the picture of a page.

import type { Box } from '../../kit/geometry.ts';
import { colourOf } from '../../marks/colours.ts';
import { type PageView, rectToVp } from '../../marks/geometry.ts';
import type { MarkTool, TeamMark } from '../../marks/record.ts';
import { leastHeight, leastWidth, paintTextBox } from './text-box.ts';

interface Brush {
  surface: CanvasRenderingContext2D;
  view: PageView;
  u: number;
  colour: string;
  width: number;
  number: string;
}

type Spot = readonly number[];

function digits({ surface, u, number }: Brush, x: number, y: number): void {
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

function badge(brush: Brush, [x, y]: Spot): void {
  const { surface, u } = brush;
  surface.beginPath();
  surface.arc(x, y, 7 * u, 0, 2 * Math.PI);
  fillRimmed(brush);
  digits(brush, x, y + 0.5 * u);
}

/** Draws a mark and answers where its badge goes; null when it has none. */
type Paint = (brush: Brush, mark: TeamMark, box: Box) => Spot | null;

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
  digits(brush, x, y - 15.5 * u);
  return null;
};

const box: Paint = ({ surface, colour, width }, _mark, [left, top, right, bottom]) => {
  surface.globalAlpha = 0.08;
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

const text: Paint = ({ surface, u }, mark, [left, top, right, bottom]) => {
  const frame = {
    x: left,
    y: top,
    width: Math.max(leastWidth * u, right - left),
    height: Math.max(leastHeight * u, bottom - top),
  };
  surface.save();
  paintTextBox(surface, mark, frame, right - left, u);
  surface.restore();
  return [left, top];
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
