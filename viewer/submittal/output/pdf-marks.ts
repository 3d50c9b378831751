// How each kind of mark is drawn on a PDF page, and what its annotation says besides what all say.
import type { Color, PDFFont, PDFPage, Rotation } from '@cantoo/pdf-lib';
import { type Box, boxAround, boxOf } from '../../kit/geometry.ts';
import type { PdfWriter } from '../../kit/pdf-writer.ts';
import { colourOf } from '../../marks/colours.ts';
import { markUnit, type PageView, r2, rectToVp } from '../../marks/geometry.ts';
import type { MarkTool, TeamMark } from '../../marks/record.ts';
import { TEXT_SIZE } from '../../marks/text.ts';
import { leastHeight, leastWidth, sbmkTextPng } from './text-box.ts';

/** A page at scale 1 with its own /Rotate, in degrees clockwise. */
export type BurnView = PageView & { readonly rotation: number };

/** A point of the PDF page, y up. */
type Spot = readonly [x: number, y: number];

/** An annotation's entries: texts become names, lists and tables as they are. */
export type Entries = Record<string, unknown>;

/** A page with what is needed to draw on it. Lengths are multiples of its size unit u. */
export interface Paper {
  writer: PdfWriter;
  page: PDFPage;
  font: PDFFont;
  view: BurnView;
}

interface Pen extends Paper {
  u: number;
  colour: Color;
  /** Red, green and blue, each 0 to 1. */
  rgb: readonly number[];
  width: number;
  /** Upright as the page is shown. */
  upright: Rotation;
  /** The PDF point of a place in page units. */
  at(x: number, y: number): Spot;
}

/** What a drawn mark leaves to do: where its badge goes, and its annotation's own entries. */
interface Drawn {
  badge: Spot;
  entries: Entries & { Rect: readonly number[] };
}

type Draw = (pen: Pen, mark: TeamMark, box: Box) => Drawn | Promise<Drawn>;

/** The box around points, grown on every side. */
function around(spots: readonly Spot[], by: number): number[] {
  const [x1, y1, x2, y2] = boxAround(spots.map(([x, y]) => [x, y, x, y]))!;
  return [x1 - by, y1 - by, x2 + by, y2 + by];
}

const border = (width: number) => ({ W: width, S: 'S' });

const pin: Draw = ({ page, at, u, colour }, _mark, [left, top, right, bottom]) => {
  const x = (left + right) / 2;
  const y = (top + bottom) / 2;
  const tip = at(x, y);
  const head = at(x, y - 15.5 * u);
  const line = (end: Spot) =>
    page.drawLine({
      start: { x: tip[0], y: tip[1] },
      end: { x: end[0], y: end[1] },
      thickness: 2 * u,
      color: colour,
    });
  line(head);
  // The arrow that the annotation asks for.
  line(at(x - 3 * u, y - 4.5 * u));
  line(at(x + 3 * u, y - 4.5 * u));
  return {
    badge: head,
    entries: {
      Subtype: 'Line',
      Rect: around([tip, head], 8 * u),
      L: [...head, ...tip],
      LE: ['None', 'OpenArrow'],
      BS: border(2 * u),
    },
  };
};

const box: Draw = ({ page, at, colour, width }, _mark, [left, top, right, bottom]) => {
  const a = at(left, top);
  const b = at(right, bottom);
  const [x1, y1, x2, y2] = boxOf(...a, ...b);
  page.drawRectangle({
    x: x1,
    y: y1,
    width: x2 - x1,
    height: y2 - y1,
    color: colour,
    opacity: 0.08,
    borderColor: colour,
    borderWidth: width,
    borderOpacity: 1,
  });
  return { badge: a, entries: { Subtype: 'Square', Rect: [x1, y1, x2, y2], BS: border(width) } };
};

const ink: Draw = (pen, mark, frame) => {
  const points = mark.points.map(([x, y]): Spot => [r2(x), r2(y)]);
  if (points.length < 2) return other(pen, mark, frame);
  const { page, writer, colour, width } = pen;
  // The writer turns paths upside down, as drawings for the web are.
  const path = points.map(([x, y], i) => `${i ? 'L' : 'M'} ${x} ${-y}`).join(' ');
  page.drawSvgPath(path, {
    x: 0,
    y: 0,
    borderColor: colour,
    borderWidth: width,
    borderLineCap: writer.LineCapStyle.Round,
  });
  return {
    badge: points[0],
    entries: {
      Subtype: 'Ink',
      Rect: around(points, width + 1),
      InkList: [points.flat()],
      BS: border(width),
    },
  };
};

/** Pixels per page unit of a text's picture. */
const SHARP = 3;

const text: Draw = async ({ writer, page, at, u, rgb, upright }, mark, [left, top, right, bottom]) => {
  const width = Math.max(leastWidth * u, right - left);
  const height = Math.max(leastHeight * u, bottom - top);
  // A picture shows any language in letters that are joined as they should be.
  const picture = await page.doc.embedPng(sbmkTextPng(mark, width, height, u, SHARP));
  const [x, y] = at(left, top + height);
  page.drawImage(picture, { x, y, width, height, rotate: upright });

  const badge = at(left, top);
  const look = `/Helv ${r2(TEXT_SIZE * u)} Tf ${rgb.map((part) => part.toFixed(3)).join(' ')} rg`;
  return {
    badge,
    entries: {
      Subtype: 'FreeText',
      Rect: around([badge, at(left + width, top + height)], 0),
      DA: writer.PDFString.of(look),
    },
  };
};

/** A mark without a drawing of its own is a note in the margin. */
const other: Draw = ({ at }, _mark, [left, top]) => {
  const badge = at(left, top);
  return { badge, entries: { Subtype: 'Text', Rect: around([badge], 8), Name: 'Comment', Open: false } };
};

const DRAWS: Record<MarkTool, Draw> = { pin, box, ink, text, renum: other };

/** The number in a filled circle, upright as the page is shown. */
function drawBadge({ page, font, writer, u, colour, upright }: Pen, [x, y]: Spot, number: string): void {
  const white = writer.rgb(1, 1, 1);
  page.drawCircle({ x, y, size: 7 * u, color: colour, borderColor: white, borderWidth: 1.2 * u });
  const size = 9 * u;
  const angle = writer.toRadians(upright);
  const across = -font.widthOfTextAtSize(number, size) / 2;
  const up = -0.35 * size;
  page.drawText(number, {
    x: x + across * Math.cos(angle) - up * Math.sin(angle),
    y: y + across * Math.sin(angle) + up * Math.cos(angle),
    size,
    font,
    color: white,
    rotate: upright,
  });
}

/** Red, green and blue of "#rrggbb", each 0 to 1. */
export function fractions(colour: string): readonly [number, number, number] {
  const value = Number.parseInt(colour.slice(1), 16);
  return [(value >> 16) / 255, ((value >> 8) & 255) / 255, (value & 255) / 255];
}

/**
 * An appearance that shows nothing. The mark stands on the page already: a reader that drew it once more from its
 * annotation would cover the number.
 */
function empty({ doc: { context } }: PDFPage, [x1, y1, x2, y2]: readonly number[]): Entries {
  const form = { Type: 'XObject', Subtype: 'Form', BBox: [0, 0, x2 - x1, y2 - y1] };
  return { N: context.register(context.stream('', form)) };
}

/** Draws a mark with its number. Answers the entries of its annotation that depend on how it is drawn. */
export async function drawMark(paper: Paper, mark: TeamMark, number: string): Promise<Entries> {
  const { writer, view } = paper;
  const u = markUnit(view.width);
  const rgb = fractions(colourOf(mark));
  const pen: Pen = {
    ...paper,
    u,
    rgb,
    colour: writer.rgb(...rgb),
    width: (mark.width || 2) * u,
    upright: writer.degrees(view.rotation),
    at(x, y) {
      const [px, py] = view.convertToPdfPoint(x, y);
      return [px, py];
    },
  };
  const { badge, entries } = await DRAWS[mark.tool](pen, mark, rectToVp(view, mark.rect));
  drawBadge(pen, badge, number);
  return { C: rgb, ...entries, AP: empty(pen.page, entries.Rect) };
}
