import { type Line, typeset } from './font/typeset.ts';

/**
 * A page as a list of what is drawn on it, in millimetres from its top left corner. The PDF is written from
 * it, and so are the words and boxes that the app's server knows of a page.
 */
export interface Page {
  w: number;
  h: number;
  /** The page's own turn in the PDF (/Rotate); it is drawn as it is read. */
  rotate: 0 | 90;
  marks: Mark[];
  links: Link[];
}

export type XY = readonly [x: number, y: number];
export type Rect = readonly [x: number, y: number, w: number, h: number];

export interface Stroke {
  /** Line width, mm. */
  width?: number;
  colour?: string;
  dash?: readonly number[];
  fill?: string;
}

export type Mark =
  | ({ is: 'path'; points: readonly XY[]; closed?: boolean } & Stroke)
  | ({ is: 'circle'; x: number; y: number; r: number } & Stroke)
  /** A half circle over or beside a point, open towards `side`. */
  | ({ is: 'arc'; x: number; y: number; r: number; from: number; to: number } & Stroke)
  | TextMark;

export interface TextMark {
  is: 'text';
  /** Start of the base line. */
  x: number;
  y: number;
  size: number;
  /** 90: written upwards. */
  turn: 0 | 90;
  colour?: string;
  text: string;
  line: Line;
  bold: boolean;
}

export type Target = { page: number } | { url: string } | { name: string };

export interface Link {
  box: Rect;
  to: Target;
}

export interface TextStyle {
  size?: number;
  bold?: boolean;
  align?: 'start' | 'middle' | 'end';
  turn?: 0 | 90;
  colour?: string;
}

/** The usual line widths, mm: hairlines, outlines of symbols, wires, frames, busbars. */
export const LINE = { hair: 0.13, thin: 0.18, normal: 0.25, wire: 0.3, frame: 0.5, heavy: 0.7 } as const;

/** Draws on a page. All measures are millimetres, y down. */
export class Pen {
  constructor(readonly page: Page) {}

  line(points: readonly XY[], stroke: Stroke = {}): void {
    this.page.marks.push({ is: 'path', points, ...stroke });
  }

  shape(points: readonly XY[], stroke: Stroke = {}): void {
    this.page.marks.push({ is: 'path', points, closed: true, ...stroke });
  }

  rect(x: number, y: number, w: number, h: number, stroke: Stroke = {}): void {
    this.shape(
      [
        [x, y],
        [x + w, y],
        [x + w, y + h],
        [x, y + h],
      ],
      stroke,
    );
  }

  circle(x: number, y: number, r: number, stroke: Stroke = {}): void {
    this.page.marks.push({ is: 'circle', x, y, r, ...stroke });
  }

  /** Part of a circle between two angles in degrees, clockwise from the right. */
  arc(x: number, y: number, r: number, from: number, to: number, stroke: Stroke = {}): void {
    this.page.marks.push({ is: 'arc', x, y, r, from, to, ...stroke });
  }

  dot(x: number, y: number, r = 0.6): void {
    this.circle(x, y, r, { fill: '#000', width: 0 });
  }

  /** Writes a text and gives the box it takes. */
  text(x: number, y: number, text: string, style: TextStyle = {}): Rect {
    const { size = 2.8, bold = false, align = 'start', turn = 0, colour } = style;
    if (!text) return [x, y, 0, 0];
    const line = typeset(text, bold);
    const back = ({ start: 0, middle: 0.5, end: 1 }[align] * line.width * size) / 1000;
    const mark: TextMark = {
      is: 'text',
      x: turn ? x : x - back,
      y: turn ? y + back : y,
      size,
      turn,
      text,
      line,
      bold,
      ...(colour ? { colour } : {}),
    };
    this.page.marks.push(mark);
    return boxOf(mark);
  }

  link(box: Rect, to: Target): void {
    this.page.links.push({ box, to });
  }
}

/** The box of a written text, from its base line to the top of its capitals. */
export function boxOf({ x, y, size, turn, line }: TextMark): Rect {
  const width = (line.width * size) / 1000;
  return turn ? [x - 0.72 * size, y - width, 0.72 * size, width] : [x, y - 0.72 * size, width, 0.72 * size];
}

/** How wide a text is, mm. */
export const widthOf = (text: string, size: number, bold = false) =>
  (typeset(text, bold).width * size) / 1000;

export const overlap = (a: Rect, b: Rect) =>
  a[0] < b[0] + b[2] && b[0] < a[0] + a[2] && a[1] < b[1] + b[3] && b[1] < a[1] + a[3];
