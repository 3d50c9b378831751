// A saved drawing as the server answers it, and the panel's answer that carries it.
import type { PanelRecord } from '../base/record.ts';
import type { Numeric } from '../base/values.ts';

/** Set when it is true, 1, "1" or "true": read it with `yes`. */
export type ServerFlag = boolean | Numeric;

/** The entries of a panel's list of drawings have only some of these fields. */
export interface DrawingRecord {
  id?: Numeric;
  /** Its place among the ten drawings of its variant, from 0. Older answers say `id_slot`. */
  slot?: Numeric;
  id_slot?: Numeric;
  /** Its variant's key. Older answers say `variant_key`. */
  vk?: string;
  variant_key?: string;
  title?: string;
  /** The default drawing of its variant. */
  is_default?: ServerFlag;
  /** "draft", "saved" or "published". */
  status?: string;
  has_jpg?: ServerFlag;
  published_at?: string;
  published_by_name?: string;
  updated_at?: string;
  updated?: string;
  updated_by_name?: string;
  /** The moves document as it was stored, of any age. */
  moves?: unknown;
  facts?: unknown;
  scene?: unknown;
  lines_hash?: string;
  /** False when Orvel shows another picture by now. */
  orvel_current?: ServerFlag;
  thumb?: string;
  /** The server's label of its variant. */
  badge?: string | { en?: string; ar?: string };
}

/** The answer of GET /paneldraw/panel. */
export interface PanelAnswer extends PanelRecord {
  /** The drawing that was asked for, or the variant's default. */
  drawing?: DrawingRecord | null;
  drawings?: DrawingRecord[];
}
