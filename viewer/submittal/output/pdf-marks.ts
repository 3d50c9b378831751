// How each kind of mark is drawn in a PDF, and the entries of its annotation that follow from that. Marks are drawn in
// page units, as on the screen; a matrix takes them to the PDF's own coordinates.
import type { PDFContext, PDFRef, StandardFontEmbedder } from '@cantoo/pdf-lib';
import { type Box, boxAround, boxOf } from '../../kit/geometry.ts';
import { colourOf } from '../../marks/colours.ts';
import { markUnit, type PageView, r2, rectToVp } from '../../marks/geometry.ts';
import type { MarkTool, TeamMark } from '../../marks/record.ts';
import { TEXT_SIZE } from '../../marks/text.ts';
import { PAPER_OPACITY, sbmkTextPng, TINT_OPACITY, textFrame } from './canvas-marks.ts';
import type { PdfFile } from './pdf/file.ts';

/** An annotation's entries: texts become names, arrays and objects stay what they are. */
export type Entries = NonNullable<Parameters<PDFContext['stream']>[1]>;

/** The font of the marks' numbers, embedded in the file. */
export interface NumberFont {
  metrics: StandardFontEmbedder;
  ref: PDFRef;
}

type Point = readonly number[];

interface Pen {
  file: PdfFile;
  view: PageView;
  /** The size unit and the mark's line width, in page units. */
  u: number;
  width: number;
  /** Red, green and blue, each 0 to 1. */
  rgb: readonly number[];
  /** A length in page units as the PDF counts it: a very large sheet declares a unit of several points. */
  toPdf(length: number): number;
}

/** A mark as PDF operators, in page units. Its colour and line width are set already. */
interface Shape {
  /** The opaque lines, without the badge. */
  strokes: string;
  /** The translucent fill under them. */
  fill?: string;
  picture?: PDFRef;
  /** The corners of the strokes, where they leave the inside of the box free. */
  outline?: readonly Point[];
  badge: Point;
  /** The shape's box, and how far the annotation reaches beyond it. */
  box: Box;
  margin: number;
  entries: Entries;
}

type Draw = (pen: Pen, mark: TeamMark, box: Box) => Shape | Promise<Shape>;

/** The radius of a badge and the width of its white rim, in u. With the rim it stays within `BADGE_REACH`. */
const BADGE_RADIUS = 7;
const BADGE_RIM = 1.2;
const BADGE_REACH = 8;

/** Operands. PDF knows no exponents. */
const numbers = (...values: readonly number[]) => values.map((value) => +value.toFixed(5)).join(' ');

const line = (points: readonly Point[]) =>
  `${points.map((point, i) => `${numbers(...point)} ${i ? 'l' : 'm'}`).join(' ')} S`;

const rectangle = ([left, top, right, bottom]: Box) => `${numbers(left, top, right - left, bottom - top)} re`;

const around = (points: readonly Point[]) => boxAround(points.map(([x, y]) => [x, y, x, y]))!;

const border = ({ toPdf }: Pen, width: number) => ({ W: r2(toPdf(width)), S: 'S' });

/** Tells readers where the shape lies in an annotation that is larger, to hold the badge. */
const inset = ({ toPdf }: Pen, margin: number) => Array(4).fill(r2(toPdf(margin)));

const pin: Draw = (pen, _mark, [left, top, right, bottom]) => {
  const { view, u } = pen;
  const x = (left + right) / 2;
  const y = (top + bottom) / 2;
  const tip = [x, y];
  const head = [x, y - 15.5 * u];
  // The arrow that the annotation asks for.
  const barbs = [-3, 3].map((side) => [x + side * u, y - 4.5 * u]);
  return {
    strokes: `${numbers(2 * u)} w ${[head, ...barbs].map((end) => line([tip, end])).join(' ')}`,
    badge: head,
    box: around([tip, head]),
    margin: BADGE_REACH * u,
    entries: {
      Subtype: 'Line',
      L: [head, tip].flatMap(([px, py]) => view.convertToPdfPoint(px, py)),
      LE: ['None', 'OpenArrow'],
      BS: border(pen, 2 * u),
    },
  };
};

const box: Draw = (pen, _mark, frame) => {
  const margin = Math.max(BADGE_REACH * pen.u, pen.width);
  const [left, top, right, bottom] = frame;
  return {
    outline: [
      [left, top],
      [right, top],
      [right, bottom],
      [left, bottom],
      [left, top],
    ],
    strokes: `${rectangle(frame)} S`,
    fill: `/Tint gs ${rectangle(frame)} f`,
    badge: frame.slice(0, 2),
    box: frame,
    margin,
    entries: { Subtype: 'Square', RD: inset(pen, margin), BS: border(pen, pen.width) },
  };
};

const ink: Draw = (pen, mark, frame) => {
  if (mark.points.length < 2) return note(pen, mark, frame);
  const stored = mark.points.map(([x, y]) => [r2(x), r2(y)]);
  const points = stored.map(([x, y]) => pen.view.convertToViewportPoint(x, y));
  return {
    strokes: `1 J 1 j ${line(points)}`,
    outline: points,
    badge: points[0],
    box: around(points),
    margin: Math.max(BADGE_REACH * pen.u, pen.width + 1),
    entries: { Subtype: 'Ink', InkList: [stored.flat()], BS: border(pen, pen.width) },
  };
};

/** A picture as the writer holds it. */
interface Pixels {
  rgbChannel: Uint8Array;
  alphaChannel?: Uint8Array;
}

/** Embeds a PNG that is drawn in one colour on nothing. */
async function embedPicture(
  { writer, context }: PdfFile,
  url: string,
  rgb: readonly number[],
): Promise<PDFRef> {
  const png = await writer.PngEmbedder.for(writer.toUint8Array(url));
  // A canvas makes what is transparent black, and readers that scale the picture down mix that into the letters.
  const { rgbChannel, alphaChannel } = (png as unknown as { image: Pixels }).image;
  const colour = rgb.map((part) => Math.round(part * 255));
  alphaChannel?.forEach((alpha, pixel) => {
    if (!alpha) rgbChannel.set(colour, 3 * pixel);
  });
  return png.embedIntoContext(context);
}

/** Pixels per page unit of a text's picture, and the most pixels that a phone is asked to hold for one. */
const TEXT_SHARPNESS = 3;
const MOST_TEXT_PIXELS = 4e6;

const text: Draw = async (pen, mark, stored) => {
  const { file, u, rgb, toPdf } = pen;
  const { x, y, width, height } = textFrame(stored, u);
  const frame: Box = [x, y, x + width, y + height];
  const k = Math.min(TEXT_SHARPNESS, Math.sqrt(MOST_TEXT_PIXELS / (width * height)));
  // A picture shows any language in letters that are joined as they should be.
  const picture = await embedPicture(file, sbmkTextPng(mark, width, height, u, k), rgb);
  const look = `/Helv ${r2(toPdf(TEXT_SIZE * u))} Tf ${rgb.map((part) => part.toFixed(3)).join(' ')} rg`;
  return {
    strokes: `${numbers(width, 0, 0, -height, x, y + height)} cm /Text Do`,
    fill: `/Paper gs 1 g ${rectangle(frame)} f`,
    picture,
    badge: [x, y],
    box: frame,
    margin: BADGE_REACH * u,
    entries: { Subtype: 'FreeText', RD: inset(pen, BADGE_REACH * u), DA: file.writer.PDFString.of(look) },
  };
};

/** A mark without a drawing of its own is a sticky note. */
const note: Draw = ({ u }, _mark, [left, top]) => ({
  strokes: '',
  badge: [left, top],
  box: [left, top, left, top],
  margin: BADGE_REACH * u,
  entries: { Subtype: 'Text', Name: 'Comment', Open: false },
});

const DRAWS: Record<MarkTool, Draw> = { pin, box, ink, text, renum: note };

/** Four curves whose control points lie this many radii from their ends make a circle. */
const KAPPA = 0.5523;

function circle([x, y]: Point, radius: number): string {
  const quarters = [
    [1, 0],
    [0, 1],
    [-1, 0],
    [0, -1],
  ].map(([a, b]) => {
    const at = (along: number, across: number) =>
      numbers(x + radius * (along * a - across * b), y + radius * (along * b + across * a));
    return `${at(1, KAPPA)} ${at(KAPPA, 1)} ${at(0, 1)} c`;
  });
  return `${numbers(x + radius, y)} m ${quarters.join(' ')} h`;
}

/** The number in a filled circle. */
function badge([x, y]: Point, number: string, u: number, font: NumberFont): string {
  const size = 9 * u;
  const start = numbers(x - font.metrics.widthOfTextAtSize(number, size) / 2, y + 0.35 * size);
  return `1 G ${numbers(BADGE_RIM * u)} w ${circle([x, y], BADGE_RADIUS * u)} B
1 g BT /Number ${numbers(size)} Tf 1 0 0 -1 ${start} Tm (${number}) Tj ET`;
}

/** Red, green and blue of "#rrggbb", each 0 to 1. */
export function fractions(colour: string): readonly [number, number, number] {
  const value = Number.parseInt(colour.slice(1), 16);
  return [(value >> 16) / 255, ((value >> 8) & 255) / 255, (value & 255) / 255];
}

/** A mark as forms in the PDF's own coordinates. */
export interface DrawnMark {
  /** Holds all of it, the badge too. */
  rect: Box;
  /** All of it, for the page's content. */
  whole: PDFRef;
  /** Its opaque part, which looks the same when it is drawn twice. */
  opaque: PDFRef;
  /** Boxes that hold the opaque part between them. */
  inked: Box[];
  entries: Entries;
}

function form({ context }: PdfFile, box: Box, operators: string, Resources: Entries): PDFRef {
  const dict = { Type: 'XObject', Subtype: 'Form', BBox: [...box], Resources: context.obj(Resources) };
  return context.register(context.flateStream(operators, dict));
}

/** Draws a mark with its number, upright as the page is shown. `view` is the page at scale 1. */
export async function drawMark(
  file: PdfFile,
  font: NumberFont,
  view: PageView,
  mark: TeamMark,
  number: string,
): Promise<DrawnMark> {
  const origin = view.convertToPdfPoint(0, 0);
  const axis = (x: number, y: number) => view.convertToPdfPoint(x, y).map((value, i) => value - origin[i]);
  const u = markUnit(view.width);
  const rgb = fractions(colourOf(mark));
  const width = (mark.width > 0 ? mark.width : 2) * u;
  const pen: Pen = { file, view, u, rgb, width, toPdf: (length) => Math.hypot(...axis(length, 0)) };
  const shape = await DRAWS[mark.tool](pen, mark, rectToVp(view, mark.rect));

  const grown = ([left, top, right, bottom]: Box, margin: number): Box => {
    const [x1, y1] = view.convertToPdfPoint(left - margin, top - margin);
    const [x2, y2] = view.convertToPdfPoint(right + margin, bottom + margin);
    return boxOf(r2(x1), r2(y1), r2(x2), r2(y2));
  };
  const rect = grown(shape.box, shape.margin);
  const strokes = shape.outline?.map((point, i, all) =>
    grown(around([all[i - 1] ?? point, point]), width / 2),
  );
  const inked = strokes ? [...strokes, grown(around([shape.badge]), BADGE_REACH * u)] : [rect];
  const setUp = `${numbers(...axis(1, 0), ...axis(0, 1), ...origin)} cm
${numbers(...rgb)} RG ${numbers(...rgb)} rg ${numbers(width)} w`;

  const opaque = form(file, rect, `${setUp}\nq ${shape.strokes} Q\n${badge(shape.badge, number, u, font)}`, {
    Font: { Number: font.ref },
    XObject: { Text: shape.picture },
  });
  const whole = shape.fill
    ? form(file, rect, `q ${setUp} ${shape.fill} Q /Opaque Do`, {
        ExtGState: { Tint: { ca: TINT_OPACITY }, Paper: { ca: PAPER_OPACITY } },
        XObject: { Opaque: opaque },
      })
    : opaque;
  return { rect, whole, opaque, inked, entries: { C: [...rgb], ...shape.entries } };
}
