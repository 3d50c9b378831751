// How a panel's enclosure was sized, as the server tells it: Orvel's own explanation, or the inputs to recompute it from.
import type { PricedLine, RecordVariant, VariantBox } from './record.ts';
import type { Numeric } from './values.ts';

/** An enclosure definition of the pricing system. */
export interface ExplainedBox {
  def_id?: Numeric;
  name?: string;
  description?: string;
  w?: Numeric;
  h?: Numeric;
  d?: Numeric;
  /** The form of separation that it is built for. */
  cons_form?: string;
  /** Of its face, and the share of that which an MCC may fill, in mm². */
  area?: Numeric;
  usable?: Numeric;
  /** Of a box that Orvel tried: its verdict. */
  ok?: boolean;
  /** Of a box that Orvel chose. */
  qty?: Numeric;
}

export interface ExplainedPanel {
  name?: string;
  type?: string;
  form?: string;
  manual_mode?: boolean | Numeric;
  material_type?: Numeric;
  transformation?: string;
}

export interface SizingLine extends PricedLine {
  tag?: string;
  function_name?: string;
  /** The kind of a metering line. */
  dtype?: string;
}

/** What Orvel's automatic sizing starts from. */
export interface SizingInputs {
  panel?: ExplainedPanel;
  /** With the automatic ones. */
  lines?: SizingLine[];
  variant?: RecordVariant | null;
  candidates?: ExplainedBox[];
}

export interface OrvelExplanation {
  /** The path that Orvel took, such as "SMDB", "MDB_COMPACT" or "MCC", and those that it passed through. */
  branch?: string;
  branch_path?: string[];
  panel?: ExplainedPanel;
  /** By branch: the terms of its formula, under Orvel's own names. */
  terms?: Record<string, Record<string, unknown>>;
  /** By branch: the boxes tried. */
  candidates?: Record<string, ExplainedBox[]>;
  items?: Record<string, unknown>[];
  chosen?: ExplainedBox[];
  hand_added?: boolean;
  /** The sizes came from the brand or transformation step. */
  brand_step?: boolean;
  /** "0" with an `error`: the automatic mode did not complete. */
  status?: string;
  error?: string;
  notes?: string[];
  varo3d?: { result?: Record<string, unknown>; box_def_id?: Numeric };
  /** The box that Orvel settled on. */
  enclosure?: VariantBox | null;
}

export interface ExplainAnswer extends Pick<OrvelExplanation, 'enclosure' | 'chosen'> {
  /** "orvel" comes with `explain`, "website" with `inputs`. */
  source?: string;
  explain?: OrvelExplanation;
  inputs?: SizingInputs;
}
