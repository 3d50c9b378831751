// What both views of a line-up have: plinths, dimensions and bounds.
import type { Bounds, LayoutView, Placement } from '../../base/layout.ts';
import type { Primitive } from '../../base/primitive.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import { r2 } from '../../base/values.ts';
import { dimPrims } from '../../layout/dimensions.ts';
import { boxPl, plinthRect } from '../frame.ts';
import type { F4Constants } from './constants.ts';
import type { F4RunResult } from './run.ts';
import type { F4RunSection } from './sections.ts';

/** A view while it is drawn. */
export interface Canvas {
  items: Placement[];
  extra: Primitive[];
}

/** The fields of a fixed piece of a section's enclosure. */
export function enclosureFields(role: string, { i }: F4RunSection): Partial<Placement> {
  return { layer: 'encl', movable: false, role, sec: i };
}

/** The box of a section's whole body. */
export function bodyOf({ x, w, h }: F4RunSection) {
  return { x, y: 0, w, h };
}

export function addPlinth(
  { items, extra, lib, P }: Canvas & { lib: SymbolLibrary; P: F4Constants },
  view: 'in' | 'fr',
  section: F4RunSection,
): void {
  const box = { x: r2(section.x), y: P.body_h, w: section.w, h: P.plinth };
  if (lib.get('PLINTH'))
    items.push(boxPl(`${view}:plinth${section.i + 1}`, 'PLINTH', box, enclosureFields('plinth', section)));
  else extra.push(plinthRect(view, box));
}

function f4Bounds(width: number, height: number, plinth: number): Bounds {
  return { x0: -140, y0: -140, x1: width + 50, y1: height + plinth + 130 };
}

/** The overall width and height and each section's width, in letters that can be read at a line-up's scale. */
function f4Dims({ W, sections }: F4RunResult, P: F4Constants): Primitive[] {
  const lettered = (s: number, prims: Primitive[]) =>
    prims.map((prim) => (prim.t === 'text' ? { ...prim, s } : prim));
  const below = P.body_h + P.plinth + 100;
  const overall = [
    ...dimPrims(0, below, W, below, Math.round(W), true),
    ...dimPrims(-60, 0, -60, P.body_h, Math.round(P.body_h), false),
  ];
  const widths = sections.flatMap(({ x, w }) =>
    dimPrims(x, -70, x + w, -70, `${Math.round(w)}mm`, true, null, 'sections'),
  );
  return [...lettered(P.dim_text.overall, overall), ...lettered(P.dim_text.sections, widths)];
}

/** The finished view, with its dimensions. */
export function lineUpView(
  name: string,
  { items, extra }: Canvas,
  run: F4RunResult,
  P: F4Constants,
): LayoutView {
  return {
    name,
    w: run.W,
    h: P.body_h + P.plinth,
    bounds: f4Bounds(run.W, P.body_h, P.plinth),
    items,
    extra: [...extra, ...f4Dims(run, P)],
  };
}
