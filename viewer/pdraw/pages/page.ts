// The page that every output draws, and how a view gets onto one: fitted into a rectangle, or as a page of its own.
import type { LayoutView } from '../base/layout.ts';
import type { Primitive, Rect, Size } from '../base/primitive.ts';
import type { SymbolLibrary } from '../base/symbol.ts';
import { r2 } from '../base/values.ts';
import { PD } from '../namespace.ts';
import { mapPrims, viewPrims } from '../primitives/view.ts';

/** A point of the page is the view's point × `s` + (`tx`, `ty`). */
export interface ViewTransform {
  s: number;
  tx: number;
  ty: number;
}

export interface ViewFit extends ViewTransform {
  prims: Primitive[];
}

/** In millimetres from the top-left corner, y down. The outputs read only the size, `prims` and `lwScale`. */
export interface SheetPage extends Size {
  prims: Primitive[];
  /** Factor on every line weight; absent or 0 means 1. */
  lwScale?: number;
  /** "layout", "layout2", "sld" or "tables" for a sheet, "jpg" for the offer picture. */
  name?: string;
  /** What a sheet's title block calls it. */
  title?: string;
  /** Where a sheet has its views, by their names. */
  fits?: Record<string, ViewFit>;
  /** All sheets one under the other, as the editor shows them. */
  stacked?: boolean;
}

/** One view alone, in its own millimetres. */
export interface ViewPage extends SheetPage, ViewTransform {
  lwScale: number;
  /** The view's name. */
  view: string;
}

/** A view alone gets the line weights that it would have if it were fitted onto this much paper. */
const PAPER = { w: 400, h: 277 };

const primsOf = (view: LayoutView, lib: SymbolLibrary) => (PD.viewPrims ?? viewPrims)(view, lib);

/** The view as large as fits, centred. A paper view is never enlarged, and sits at the top. */
export function fitView(view: LayoutView, lib: SymbolLibrary, rect: Rect): ViewFit {
  const { x0, y0, x1, y1 } = view.bounds;
  const [width, height] = [x1 - x0, y1 - y0];
  const s = Math.min(rect.w / width, rect.h / height, view.paper ? 1 : Infinity);
  const tx = rect.x + (rect.w - width * s) / 2 - x0 * s;
  const ty = rect.y + (view.paper ? 0 : (rect.h - height * s) / 2) - y0 * s;
  return { prims: mapPrims(primsOf(view, lib), s, tx, ty), s, tx, ty };
}

export function viewPage(view: LayoutView, lib: SymbolLibrary): ViewPage {
  const { x0, y0, x1, y1 } = view.bounds;
  const [width, height] = [x1 - x0, y1 - y0];
  const [tx, ty] = [0 - x0, 0 - y0];
  return {
    w: r2(width),
    h: r2(height),
    lwScale: view.paper ? 1 : Math.max(width / PAPER.w, height / PAPER.h, 0.2),
    prims: mapPrims(primsOf(view, lib), 1, tx, ty),
    tx,
    ty,
    s: 1,
    view: view.name,
  };
}
