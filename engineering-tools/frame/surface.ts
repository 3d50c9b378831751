// Canvas drawings: a surface that is sharp on every screen, and the strokes and texts that charts are made of.
import { byId } from './dom.ts';

export interface Surface {
  g: CanvasRenderingContext2D;
  /** Size in px to lay the drawing out in. */
  width: number;
  height: number;
}

/** At least two dots per px, so that phones and paper show clean lines. */
const dotsPerPx = () => Math.max(2, Math.ceil(devicePixelRatio));

/** Size of a drawing in px, and how it follows the room that the page has for it. */
export interface DrawingSize {
  width: number;
  height: number;
  /** In less room the drawing is laid out narrower, down to this; only below that it is scaled down. */
  least?: number;
  /** In more room the drawing is laid out wider. */
  fill?: boolean;
}

/** Drawings for paper are made while the page still has the screen's layout. */
let printing = false;
/** Room on A4 for a drawing alone and for one of a pair, px. Laid out in it, a drawing need not be scaled down. */
const PAPER = { whole: 690, half: 332 };
/** The smallest text on paper, px: 8 pt. */
const PAPER_TEXT = 10.7;

/** Widths of the areas that hold drawings. Measuring one makes the browser lay the whole page out at once. */
let rooms = new WeakMap<HTMLElement, number>();
addEventListener('resize', () => {
  rooms = new WeakMap();
});

function roomOf(area: HTMLElement): number {
  const room = rooms.get(area) ?? area.clientWidth;
  if (room > 0) rooms.set(area, room); // A hidden area has no width yet.
  return room;
}

/** Clears a canvas and fills it with the background. */
export function openSurface(id: string, size: DrawingSize, background: string): Surface {
  const canvas = byId<HTMLCanvasElement>(id);
  const area = canvas.parentElement as HTMLElement;
  area.style.background = background; // No seam beside a drawing that is narrower than its area.
  const room =
    (printing ? PAPER[area.closest('.diagram-pair') ? 'half' : 'whole'] : roomOf(area)) || size.width;
  const least = printing ? 0 : (size.least ?? size.width);
  const most = size.fill ? Math.max(room, size.width) : size.width;
  const width = Math.min(most, Math.max(room, least));
  const dots = dotsPerPx();
  const [dotsWide, dotsHigh] = [Math.round(width * dots), Math.round(size.height * dots)];
  if (canvas.width !== dotsWide || canvas.height !== dotsHigh) {
    canvas.width = dotsWide;
    canvas.height = dotsHigh;
    canvas.style.width = `${width}px`;
  }
  const g = canvas.getContext('2d') as CanvasRenderingContext2D;
  g.setTransform(dots, 0, 0, dots, 0, 0);
  g.globalAlpha = 1;
  g.lineWidth = 1;
  g.setLineDash([]);
  g.direction = 'ltr'; // Drawings stay English on an Arabic page.
  g.fillStyle = background;
  g.fillRect(0, 0, width, size.height);
  return { g, width, height: size.height };
}

/** The plot area of a chart inside its margins. */
export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
  right: number;
  bottom: number;
}

export function plotBox(
  { width, height }: Surface,
  margin: { left: number; right: number; top: number; bottom: number },
): Box {
  const right = width - margin.right;
  const bottom = height - margin.bottom;
  return {
    left: margin.left,
    top: margin.top,
    right,
    bottom,
    width: right - margin.left,
    height: bottom - margin.top,
  };
}

export type Point = readonly [x: number, y: number];

export interface Stroke {
  colour: string;
  width?: number;
  /** Lengths on and off, in px. */
  dash?: readonly number[];
}

/** A line through the points. */
export function line(
  { g }: Surface,
  points: readonly Point[],
  { colour, width = 1, dash = [] }: Stroke,
): void {
  g.beginPath();
  for (const point of points) g.lineTo(...point);
  g.strokeStyle = colour;
  g.lineWidth = width;
  g.setLineDash([...dash]);
  g.stroke();
  g.setLineDash([]);
}

/** A horizontal line through a plot. */
export function lineAcross(surface: Surface, { left, right }: Box, y: number, stroke: Stroke): void {
  const ends: Point[] = [
    [left, y],
    [right, y],
  ];
  line(surface, ends, stroke);
}

/** A vertical line through a plot. */
export function lineDown(surface: Surface, { top, bottom }: Box, x: number, stroke: Stroke): void {
  const ends: Point[] = [
    [x, top],
    [x, bottom],
  ];
  line(surface, ends, stroke);
}

/** The left and the bottom edge of a plot. */
export function axes(surface: Surface, { left, top, right, bottom }: Box, stroke: Stroke): void {
  const corner: Point = [left, bottom];
  line(surface, [[left, top], corner, [right, bottom]], stroke);
}

export interface Lettering {
  colour: string;
  /** px; 10 unless told. */
  size?: number;
  bold?: boolean;
  align?: 'left' | 'center' | 'right';
  /** Turned to read upwards, as along a vertical axis. */
  upright?: boolean;
}

const font = ({ size = 10, bold = false }: Lettering) =>
  `${bold ? 'bold ' : ''}${printing ? Math.max(size, PAPER_TEXT) : size}px 'Segoe UI', system-ui, sans-serif`;

/** Width of a text in px. */
export function textWidth({ g }: Surface, text: string, lettering: Lettering): number {
  g.font = font(lettering);
  return g.measureText(text).width;
}

/** A text whose baseline starts, is centred or ends at the point. */
export function label({ g }: Surface, text: string, [x, y]: Point, lettering: Lettering): void {
  const { colour, align = 'left', upright = false } = lettering;
  g.save();
  g.translate(x, y);
  if (upright) g.rotate(-Math.PI / 2);
  g.font = font(lettering);
  g.fillStyle = colour;
  g.textAlign = align;
  g.fillText(text, 0, 0);
  g.restore();
}

/**
 * Draws again when the page gets wider or narrower, and for paper.
 * `redraw` must do nothing without a result.
 */
export function followPage(redraw: () => void): void {
  let width = innerWidth;
  addEventListener('resize', () => {
    if (innerWidth === width) return;
    width = innerWidth;
    requestAnimationFrame(redraw);
  });
  for (const event of ['beforeprint', 'afterprint']) {
    addEventListener(event, () => {
      printing = event === 'beforeprint';
      redraw();
    });
  }
}
