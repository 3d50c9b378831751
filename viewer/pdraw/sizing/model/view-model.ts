// The sizing view model: the one record that the tab, the popup and the diagrams draw, whoever explained the size.
// Lengths are millimetres. Members in capitals carry Orvel's own names.
import type { PlateStack } from '../../base/layout-details.ts';
import type { Size } from '../../base/primitive.ts';
import type { Dimensions } from '../../base/record.ts';
import type { Rules } from '../../base/rules.ts';
import type { SizingNote } from './notes.ts';

export interface SizingOptions {
  /** Only the plate faces are read. The built-in rules unless given. */
  rules?: Rules | null;
}

export type ItemRole = '' | 'incomer' | 'feeder' | 'feeder_big' | 'metering';

/** A priced line that stands for `qty` equal units. */
export interface SizingItem extends Dimensions {
  line_id: number;
  def_id: number;
  tag: string;
  /** The line's kind: "Incomer", "Feeder", "Metering" … */
  name: string;
  fn: string;
  desc?: string;
  qty: number;
  /** Amperes; null when the line names no current. */
  a: number | null;
  poles: number;
  /** The breaker's type, and the metering's kind. */
  btype: string;
  dtype: string;
  /** The definition's own size, and where the used one comes from. */
  base: Dimensions;
  src: string;
  parent?: number;
  enclosure: boolean;
  section: number;
  role: ItemRole;
  /** Its height enters the required width. */
  used_as_feeder?: boolean;
  /** These two are Orvel's only. */
  counted?: boolean;
  is_auto?: boolean;
}

export interface Box extends Dimensions {
  def_id: number;
  name: string;
}

export interface ChosenBox extends Box {
  /** "fs" is free-standing. */
  kind: 'wall' | 'fs' | 'mcc';
  qty: number;
}

/** The enclosure that the panel has now, and how many enclosure lines it has. */
export interface ActualBox extends Box {
  count: number;
}

/** Too narrow, too low, too little usable area, too shallow, or too tall. */
export interface Shortfall {
  k: 'w' | 'h' | 'area' | 'd' | 'hmax';
  have: number;
  need: number;
}

/** A box that was tried. */
export interface BoxRow extends Box {
  area: number;
  ok: boolean;
  why: Shortfall[];
  chosen: boolean;
  /** It lies past the first fit. */
  after?: boolean;
  usable?: number;
}

export interface FormulaTerm {
  k: string;
  v: number;
  /** The tag of the line that it comes from. */
  line?: string;
  /** The measure that it was made from, and the count behind it. */
  x?: number;
  n?: number;
}

export interface FormulaBreaker extends Size {
  line_id?: number;
  def_id?: number;
  tag?: string;
  a?: number | null;
}

/** What both formulas start from. The feeders lie on their sides in two columns, so their widths stack. */
export interface FormulaInputs {
  incomer: FormulaBreaker;
  feeder_used: FormulaBreaker;
  FeedersHeight: number;
  min_height: number;
}

/** The required width and height, and their terms in reading order. */
export interface Formula {
  W: number;
  H: number;
  wseg: FormulaTerm[];
  hseg: FormulaTerm[];
}

export interface SmdbInputs extends FormulaInputs {
  feederscount: number;
  /** What the feeders of 200 A and more add, and how many they are. */
  AdditionalPanelHeight: number;
  AdditionalPanelWidth: number;
  AdditionalFeedersCount: number;
  min_width: number;
  min_ct_add: number;
  between: number;
}

export interface SmdbBlock extends SmdbInputs, Formula {
  fits_compact: boolean;
  band?: string;
  formula_width?: string;
  formula_height?: string;
}

export interface CompactInputs extends FormulaInputs {
  ct_add: number;
}

export interface MccBlock {
  /** mm². */
  total_area: number;
  max_depth: number;
  boxes: (Box & { area: number; usable: number })[];
}

export interface LineUpBlock {
  total_width: number;
  small_feeders_width?: number;
  vertical_groups?: number;
  panel_width?: number;
  acb?: Record<string, unknown>;
  sections?: Record<'P60' | 'P80' | 'P100' | 'P120', number>;
}

/** The bands of the mounting stack. */
export interface StackBands extends PlateStack {
  has_ct: boolean;
}

/** Across the plate: side duct, feeder length, gap and incomer, and the first three again. */
export interface StackWidths {
  side: number;
  len: number;
  gap: number;
  incomer_w: number;
}

export type PlateItem = Pick<SizingItem, 'qty' | 'def_id' | 'name' | 'a' | 'btype' | 'poles' | 'w' | 'h'>;

export interface PlateCheck {
  /** False when the check was skipped, or there is no incomer. */
  checked: boolean;
  fits: boolean;
  /** In English. */
  reason: string;
  reason_code: '' | 'no_incomer';
  skip_code: '' | 'kwhr' | 'din' | 'big';
  /** The measured plate face. */
  part: Size | null;
  need_w: number;
  need_h: number;
  need_depth: number;
  box_depth: number;
  depth_ok: boolean;
  amps: number;
  stack: StackBands | null;
  width: StackWidths | null;
  /** The feeders as they are paired, from the top. */
  rows: [left: PlateItem, right: PlateItem | null][];
}

export interface RaiseWalk {
  first: PlateCheck;
  box: Box;
  raised: boolean;
  kept_failing: boolean;
  walk: { box: Box; result: PlateCheck; ok: boolean }[];
  note: '' | 'raised' | 'kept';
}

/** Orvel's own plate check. */
export interface OrvelVerdict {
  checked: boolean;
  fits: boolean;
  reason: string;
  need_w: number;
  need_h: number;
  need_depth: number;
  box_depth: number;
  depth_ok: boolean;
  amps: number;
  part: (Size & { number: string }) | null;
  box_def_id: number;
}

/** Orvel's one-box MCC sizer. */
export interface MccRule {
  /** "NEW" or "OLD". */
  sizer: string;
  /** Such as "600x800x250", and the box of Varo 3D that matches it. */
  box: string;
  twin: string;
  /** The height needed, and that of the plate face. */
  need: number;
  face: number;
  /** How many rails of each class. */
  rails: { k: string; n: number }[];
  flags: string[];
}

export interface SizingView {
  source: 'website' | 'orvel';
  branch: string;
  panel: {
    name: string;
    type: string;
    form: string;
    manual_mode: boolean;
    material_type?: number;
    transformation?: string;
  };
  items: SizingItem[];
  candidates: BoxRow[];
  chosen: ChosenBox | null;
  notes: SizingNote[];
  terms: Record<string, unknown>;
  sizes_from: 'variant' | 'brand' | 'base';
  actual: ActualBox | null;
  hand_added: boolean;

  // The branch's blocks. A compact try that failed has both `compact` and `full`.
  smdb?: SmdbBlock;
  compact?: CompactInputs & Formula;
  mcc?: MccBlock;
  full?: LineUpBlock;
  /** The breakers do not fit a compact SMDB. */
  upgraded?: boolean;
  /** The plate check of an SMDB's chosen wall box. */
  stack?: PlateCheck;

  // Of the website's recomputation only.
  variant?: Record<string, unknown> | null;
  selfcheck?: { ok: boolean; chosen: ChosenBox; actual: ActualBox } | null;
  varo3d?: RaiseWalk | null;

  // Of Orvel's explanation only.
  branch_path?: string[];
  chosen_all?: unknown[];
  brand_step?: boolean;
  status?: string;
  error?: string;
  varo3d_orvel?: OrvelVerdict;
  mccRule?: MccRule | null;
}
