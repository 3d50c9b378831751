// What the server is asked and answers about a panel's items in Orvel: whether they may change, their removal and
// addition, and their datasheets. Flags are read with `yes`.
import type { Numeric } from './values.ts';

type Flag = boolean | Numeric;

/** Whether the panel's items may be changed from the drawing now. */
export interface OrvelCheckAnswer {
  ok?: boolean;
  editable?: Flag;
  /** Orvel saves the panel as it is, and does not generate it again. */
  manual_mode?: Flag;
  /** The offers made from this panel. */
  offers?: { released?: Flag; has_panel?: Flag; label?: string; web_project_id?: Numeric }[];
  /** Why it is locked. */
  reason?: string;
  reason_ar?: string;
  error?: string;
  error_ar?: string;
  code?: string;
}

export interface RemovalRequest {
  orvel_id: number;
  /** `units` 0 is the whole line. */
  items: { line_id: number; def_id: number; section: number; parent: number; units: number }[];
  /** 0 for a drawing that is not saved. */
  drawing_id: number;
}

export interface AdditionRequest {
  orvel_id: number;
  /** The item's definition. */
  function_id: number;
  qty: number;
  section_id: number;
  parent_id: number;
  /** The MCB that feeds a KNX item; 0 for none. */
  knx_new_mcb: number;
  drawing_id: number;
}

export interface OrvelWriteAnswer {
  /** Orvel was changed, but `step` failed and the panel was not saved. */
  partial?: Flag;
  step?: string;
  save_error?: string;
  auto_error?: string;
  saved?: boolean;
}

/** What a host's add wizard is opened with. `sections` is empty for a panel of one. */
export interface WizardOptions {
  orvel_id: number;
  form: string;
  section: number;
  sections: { id: number; label: string }[];
}

/** The item that the user chose in it. */
export interface WizardItem {
  def_id?: Numeric;
  qty?: Numeric;
  section?: Numeric;
  function_name?: string;
  description?: string;
  name?: string;
  parent_id?: Numeric;
  knx_new_mcb?: Numeric;
}

/** One item code of a priced line. */
export interface DatasheetCode {
  code?: string;
  desc?: string;
  qty?: Numeric;
  /** The code that a transformation replaced by this one. */
  from_code?: string;
  transform_id?: Numeric;
  /** The archive holds a datasheet; `size` is in bytes. */
  found?: Flag;
  url?: string;
  name?: string;
  size?: Numeric;
  /** Why there is none: "local", "busy", "error", "limit" or "none". Missing until the archive was asked. */
  reason?: string;
  /** With "busy", in seconds. */
  retry_after?: Numeric;
  shop_url?: string;
}

export interface DatasheetAnswer {
  /** "offer": the codes are the offer's. "brand_base": they were worked out for a brand, which the user may choose. */
  source?: string;
  variant?: { key?: string; label?: string; label_ar?: string; material?: Numeric };
  notes?: (string | { code?: string; en?: string; ar?: string })[];
  codes?: DatasheetCode[];
}
