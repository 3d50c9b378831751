// The drawing rules: every constant that an administrator may change without a new build.
import type { Size } from './primitive.ts';

/** A condition on a part; a member that is 0, empty or absent asks nothing. */
export interface MapCondition {
  role?: string;
  device?: string;
  poles_min?: number;
  poles_max?: number;
  /** Amperes. */
  a_min?: number;
  a_max?: number;
  /** The kind of a starter's breaker. */
  frame?: string;
  /** A profile's name or a panel type. */
  panel?: string;
}

export interface MapRow {
  /** "inside", "front" or "sld"; without one the row serves every view. */
  view?: string;
  when?: MapCondition;
  /** A symbol's key, which may hold a poles token such as {P34}. */
  sym: string;
}

/** A breaker's box: `w3` wide with up to three poles, `w4` with four. */
export interface BreakerSize {
  w3: number;
  w4: number;
  h: number;
}

/** Sizes of devices whose line brings none, in millimetres. */
export interface SizeTables {
  /** A definition's own width and height win over the MCCB table. */
  use_def_size: boolean;
  /** One DIN module. */
  pole_w: number;
  din_h: number;
  /** Widths for up to two poles and for more. */
  rccb: { 2: number; 4: number };
  /** By rising current; a row serves up to `a` amperes. */
  mccb: (BreakerSize & { a: number })[];
  acb: BreakerSize;
  contactor: Size;
  ct: Size;
  other: Size;
}

export interface SheetRules extends Size {
  margin: number;
  title_w: number;
  title_h: number;
  standard: string;
  company: string;
  /** The offer picture in pixels. */
  jpg_w: number;
  jpg_h: number;
  /** Bytes: the first quality of `jpg_q` that stays within them is kept. */
  jpg_target: number;
  /** Kept with the rules for the server; no output is limited by it. */
  jpg_max: number;
  jpg_q: number[];
  /** "front" draws the door alone. */
  jpg_views: string;
  /** Of a PDF page that has to be a picture. */
  pdf_dpi: number;
  sld_min_pitch: number;
  sld_max_pitch: number;
  parts_rows_per_page: number;
  /** "auto" takes the layout's own. */
  palette: string;
  thumb_w: number;
  /** What a new drawing starts with: "new" or "current". */
  engine: string;
}

export interface Rules {
  /** Chooses symbols: the first row that matches wins. */
  map: MapRow[];
  /** By definition id: a symbol for each view, which wins over everything else. */
  defs: Record<string, Record<string, string>>;
  /** By block name of the old CAD drawings, in capitals: a symbol. */
  acad: Record<string, string>;
  sizes: SizeTables;
  /** By profile name: its constants. */
  profiles: Record<string, object>;
  /** By box size "WxHxD": the measured mounting plate. */
  plate_faces: Record<string, [w: number, h: number]>;
  /** What the plate of any other box lacks against the box. */
  plate_face_fallback: { dw: number; dh: number };
  sheet: SheetRules;
}
