// Symbols: small vector drawings of devices and fittings in their own millimetres, and the library of one drawing.
import type { Anchor, LineWeight, Point } from './primitive.ts';
import type { Numeric } from './values.ts';

export interface SymbolStyle {
  lw?: LineWeight;
  /** Stroke colour. */
  c?: string;
  /** Fill colour. */
  f?: string;
  dash?: number | boolean;
  /** What it shows ("lamp_r", "ph_n", "section" …), by which palettes recolour it. */
  role?: string;
}

/** Where and how a symbol writes a text. */
export interface TextSlot extends SymbolStyle {
  x: number;
  y: number;
  s?: number;
  anchor?: Anchor;
  b?: number | boolean;
  rot?: number;
}

/** Shows the placement's attribute of this key: "TAG", "RATING", "NAME" … */
export interface AttributeSlot extends TextSlot {
  key: string;
}

export type SymbolPrimitive = SymbolStyle &
  (
    | { t: 'line'; x1: number; y1: number; x2: number; y2: number }
    | { t: 'rect'; x: number; y: number; w: number; h: number; rx?: number }
    | { t: 'circle'; cx: number; cy: number; r: number }
    | { t: 'ellipse'; cx: number; cy: number; rx: number; ry: number }
    | { t: 'arc'; cx: number; cy: number; r: number; a0: number; a1: number }
    | { t: 'poly'; pts: Point[]; closed?: boolean | number }
    | ({ t: 'text'; v: string } & TextSlot)
    | ({ t: 'attr' } & AttributeSlot)
  );

/** A named connection point. */
export interface Port {
  id: string;
  x: number;
  y: number;
}

export interface SymbolGeometry {
  prims: SymbolPrimitive[];
  ports?: Port[];
  attrs?: AttributeSlot[];
}

export interface SymbolRecord {
  /** In capitals, such as "MCCB_3P". */
  key: string;
  /** A brand's slug; empty for the neutral form. */
  brand: string;
  name: string;
  name_ar: string;
  /** "device", "front", "infra", "enclosure", "sld", "annot" or "misc". */
  kind: string;
  w: number;
  h: number;
  /** "fixed" keeps its proportions, centred in the placement's box; "scale" fills the box. */
  stretch: 'fixed' | 'scale';
  geom: SymbolGeometry;
  ver: number;
  /** The server's id; 0 for a symbol that the engine made. */
  id: number;
}

/** A symbol as the server lists it. */
export interface StoredSymbol {
  key?: string;
  brand?: string;
  name?: string;
  name_ar?: string;
  kind?: string;
  w?: Numeric;
  h?: Numeric;
  w_mm?: Numeric;
  h_mm?: Numeric;
  stretch?: string;
  /** The geometry or its JSON text. */
  geom?: SymbolGeometry | string | null;
  ver?: Numeric;
  sym_ver?: Numeric;
  id?: Numeric;
  deleted?: boolean | Numeric;
  edited?: boolean | Numeric;
  can_undo?: boolean | Numeric;
  seed_ver?: Numeric;
  updated_by_name?: string;
  updated_at?: string;
}

export interface SymbolLibrary {
  /** By key: the form that this drawing uses. */
  by: Record<string, SymbolRecord>;
  /** Every usable symbol of the server's list, all brands. */
  all: SymbolRecord[];
  /** The preferred brand's slug, or empty. */
  brand: string;
  get(key: string): SymbolRecord | null;
  /** A fingerprint of `all`. */
  rev: string;
}
