// What the user draws on a view: the frames, bounds and primitives of lines, arrows, boxes, ellipses and texts.
// `K` is the view's paper factor (`paperK`).
import { boundsAround, type Frame, frameCorners, normDeg, signedDeg, turnVector } from '../base/frames.ts';
import type { Bounds, LayoutView } from '../base/layout.ts';
import type { Anchor, Point, Primitive, PrimitiveStyle } from '../base/primitive.ts';
import { head, r2, r4, str, yes } from '../base/values.ts';
import { dimGeom, dimSpec, placementsByTie, resolveDimension, userDimPrims } from './dimensions.ts';
import {
  type EllipseShape,
  LIMITS,
  type LineShape,
  type RectShape,
  type ResolvedShape,
  type Shape,
  type TextShape,
} from './document.ts';
import { arrowhead, roundPoint, styleOf } from './shape-style.ts';
import { bit, mm, objectsIn } from './stored-values.ts';

/** In text heights: a character's width, the step from line to line, and the box's margin at each side. */
const TEXT = { char: 0.56, boldChar: 0.62, line: 1.25, margin: 0.3, firstLineBox: 1.35 };

/** A turned ellipse is a polygon of so many points. */
const ELLIPSE_POINTS = 48;

const DASHES = { dashed: 1, dotted: 2 };

export function lineEnds({ x1, y1, x2, y2 }: LineShape): [Point, Point] {
  return [
    [mm(x1), mm(y1)],
    [mm(x2), mm(y2)],
  ];
}

export function rectFrame(shape: RectShape): Frame {
  const [w, h] = [Math.abs(mm(shape.w)), Math.abs(mm(shape.h))];
  return { cx: mm(shape.x) + w / 2, cy: mm(shape.y) + h / 2, w, h, a: normDeg(shape.rot) };
}

function ellipseFrame({ cx, cy, rx, ry, rot }: EllipseShape): Frame {
  return { cx: mm(cx), cy: mm(cy), w: 2 * Math.abs(mm(rx)), h: 2 * Math.abs(mm(ry)), a: normDeg(rot) };
}

/** A text's lines and box. The width is estimated from its characters, the same on every device. */
function textLayout(shape: TextShape, K: number) {
  const size = Math.max(0.5, mm(shape.ts, 3.5)) * K;
  const lines = head(str(shape.text), LIMITS.text).split(/\r?\n/);
  const anchor: Anchor = shape.anchor === 'middle' || shape.anchor === 'end' ? shape.anchor : 'start';
  const longest = Math.max(1, ...lines.map((line) => line.length));
  const width = longest * size * (bit(shape.b) ? TEXT.boldChar : TEXT.char);
  const left = { start: 0, middle: -width / 2, end: -width }[anchor];
  const h = ((lines.length - 1) * TEXT.line + TEXT.firstLineBox) * size;
  const a = normDeg(shape.rot);
  /** From the text's own axes, counted from its anchor, to the view. */
  const inView = (offset: Point): Point => {
    const [dx, dy] = turnVector(offset, a);
    return [mm(shape.x) + dx, mm(shape.y) + dy];
  };
  const [cx, cy] = inView([left + width / 2, h / 2 - size]);
  const frame: Frame = { cx, cy, w: width + 2 * TEXT.margin * size, h, a };
  return { size, lines, anchor, frame, inView };
}

/** The frame of a box, an ellipse or a text, turned by the shape's whole rotation. The other kinds have none. */
export function shapeFrame(shape: Shape, K = 1): Frame | null {
  if (shape.t === 'rect') return rectFrame(shape);
  if (shape.t === 'ellipse') return ellipseFrame(shape);
  return shape.t === 'text' ? textLayout(shape, K).frame : null;
}

/** Without arrowheads, and without the text of a dimension. */
export function shapeBounds(shape: Shape, K = 1): Bounds {
  if (shape.t === 'line' || shape.t === 'arrow') return boundsAround(lineEnds(shape));
  if (shape.t === 'dim') {
    const { P1, P2, A, B } = dimGeom(dimSpec(shape));
    return boundsAround([P1, P2, A, B]);
  }
  const frame = shapeFrame(shape, K);
  return boundsAround(frame ? frameCorners(frame) : [[0, 0]]);
}

function strokeOf(shape: Shape): PrimitiveStyle {
  const { lw, c, dash } = styleOf(shape);
  return { lw, c, ...(dash !== 'solid' && { dash: DASHES[dash] }), g: str(shape.id) };
}

function strokeAndFillOf(shape: Shape): PrimitiveStyle {
  const { f, fo } = styleOf(shape);
  return { ...strokeOf(shape), ...(f && { f, fo: r4(fo / 100) }) };
}

function polygon(points: Point[], style: PrimitiveStyle): Primitive {
  return { t: 'poly', pts: points.map(roundPoint), closed: true, ...style };
}

function linePrims(shape: LineShape, K: number): Primitive[] {
  const [start, end] = lineEnds(shape);
  const [[x1, y1], [x2, y2]] = [roundPoint(start), roundPoint(end)];
  const prims: Primitive[] = [{ t: 'line', x1, y1, x2, y2, ...strokeOf(shape) }];
  if (shape.t === 'line') return prims;
  const { lw, c } = styleOf(shape);
  const length = Math.max(2.5, lw * 7) * K;
  if (shape.head !== 'start') prims.push(arrowhead(end, start, length, c, str(shape.id)));
  if (shape.head === 'start' || shape.head === 'both')
    prims.push(arrowhead(start, end, length, c, str(shape.id)));
  return prims;
}

function rectPrim(shape: RectShape): Primitive {
  const frame = rectFrame(shape);
  if (frame.a) return polygon(frameCorners(frame), strokeAndFillOf(shape));
  const box = { x: mm(shape.x), y: mm(shape.y), w: frame.w, h: frame.h };
  return { t: 'rect', ...box, rx: Math.max(0, mm(shape.rx)), ...strokeAndFillOf(shape) };
}

function ellipsePrim(shape: EllipseShape): Primitive {
  const { cx, cy, w, h, a } = ellipseFrame(shape);
  const [rx, ry] = [w / 2, h / 2];
  if (!a || Math.abs(rx - ry) < 0.01) return { t: 'ellipse', cx, cy, rx, ry, ...strokeAndFillOf(shape) };
  const points = Array.from({ length: ELLIPSE_POINTS }, (_, i): Point => {
    const angle = (2 * Math.PI * i) / ELLIPSE_POINTS;
    const [dx, dy] = turnVector([rx * Math.cos(angle), ry * Math.sin(angle)], a);
    return [cx + dx, cy + dy];
  });
  return polygon(points, strokeAndFillOf(shape));
}

function textPrims(shape: TextShape, K: number): Primitive[] {
  const { size, lines, anchor, frame, inView } = textLayout(shape, K);
  const [c, g] = [styleOf(shape).c, str(shape.id)];
  const font = { s: r2(size), anchor, b: bit(shape.b), rot: r2(signedDeg(shape.rot)) };
  const texts = lines.flatMap((v, row): Primitive[] => {
    const [x, y] = roundPoint(inView([0, row * TEXT.line * size]));
    return v ? [{ t: 'text', x, y, v, ...font, lw: 'thin', c, g }] : [];
  });
  return bit(shape.bg) ? [polygon(frameCorners(frame), { lw: 0.13, c, f: '#ffffff', g }), ...texts] : texts;
}

/** A shape's primitives, grouped under its id. A kind that this version does not know draws nothing. */
export function shapePrims(shape: Shape, K = 1): Primitive[] {
  switch (shape.t) {
    case 'line':
    case 'arrow':
      return linePrims(shape, K);
    case 'rect':
      return [rectPrim(shape)];
    case 'ellipse':
      return [ellipsePrim(shape)];
    case 'text':
      return textPrims(shape, K);
    case 'dim':
      return userDimPrims(dimSpec(shape), K, str(shape.id));
    default:
      return [];
  }
}

/** Copies of a view's stored shapes, the dimensions with their ends on the view's placements. */
export function resolveShapes(view: Pick<LayoutView, 'items'>, stored?: readonly Shape[]): ResolvedShape[] {
  const shapes = objectsIn(stored);
  const byTie = placementsByTie(shapes.some(({ t }) => t === 'dim') ? view.items : []);
  return shapes.map((shape) => {
    const copy = shape.t === 'dim' ? resolveDimension(shape, byTie) : { ...shape };
    // The server's "0" is no lock, though it would pass for one wherever the field is only tested.
    if (!yes(copy.lock)) delete copy.lock;
    return copy;
  });
}
