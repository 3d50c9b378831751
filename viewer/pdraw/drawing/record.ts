// A saved drawing as it is sent to the server and as the server answers it, and the panel's answer that carries it.
import type { Layout, Placement } from '../base/layout.ts';
import type { PanelRecord } from '../base/record.ts';
import type { Numeric } from '../base/values.ts';
import type { PartKeys } from '../moves/changed-panel.ts';
import type { MovesDocument } from '../moves/document.ts';
import type { DrawingFacts } from './facts.ts';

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
  /** It was saved after it had last been published. */
  changed_since_publish?: ServerFlag;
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

/** How far the drawing of one panel of the queue has come. */
export interface PanelStatus {
  orvel_id?: Numeric;
  status?: string;
  /** The status, or "not_current" when Orvel shows another picture. */
  state?: string;
  stale?: ServerFlag;
  changed_since_publish?: ServerFlag;
}

/** What was drawn, for readers that do not lay the panel out themselves. */
export interface Scene extends Pick<Layout, 'profile' | 'size'> {
  scene_ver: 2;
  /** After the user's moves. */
  views: { front: Placement[]; inside: Placement[] };
  not_drawn: Layout['notDrawn'];
  /** Their codes. */
  notes: string[];
  lib_rev: string;
  shapes: Partial<MovesDocument['shapes']>;
  variant: string;
  mode: string;
  palette: string;
  facts: DrawingFacts;
  engine: 'new' | 'current';
  v3d?: { family: string; build: string };
  /** What the keys in the moves name: hidden and undrawn parts too. */
  keys: PartKeys;
}

/** The part of a save that becomes the drawing's record. */
export interface RecordFields extends Pick<DrawingFacts, 'encl' | 'sizes_hash' | 'size_source' | 'brand'> {
  variant: string;
  material: number;
  /** Ids joined by commas. */
  transformation: string;
  /** 0 for a drawing that is not stored yet. */
  drawing_id: number;
  slot: number;
  as_new: 0 | 1;
  title: string;
  is_default: 0 | 1;
  facts: DrawingFacts;
  web_project_id: number;
  web_offer_item_id: number;
  layout_mode: string;
}

/** The body of POST /paneldraw/save. */
export interface SaveRequest extends RecordFields {
  orvel_id?: Numeric;
  lines_hash?: string;
  lib_rev: string;
  scene: Scene;
  moves: MovesDocument;
  jpg_base64: string;
  pdf_base64: string;
  /** One text for each sheet. */
  svg: string[];
  thumb_base64: string;
  project_id: Numeric;
  project_no: string;
  panel_name: string;
  panel_type: string;
  panel_form: string;
  panel_rev: string;
}
