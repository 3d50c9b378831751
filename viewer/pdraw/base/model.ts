// The panel model: the priced lines read, expanded into one part for each unit, and tagged. Every layout starts from it.
import type { LayoutNote } from './layout.ts';
import type {
  Dimensions,
  LineSize,
  MaterialList,
  PanelFacts,
  PricedLine,
  Transformed,
  TransformedBox,
  VariantBox,
} from './record.ts';

/** The roles of lines that become parts. */
export type BreakerRole = 'incomer' | 'feeder' | 'starter' | 'buscoupler' | 'apfc';
export type LineRole = BreakerRole | 'enclosure' | 'metering' | 'busbar' | 'power_conn' | 'misc';

export type StarterCode = 'ss' | 'vfd' | '2spd' | 'yd' | 'atst' | 'dol';
export type DeviceCode =
  | StarterCode
  | 'pfr'
  | 'thermostat'
  | 'heater'
  | 'mpcb'
  | 'rcbo'
  | 'rccb'
  | 'isolator'
  | 'acb'
  | 'mccb'
  | 'mcb'
  | 'fuse'
  | 'spd'
  | 'contactor'
  | 'ct'
  | 'meter'
  | 'lamp'
  | 'other'
  | 'space';

/** The kind of a starter's breaker. */
export type StarterFrame = 'mpcb' | 'mccb' | 'mcb' | '';

export interface PartAccessory {
  role: LineRole;
  text: string;
  desc: string;
  line_id: number;
  def_id: number;
  mto?: MaterialList;
}

/** One unit of a breaker line. */
export interface PanelPart {
  /** Role, line id and unit: "feeder:12:2". */
  key: string;
  line_id: number;
  def_id: number;
  /** 1 to `qty`. */
  unit: number;
  qty: number;
  /** The line's position in the offer. */
  order: number;
  /** Layouts make parts of their own for spare ways: "space". */
  role: BreakerRole | 'space';
  device: DeviceCode;
  /** Amperes. */
  current: number;
  poles: number;
  ka: number;
  kw: number;
  kvar: number;
  /** The tripping curve's letter, or empty. */
  curve: string;
  /** The definition's frame size. */
  frame: number;
  /** The line's function text, description and type text. */
  text: string;
  desc: string;
  btype: string;
  section: number;
  designation: string;
  acad_front: string;
  acad_internal: string;
  /** The definition's width and height. */
  def_w: number;
  def_h: number;
  load: string;
  cable: string;
  acc: PartAccessory[];
  /** The server's size, where it is usable. */
  size?: LineSize;
  mto?: MaterialList;
  handle?: 'yes' | 'no';
  /** Starters only. */
  sframe?: StarterFrame;
  tag: string;
  /** Such as "63A 3P 25kA C". */
  rating: string;
}

/** What the words of an enclosure line tell. Sizes are 0 where it gives none. */
export interface EnclosureText extends Dimensions {
  text: string;
  /** "IP54", or empty. */
  ip: string;
  kind: 'wall' | 'floor' | 'db';
  ways?: number;
  /** "SP", "TP", "DP" or empty. */
  way_kind?: string;
  modules?: number;
  rows?: number;
  mount?: 'flush' | 'surface';
  phases?: 1 | 3;
}

/** An enclosure line, or a variant's box laid over it. A box without a line has none of the line's fields. */
export interface EnclosureInfo extends EnclosureText, Transformed {
  def_id: number;
  line_id?: number;
  qty?: number;
  section?: number;
  name?: string;
  /** The source of a variant's box. */
  src?: string;
  trf_boxes?: TransformedBox[];
}

export interface DoorKind {
  kind: 'estop' | 'pb' | 'selector' | 'lamp';
  /** The symbol placed where the rules name no better one. */
  sym: string;
  /** "R", "G", "Y", "B", "W", "K" or empty. */
  colour: string;
  /** A hand-off-auto selector. */
  hoa?: boolean;
}

export interface DoorDevice extends DoorKind {
  hoa: boolean;
  text: string;
  line_id: number;
  def_id: number;
  qty: number;
}

export interface Metering {
  any: boolean;
  digital: boolean;
  analog: boolean;
  /** The R Y B phase lamps. */
  lamps: boolean;
  ct: boolean;
  texts: string[];
  ct_text?: string;
  /** One single-phase ammeter. */
  single?: boolean;
}

/** Any line of the record, flat, with its numbers read. */
export interface ModelLine extends Dimensions {
  line_id: number;
  def_id: number;
  qty: number;
  section: number;
  parent: number;
  role: LineRole;
  auto: boolean;
  name: string;
  /** The function text. */
  fn: string;
  desc: string;
}

export interface VariantInfo {
  key: string;
  material: number;
  material_name: string;
  ids: number[];
  source: string;
  sizes_complete: boolean;
  enclosure: VariantBox | null;
  notes: unknown[];
}

export interface PanelModel {
  panel: PanelFacts;
  /** Capitals and digits only: "FINALBRANCH". */
  type: string;
  /** In capitals: "FORM 2". */
  form: string;
  entry: 'top' | 'bottom';
  parts: PanelPart[];
  /** Accessory and metering lines; `parent` is a definition id. */
  acc: { line: PricedLine; parent: number; role: LineRole }[];
  enclosure: EnclosureInfo | null;
  enclosures: EnclosureInfo[];
  metering: Metering;
  /** The other top-level lines. */
  misc: { line: PricedLine; role: LineRole }[];
  notes: LayoutNote[];
  door: DoorDevice[];
  /** The door has a window for the utility's meter, priced in line `kwh_line`. */
  kwh: boolean;
  kwh_line?: number;
  variant: VariantInfo;
  /** A brand's slug, or empty. */
  brand: string;
  /** The drawing's choice for an SMDB: "varo3d" or "drovik". */
  layout_mode?: string;
  /** "new" asks the V3D-style engine first. */
  engine?: string;
  /** The transformations in force that remove rotary handles. They inform; they do not decide `dead_front`. */
  df_ids: number[];
  df_trf: boolean;
  /** The project's specification of a dead front: "YES", "NO" or empty. */
  spec_df: string;
  dead_front: boolean;
  lines: ModelLine[];
  customer_logo?: boolean;
  meter_tag?: string;
  profile: string;
  /** The incomer of the highest current. */
  incomer: PanelPart | null;
}
