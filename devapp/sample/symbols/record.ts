/** The form in which the server keeps a symbol. */
export interface Style {
  lw?: 'thin' | 'normal' | 'thick' | 'heavy';
  c?: string;
  f?: string;
  dash?: 1;
  role?: string;
}
export interface Lettering {
  x: number;
  y: number;
  s: number;
  /**
   * Optional here, though the helpers in shapes.ts fill in 'middle'; the tests measure a text
   * without an anchor as 'start'.
   */
  anchor?: 'start' | 'middle' | 'end';
  b?: 0 | 1;
  rot?: number;
}
/**
 * Testing `t` narrows a shape to its own geometry, while the style fields stay optional on every
 * case.
 */
export type SymbolPrim = Style &
  (
    | { t: 'line'; x1: number; y1: number; x2: number; y2: number }
    | { t: 'rect'; x: number; y: number; w: number; h: number; rx?: number }
    | { t: 'circle'; cx: number; cy: number; r: number }
    | { t: 'ellipse'; cx: number; cy: number; rx: number; ry: number }
    | { t: 'arc'; cx: number; cy: number; r: number; a0: number; a1: number }
    | { t: 'poly'; pts: [number, number][]; closed: boolean }
    | ({ t: 'text'; v: string } & Lettering)
  );
export interface SymbolPort {
  id: string;
  x: number;
  y: number;
}
export interface AttrSlot extends Lettering {
  /**
   * Names the placement's attribute whose value is written here; the slot holds no text itself.
   */
  key: string;
}
export interface SymbolRecord {
  id: number;
  key: string;
  brand: string;
  name: string;
  name_ar: string;
  kind: 'device' | 'front' | 'infra' | 'enclosure' | 'sld' | 'annot' | 'misc';
  w: number;
  h: number;
  stretch: 'fixed' | 'scale';
  ver: number;
  /**
   * Coordinates are in the symbol's own w by h box. A drawing without ports or slots gets empty
   * lists here.
   */
  geom: { prims: SymbolPrim[]; ports: SymbolPort[]; attrs: AttrSlot[] };
}
