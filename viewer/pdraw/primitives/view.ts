// A view as one flat list of primitives in drawing order, and such a list scaled and moved.
import type { Layer, LayoutView, Placement } from '../base/layout.ts';
import type { Point, Primitive } from '../base/primitive.ts';
import type { SymbolLibrary } from '../base/symbol.ts';
import { own, r2, str } from '../base/values.ts';
import { PALETTES, recolour } from '../rules/palettes.ts';
import { flatten } from './flatten.ts';

/** Lower layers are drawn first; within a layer the view's own order holds. */
export const LAYER_Z: Record<Layer, number> = { encl: 0, infra: 1, dev: 2, ghost: 2, annot: 3, user: 4 };

const zOf = (pl: Placement) => own(LAYER_Z, pl.layer) ?? LAYER_Z.dev;

function placementPrims(pl: Placement, lib: SymbolLibrary, palette?: string): Primitive[] {
  const symbol = lib.get(pl.sym) ?? lib.get('GENERIC_BOX');
  if (!symbol) return [];
  const prims = recolour(flatten(pl, symbol), palette, pl);
  if (pl.layer === 'ghost') for (const prim of prims) prim.ghost = 1;
  return prims;
}

function extraPrims({ extra = [], palette }: LayoutView): Primitive[] {
  if (!own(PALETTES, str(palette))) return extra;
  const copies = extra.map((prim) => ({ ...prim }));
  return recolour(copies, palette, { layer: 'annot' });
}

/**
 * Enclosure and plate, links and dimensions, devices, what lies over them, and last the user's shapes. The answer
 * shares objects with the view: copy before changing.
 */
export function viewPrims(view: LayoutView, lib: SymbolLibrary): Primitive[] {
  const infrastructure: Primitive[] = [];
  const devices: Primitive[] = [];
  for (const pl of [...view.items].sort((a, b) => zOf(a) - zOf(b))) {
    const list = zOf(pl) <= LAYER_Z.infra ? infrastructure : devices;
    for (const prim of placementPrims(pl, lib, view.palette)) list.push(prim);
  }
  const extra = extraPrims(view);
  return infrastructure.concat(
    extra.filter((prim) => !prim.top),
    devices,
    extra.filter((prim) => prim.top),
    view.userPrims ?? [],
  );
}

/** Copies of the primitives, scaled by `s`, then moved, and rounded. Line weights are the paper's and stay. */
export function mapPrims(prims: readonly Primitive[], s: number, tx: number, ty: number): Primitive[] {
  const x = (value: number) => r2(value * s + tx);
  const y = (value: number) => r2(value * s + ty);
  const length = (value = 0) => r2(value * s);
  return prims.map((p): Primitive => {
    switch (p.t) {
      case 'line':
        return { ...p, x1: x(p.x1), y1: y(p.y1), x2: x(p.x2), y2: y(p.y2) };
      case 'rect':
        return { ...p, x: x(p.x), y: y(p.y), w: length(p.w), h: length(p.h), rx: length(p.rx) };
      case 'ellipse':
        return { ...p, cx: x(p.cx), cy: y(p.cy), rx: length(p.rx), ry: length(p.ry) };
      case 'poly':
        return { ...p, pts: p.pts.map((point): Point => [x(point[0]), y(point[1])]) };
      case 'text':
        return { ...p, x: x(p.x), y: y(p.y), s: length(p.s) };
      case 'image':
        return { ...p, x: x(p.x), y: y(p.y), w: length(p.w), h: length(p.h) };
      default:
        return { ...(p as Primitive) };
    }
  });
}
