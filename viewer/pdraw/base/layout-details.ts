// What a layout tells of its plan beside the drawing, for the sizing explanation and the window.
import type { Size } from './primitive.ts';
import type { Dimensions, TransformedBox } from './record.ts';

export interface DbDetails {
  per_row: number;
  /** The rails drawn. */
  rows: number;
  /** The modules that the devices on them take. */
  modules: number;
}

/** Of a Form 4 section: compartments, a cable compartment, for ACBs, or for one part that is a metre high or more. */
export type SectionKind = 'comp' | 'cc' | 'acb' | 'fs';

/** A section of a Form 4 line-up. */
export interface F4Section extends Size {
  i: number;
  x: number;
  kind: SectionKind;
  /** The priced section number of its group. */
  section_no: number;
  /** The side that its cable compartment is on. */
  side: 'L' | 'R' | '';
  /** Its priced line; both 0 when it is estimated. */
  def_id: number;
  line_id: number;
  est: boolean;
  /** Top to bottom. `orvel` is false for a space door that is not priced. */
  comps: { y: number; h: number; space: boolean; key: string; tag: string; role: string; orvel: boolean }[];
}

/** A small part gave its compartment to a taller one: their keys. */
export interface Swap {
  in: string;
  out: string;
}

export interface F4Details {
  swaps: Swap[];
  /** How many priced space doors found no compartment. */
  spares: number;
}

/** The heights of an SMDB's zones, from the top. `column` is the taller of `col_a` (left) and `col_b`. */
export interface PlateStack {
  top_clear: number;
  riser: number;
  top_clear2: number;
  column: number;
  col_a: number;
  col_b: number;
  ct_band: number;
  incomer_h: number;
  bottom: number;
}

/** An SMDB stacked on its plate. */
export interface Varo3dDetails {
  face: Size & { measured: boolean };
  /** The plate that all feeders need, drawn or not. */
  need_h: number;
  need_w: number;
  incomer_a: number;
  /** As drawn. */
  stack: PlateStack;
}

/** A motor control centre in racks. */
export interface MccDetails {
  /** The lanes list tags. */
  racks: { top: number; h: number; combined: boolean; lane1: string[]; lane2: string[] }[];
  terminals: number;
  rails: number;
  /** Terminals on one rail. */
  rail_cap: number;
}

/** A plate of DIN rails. */
export interface DinDetails {
  rails: {
    kind: 'plate' | 'dev' | 'ctl';
    /** The top, centre line and bottom of its zone. */
    y0: number;
    cy: number;
    bottom: number;
    used: number;
    /** How many items it has, and the tags of the outer ones. */
    n: number;
    first: string;
    last: string;
    combs: { x: number; w: number; n: number }[];
  }[];
  /** What a rail has room for. */
  span: number;
  /** The bottom of the last duct. */
  dev_bottom: number;
  need_h: number;
  /** Negative when the plate is too low. */
  margin: number;
  /** Tags of the feeders that are drawn as starters' MCBs. */
  merged: string[];
  /** `drawn` of the `n` wanted have a rail; `sum` is what they fill of the first. */
  terminals: { n: number; drawn: number; sum: number; rails: number; rail_w: number };
  incomer: (Size & { src: string }) | null;
  /** A box that would be high enough, when this one is not. */
  suggested: TransformedBox | null;
}

/** An SMDB of two wall boxes. */
export interface TwinDetails {
  /** One of the two. */
  box: Dimensions;
  base: number;
  /** Rows of upright feeders; 0 when they are turned at risers. */
  rows: number;
}

/** A V3D-style layout on one mounting plate. */
export interface V3dPlateDetails {
  face: Size & { measured: boolean };
  /** The panel prices no box, so the engine chose one. */
  box_estimated: boolean;
  /** The plate that the plan needs. */
  need_h: number;
  need_w: number;
}

export interface V3dMccDetails extends V3dPlateDetails {
  /** Each rail's class, number of devices, filled length and height. */
  rails: { cls: string; n: number; used: number; band: number }[];
  /** The ducts' width. */
  duct: number;
  /** Heights of the rails with their ducts, and of the entry zone. */
  ladder: number;
  entry: number;
}

export interface V3dSmdbDetails extends V3dPlateDetails {
  pattern: 'A' | 'B' | 'C';
  bottom_zone: number;
  /** Copper stubs are built under the incomer. */
  stubs: boolean;
  /** The brand that the panel was sized in, or empty. */
  brand: string;
}

export interface V3dMeteredDetails {
  /** As drawn, and the pair that Varo 3D would take from stock. */
  boxes: Dimensions[];
  v3d_boxes: Dimensions[] | null;
  /** One box holds the incomer and the feeders. */
  single: boolean;
  /** The line-up stands on the floor. */
  floor: boolean;
  terms: {
    zoneU1: number;
    incomerStack: number;
    feederStack: number;
    feederTopBand: number;
    columnPitch: number;
    riserGap: number;
    requiredHeight: number;
    feederWidthNeeded: number;
  };
}

/** A bay holds one ACB, a row of upright breakers, or a column of lying ones. */
export type BayKind = 'acb' | 'vertical' | 'column';

export interface MdbTerms {
  /** The kind of bay that holds the highest rating, and that rating. */
  incomerGroup: BayKind;
  incomerA: number;
  barWidthMm: number;
  /** What a bay keeps above a column, and what it leaves for one. */
  headMm: number;
  usableHMm: number;
  /** All column breakers on top of each other, the widest of them, and how many columns that makes. */
  stackMm: number;
  widestMm: number;
  feederColumns: number;
}

export interface V3dMdbDetails {
  /** As drawn. */
  bays: Size[];
  /** Varo 3D's own, each with its number of devices. */
  v3d_bays: { kind: BayKind; w: number; n: number }[];
  /** The drawn bays are the priced boxes. */
  orvel_box: boolean;
  terms: MdbTerms;
}

/** A family's own block; the engine adds the family's name and the data file's build. */
export type V3dDetails = { family?: string; build?: string } & (
  | V3dMccDetails
  | V3dSmdbDetails
  | V3dMeteredDetails
  | V3dMdbDetails
);
