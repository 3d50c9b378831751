// What every layout answers: views of placed symbols, in millimetres from the enclosure's top-left corner, y down.
import type {
  DbDetails,
  DinDetails,
  F4Details,
  MccDetails,
  TwinDetails,
  V3dDetails,
  Varo3dDetails,
} from './layout-details.ts';
import type { Primitive, Rect, Size } from './primitive.ts';
import type { Dimensions, Transformed } from './record.ts';

export type Phase = 'R' | 'Y' | 'B' | 'N';

/** In drawing order; "ghost" is a device seen faded through a window. */
export type Layer = 'encl' | 'infra' | 'dev' | 'ghost' | 'annot' | 'user';

/** The size that a part was drawn from. */
export interface PlacementSize extends Dimensions, Transformed {
  source: string;
  /** The definition's own size. */
  base: Dimensions | null;
  /** The definition's size is that of a Form 4 compartment, not of the device. */
  compartment?: boolean;
}

/** One drawn item. Its box is the one after the quarter turns of `rot`. */
export interface Placement extends Rect {
  /** Its id within the layout: "in:…" inside, "fr:…" on the front, "add:…" for what the user added. */
  pid: string;
  /** The symbol's key. */
  sym: string;
  /** Degrees clockwise. */
  rot: number;
  /** Mirrored in the symbol's own x and y, before turning. */
  mx: 0 | 1;
  my?: 0 | 1;
  /** Values of the symbol's attribute slots: TAG, RATING, NAME … */
  attrs: Record<string, string>;
  layer: Layer;
  movable: boolean;
  /** The part's role, or the item's own: "plate", "door", "label" … */
  role?: string;
  /** The key of the model part that it draws. */
  pk?: string;
  line_id?: number;
  def_id?: number;
  designation?: string;
  /** The part's priced section. */
  section?: number;
  /** Index of the line-up's section, and of the compartment in it. */
  sec?: number;
  comp?: number;
  /** The side of the busbar that a feeder stands on. */
  side?: 'L' | 'R';
  /** The row of upright feeders that it stands in, counted from 1. */
  row?: number;
  /** Stays where it is when the drawing is mirrored for top cable entry. */
  mirrorKeep?: boolean;
  /** Drawn in this phase's fixed colours on every palette. */
  ph?: Phase;
  /** What a bus line draws: "bus", "riser", "side", "up", "cable", "incoming". */
  link?: string;
  /** On a DIN plate: the device's kind, and its rail counted from 1. */
  din?: string;
  rail?: number;
  /** In a motor control centre: its rack counted from 1, and the lane in it. */
  rack?: number;
  lane?: 1 | 2;
  /** The pid of the placement that it moves with and takes its key from. */
  follow?: string;
  /** A front item whose stable key takes the inside prefix. */
  skey_in?: 1;
  /** The symbol's fixed texts are not drawn. */
  notext?: 1;
  size?: PlacementSize;
  /** The stable key, by which stored edits find it. */
  skey?: string;

  // What the user's moves did to it.
  lock?: 1;
  added?: boolean;
  /** The layout left the part out, and the user put it on the drawing. */
  placed?: boolean;
  moved?: boolean;
  rotated?: boolean;
  resized?: boolean;
  attr_edit?: boolean;
  edited?: boolean;
}

/** The drawn area of a view, with its dimensions and margins. */
export interface Bounds {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

export interface LayoutView extends Size {
  /** "inside", "front", "sld" or "inside_cov". */
  name: string;
  bounds: Bounds;
  items: Placement[];
  /** Drawn between the infrastructure and the devices: links, dimensions. */
  extra: Primitive[];
  palette?: string;
  /** Front of a motor control centre: how far each starter's block stands from where older drawings had it. */
  st_was?: Record<string, { dx: number; dy: number }>;
  /** The view is in paper millimetres: the single line diagram. */
  paper?: boolean;
  notes?: LayoutNote[];
  /** The user's shapes and dimensions, drawn over everything. */
  userPrims?: Primitive[];
}

export interface LayoutNote {
  code: string;
  en: string;
  ar: string;
  sev?: 'warn' | 'info';
}

export type NotDrawnReason = 'height' | 'width' | 'size' | 'door' | 'section';

/** Something that a layout could not place. */
export interface NotDrawnEntry {
  /** The pid that it would have had. */
  pid: string;
  tag: string;
  text: string;
  why: NotDrawnReason;
  /** Of a model part: a placement ready to be put on the drawing. Not enumerable, so no copy or save carries it. */
  pl?: Placement;
}

/** A section of a line-up. Each layout adds fields of its own. */
export interface SectionBox {
  x: number;
  y?: number;
  w: number;
  h?: number;
  /** The priced section that it belongs to, where the layout knows it. */
  section_no?: number;
}

/** A breaker of a dead-front Form 4 panel, which sits behind an inner cover. */
export interface CoveredBreaker {
  /** Its placement in the inside view, and its part. */
  pid: string;
  key: string;
  /** Its section's left edge and width. */
  sx: number;
  sw: number;
  /** The section's busbar dropper is on the right. */
  busRight: boolean;
  /** An outgoing power line and its arrow are drawn for it. */
  arrow: boolean;
}

export interface Form4Covers {
  parts: CoveredBreaker[];
  /** The size of a power arrow, and the width of a power line. */
  aw: number;
  lw: number;
}

/** What a profile or the V3D-style engine answers. */
export interface LayoutResult {
  views: { inside: LayoutView; front: LayoutView };
  notDrawn: NotDrawnEntry[];
  notes: LayoutNote[];
  /** The enclosure as drawn. */
  size: Dimensions;
  /** "drovik", "varo3d", "twin", "generic", "din"; empty from the V3D-style engine. */
  mode?: string;
  /** The mode is the drawing's own choice. */
  mode_forced?: boolean;
  /** "drovik" or "mono" as the layout proposes; the rules may force another. */
  palette?: string;
  sections?: SectionBox[];
  /** "new" from the V3D-style engine. */
  engine?: 'new';
  dead_front?: boolean;
  f4?: F4Details;
  f4cov?: Form4Covers | null;
  profile?: string;
  db?: DbDetails;
  mcc?: MccDetails;
  din?: DinDetails;
  varo3d?: Varo3dDetails;
  twin?: TwinDetails;
  v3d?: V3dDetails;
}

/** A layout as the dispatch completes it. */
export interface Layout extends LayoutResult {
  profile: string;
  palette: string;
  sections: SectionBox[];
}
