// What every picture is made of: lines, shapes, texts and images in the coordinates of their view or page, y down.

export type Point = [x: number, y: number];

export interface Size {
  w: number;
  h: number;
}

/** An upright box by its top-left corner. */
export interface Rect extends Size {
  x: number;
  y: number;
}

export type LineWeight = 'thin' | 'normal' | 'thick' | 'heavy';
export type Anchor = 'start' | 'middle' | 'end';

export interface PrimitiveStyle {
  /** A named weight or paper millimetres. It does not scale with the view. */
  lw?: LineWeight | number;
  /** Colour of the stroke, or of a text. */
  c?: string;
  /** Fill colour; absent, empty or "none" for no fill. */
  f?: string;
  /** Fill opacity, 0 to 1. */
  fo?: number;
  /** 1 dashed, 2 dotted. */
  dash?: number;
  /** The group: the pid of the placement that it draws, or the name of a page element. */
  g?: string;
  /** The role of the symbol primitive that it came from, by which palettes recolour. */
  pr?: string;
  /** Its colours are fixed: no palette touches them. */
  pc?: 1;
  /** The set of automatic dimensions that it belongs to. */
  ds?: string;
  /** Drawn faded. */
  ghost?: 1;
  /** Drawn after everything else of the view. */
  top?: 1;
}

export interface LinePrimitive extends PrimitiveStyle {
  t: 'line';
  x1: number;
  y1: number;
  x2: number;
  y2: number;
}

export interface RectPrimitive extends PrimitiveStyle, Rect {
  t: 'rect';
  /** Corner radius. */
  rx?: number;
}

export interface EllipsePrimitive extends PrimitiveStyle {
  t: 'ellipse';
  cx: number;
  cy: number;
  rx: number;
  ry: number;
  /** Degrees clockwise about the centre. */
  rot?: number;
}

export interface PolyPrimitive extends PrimitiveStyle {
  t: 'poly';
  pts: Point[];
  closed?: boolean;
}

/** One line of text; `x`, `y` is its anchor on the baseline. */
export interface TextPrimitive extends PrimitiveStyle {
  t: 'text';
  x: number;
  y: number;
  /** Font size. */
  s: number;
  v: string;
  anchor?: Anchor;
  /** Bold. */
  b?: 0 | 1;
  /** Degrees clockwise about the anchor. */
  rot?: number;
}

export interface ImagePrimitive extends PrimitiveStyle, Rect {
  t: 'image';
  href: string;
}

export type Primitive =
  LinePrimitive | RectPrimitive | EllipsePrimitive | PolyPrimitive | TextPrimitive | ImagePrimitive;
