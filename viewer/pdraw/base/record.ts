// A panel as the server describes it: its facts, the priced lines of the pricing system Orvel, and the variant asked for.
import type { Numeric } from './values.ts';

export interface PanelFacts {
  /** "DB", "SMDB", "MDB", "MCC", "ATS" … */
  type?: string;
  /** The form of separation, such as "Form 2". */
  form?: string;
  cable_entry?: string;
  /** The panel's own transformation ids. */
  transformation?: Numeric[] | string;
  manufacturer?: string;
  name?: string;
  orvel_id?: Numeric;
  project_name?: string;
  project_no?: string;
  varo_project_id?: Numeric;
  web_project_id?: Numeric;
  client?: string;
  revision?: string;
}

export interface Dimensions {
  w: number;
  h: number;
  d: number;
}

/** The transformation that replaced a part or a box. */
export interface Transformed {
  trf_id?: number;
  trf_name?: string;
  trf_code?: string;
}

/** The size that the server wants drawn for a line. */
export interface LineSize extends Dimensions, Transformed {
  /** Where it comes from: "orvel_explain", "transform_part", "offer_line", "dim+transform", "dim", "base", "table". */
  source: string;
  /** The definition's own size. */
  base?: Dimensions | null;
  brand_slot?: Numeric;
  mto_id?: Numeric;
  transform_ids_applied?: Numeric[];
  desc_transformed?: string;
}

export interface MaterialRow {
  code?: string;
  desc?: string;
  qty?: Numeric;
}

/** A line's material list for the variant's brand. */
export interface MaterialList {
  rows: MaterialRow[];
}

export interface PricedLine {
  line_id?: Numeric;
  def_id?: Numeric;
  qty?: Numeric;
  section?: Numeric;
  /** Of an accessory: the definition (not the line) that it belongs to. */
  parent?: Numeric;
  /** The group name, which decides the role: "INCOMER …", "FEEDER …". */
  name?: string;
  /** The most specific description. */
  function?: string;
  /** The family's description. */
  description?: string;
  btype?: string;
  /** The definition's size in millimetres. */
  width?: Numeric;
  height?: Numeric;
  depth?: Numeric;
  /** The definition's rated current (A), poles and breaking capacity (kA). */
  dcurrent?: Numeric;
  dpoles?: Numeric;
  dscurrentcap?: Numeric;
  /** Motor power in kW; the second wins. */
  dstarterkw?: Numeric;
  dstarterkw2?: Numeric;
  dframesize?: Numeric;
  /** The tag that the engineer gave. */
  designation?: string;
  /** Block names of the old CAD drawings. */
  acad_front?: string;
  acad_internal?: string;
  /** One entry for each unit. */
  loads?: { load_name?: string; cable_name?: string }[];
  size?: (Partial<Omit<LineSize, 'w' | 'h' | 'd'>> & { w?: Numeric; h?: Numeric; d?: Numeric }) | null;
  mto?: MaterialList | null;
  /** "yes" or "no": whether the variant gives the breaker a rotary handle. */
  handle?: string;
  /** Added by the pricing system's automatic sizing. */
  auto?: boolean | Numeric;
  /** The definition is an enclosure. */
  enclosure?: boolean | Numeric;
}

/** One of the boxes that a transformation offers. */
export interface TransformedBox {
  w: number;
  h: number;
  d?: number;
  def_id?: number;
  /** The maker's order code. */
  code?: string;
}

export interface VariantBox extends Transformed {
  w?: Numeric;
  h?: Numeric;
  d?: Numeric;
  def_id?: Numeric;
  source?: string;
  trf_boxes?: TransformedBox[];
}

export interface PricedCubicle {
  w?: Numeric;
  h?: Numeric;
  d?: Numeric;
  def_id?: Numeric;
  qty?: Numeric;
  section?: Numeric;
}

/** The brand and transformations that the record's sizes are for. */
export interface RecordVariant {
  /** Empty for the panel as priced. */
  key?: string;
  material?: Numeric;
  material_name?: string;
  ids?: Numeric[];
  source?: string;
  sizes_complete?: boolean;
  enclosure?: VariantBox | null;
  enclosures?: PricedCubicle[];
  notes?: unknown[];
  brand?: string;
  badge?: { en: string; ar: string };
}

/** What the engine reads of the answer of GET /paneldraw/panel. */
export interface PanelRecord {
  ok?: boolean;
  panel?: PanelFacts;
  lines?: PricedLine[];
  variant?: RecordVariant | null;
  /** The pricing system's state of the panel; `warning` "not_current" when its picture was replaced there. */
  orvel?: {
    ok?: boolean;
    ours?: { current?: boolean | Numeric } | null;
    warning?: string;
    /** Why the state could not be read. */
    code?: string;
    error?: string;
    error_ar?: string;
  } | null;
  /** The signed-in user. */
  me?: { name?: string; eid?: Numeric; can_symbols?: boolean | Numeric; can_sizing?: boolean | Numeric };
  /** The lines changed since the open drawing was saved. */
  stale?: boolean;
  lines_hash?: string;
  /** The project's specification: `dead_front` "YES" or "NO". */
  spec?: { dead_front?: string } | null;
  /** These three are the drawing's own choices, written into the record before it is normalised. */
  layout_mode?: string;
  engine?: string;
  dead_front?: boolean | null;
}
