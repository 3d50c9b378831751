// The moves document: all that a user changed in one drawing, stored apart from the automatic layout and laid over a
// fresh one each time. Lengths are millimetres of the view, angles degrees clockwise.
//
// The types say what the editor writes. A stored document may hold anything in its entries, so whoever reads one goes
// through `stored-values.ts`.
import type { Layer, LayoutResult, LayoutView, Phase, Placement } from '../base/layout.ts';
import type { Anchor, Point, Primitive, Rect } from '../base/primitive.ts';

export type Engine = 'new' | 'current';

/** What differs from the automatic placement. An edit without fields is not stored. */
export interface ItemEdit {
  /** Offset of the box from its automatic place. */
  dx?: number;
  dy?: number;
  /** Rotation, size and mirrors are absolute. */
  rot?: number;
  w?: number;
  h?: number;
  mx?: 0 | 1;
  my?: 0 | 1;
  attrs?: Record<string, string>;
  lock?: 1;
}

/** A symbol that the user put on the drawing. */
export interface AddedSymbol extends Rect {
  /** "add:", the view's name, ":" and a number. It is the symbol's stable key too. */
  pid: string;
  sym: string;
  rot: number;
  mx: 0 | 1;
  my: 0 | 1;
  attrs: Record<string, string>;
  layer: Layer;
  role: 'added';
  ph?: Phase;
  lock?: 1;
}

/** Where a part stands that the automatic layout left out: the top-left of its box after the quarter turns. */
export interface PlacedPart {
  view: 'inside';
  x: number;
  y: number;
  rot: number;
}

export interface ShapeStyle {
  /** Colour of lines and text. */
  c: string;
  /** Fill colour; empty for none. */
  f: string;
  /** Fill opacity in percent. */
  fo: number;
  /** Line width in paper millimetres. */
  lw: number;
  dash: 'solid' | 'dashed' | 'dotted';
}

interface ShapeBase {
  /** "s" and a number, unique over all views. */
  id: string;
  st?: Partial<ShapeStyle>;
  /** Turns a box, an ellipse or a text; the other kinds have no turn of their own. */
  rot?: number;
  layer?: 'user';
  lock?: 1;
  /** When it was made (ISO 8601, UTC), and the author's employee id. */
  at?: string;
  by?: number | string;
}

export interface LineShape extends ShapeBase {
  t: 'line' | 'arrow';
  x1: number;
  y1: number;
  x2: number;
  y2: number;
  /** Where an arrow has its heads; "end" when absent. */
  head?: 'end' | 'start' | 'both';
}

/** `x`, `y` is the top-left of the unturned box. */
export interface RectShape extends ShapeBase, Rect {
  t: 'rect';
  /** Corner radius. */
  rx?: number;
}

export interface EllipseShape extends ShapeBase {
  t: 'ellipse';
  cx: number;
  cy: number;
  rx: number;
  ry: number;
}

/** `x`, `y` is the anchor on the first line's baseline. */
export interface TextShape extends ShapeBase {
  t: 'text';
  x: number;
  y: number;
  text: string;
  /** Text height in paper millimetres. */
  ts?: number;
  /** Bold. */
  b?: 0 | 1;
  anchor?: Anchor;
  /** A white box behind the text. */
  bg?: 0 | 1;
}

/** A free point, or one that holds to a placement; then `x`, `y` is where it was last drawn. */
export interface DimensionEnd {
  /** The stable key of a placement of the same view. */
  k?: string;
  /** What older documents name the placement by. */
  pid?: string;
  /** The point as fractions of the placement's frame. */
  ax?: number;
  ay?: number;
  x: number;
  y: number;
}

/** Horizontal, vertical, or aligned with its two points. */
export type DimensionType = 'h' | 'v' | 'a';

export interface DimensionShape extends ShapeBase {
  t: 'dim';
  a: DimensionEnd;
  b: DimensionEnd;
  dt: DimensionType;
  /** How far the dimension line lies from the measured points. */
  off: number;
  /** Shown in place of the value, which "<>" stands for. */
  text?: string;
  ts?: number;
  /** "tick"; anything else draws arrows. */
  style?: string;
  /** "mm"; anything else shows no unit. */
  units?: string;
}

export type Shape = LineShape | RectShape | EllipseShape | TextShape | DimensionShape;

/** Which sets of automatic dimensions are drawn. A set that is not named is on; `none` switches all off. */
export type DimensionSwitches = Partial<Record<string, boolean>>;

export interface ViewOptions {
  /** For the view's dimensions that have no style or unit of their own. */
  dim_style?: string;
  dim_units?: string;
  /** Inside: the layout mode ("varo3d", "drovik") and the dead front that the drawing is laid out with. */
  layout_mode?: string;
  dead_front?: boolean;
  /** Front: 2 once the offsets of starter door devices count from the blocks' present places. */
  st_rev?: number;
}

/** By view name. */
export type PerView<T> = Partial<Record<string, T>>;

/** The edits made on one engine's layout. */
export interface EngineEdits {
  /** By stable key. */
  items: Record<string, ItemEdit>;
  /** Later ones are drawn on top, here and in `shapes`. */
  added: PerView<AddedSymbol[]>;
  /** Stable keys of the placements that the user hid. */
  removed: string[];
  shapes: PerView<Shape[]>;
  /** By stable key. */
  placed?: Record<string, PlacedPart>;
}

export interface MovesDocument extends EngineEdits {
  v: 2;
  auto_dims: DimensionSwitches;
  view_opts: PerView<ViewOptions>;
  engine?: Engine;
  /** The edits kept for the engine that is not in use. */
  alt?: Partial<Record<Engine, EngineEdits>>;
}

export interface DimensionGeometry {
  /** The measured points. */
  P1: Point;
  P2: Point;
  /** The ends and the middle of the dimension line. */
  A: Point;
  B: Point;
  M: Point;
  /** The measured length. */
  val: number;
  /** The text's angle, in [−90, 90). */
  ang: number;
  /** The unit vector along which the offset counts. */
  n: Point;
  dt: DimensionType;
}

/** A dimension as it is drawn. Fields that begin with "_" are never stored. */
export interface ResolvedDimension extends DimensionShape {
  _p1: Point;
  _p2: Point;
  /** Detached: an end holds to a placement that the view no longer has. */
  _det: boolean;
  _g: DimensionGeometry;
}

export type ResolvedShape = Exclude<Shape, DimensionShape> | ResolvedDimension;

export interface DrawnView extends LayoutView {
  shapes: ResolvedShape[];
  userPrims: Primitive[];
}

export interface HiddenItem extends Pick<Placement, 'pid' | 'sym' | 'role'> {
  skey: string;
  label: string;
}

/** An item edit whose key matches no placement. It applies again when a later layout brings the key back. */
export interface Orphan {
  skey: string;
  edit: ItemEdit;
}

/**
 * An automatic layout with a document laid over it: what every view and export shows. Its views, their lists and its
 * placements are its own. All else (`attrs`, `size`, primitives, the layout's details) is shared with the automatic
 * layout and the document, and is only read.
 */
export type DrawnLayout<L extends Pick<LayoutResult, 'views'> = LayoutResult> = Omit<L, 'views'> & {
  views: { inside: DrawnView; front: DrawnView };
  hidden: PerView<HiddenItem[]>;
  orphans: Orphan[];
  /** The switches in force. */
  auto_dims: DimensionSwitches;
};

/** A part has a move when its edit holds one of these. */
export const GEOM_KEYS = ['dx', 'dy', 'rot', 'w', 'h', 'mx', 'my'] as const;

/** Item edits in a document, shapes in a view, and characters of a text or an attribute. */
export const LIMITS = { items: 2000, shapes: 2000, text: 2000 } as const;

/** Characters of a dimension's own text. */
export const DIMENSION_TEXT_LIMIT = 200;

export function emptyDocument(): MovesDocument {
  return {
    v: 2,
    items: {},
    added: { front: [], inside: [] },
    removed: [],
    shapes: { front: [], inside: [] },
    auto_dims: {},
    view_opts: {},
  };
}

export function isEngine(value: unknown): value is Engine {
  return value === 'new' || value === 'current';
}
