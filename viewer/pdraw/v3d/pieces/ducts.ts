// Slotted cable ducts. One stretched symbol would stretch its slots too, so each size of duct gets a symbol of its own.
import type { LayoutResult } from '../../base/layout.ts';
import type { SymbolLibrary, SymbolPrimitive, SymbolRecord } from '../../base/symbol.ts';
import { clamp, r2 } from '../../base/values.ts';

const DUCT_PITCH = 13;
const DUCT_FILL = '#e1eaf2';
const DUCT_EDGE = '#5f7a8c';

/** 26 m of duct. A box of a mistyped size must not freeze the page. */
const MOST_SLOTS = 2000;

function ductSym(key: string, horizontal: boolean, length: number, width: number): SymbolRecord {
  const style = { lw: 'thin', c: DUCT_EDGE } as const;
  /** `a` runs along the duct, `b` across it. */
  const line = (a1: number, b1: number, a2: number, b2: number): SymbolPrimitive => {
    const [x1, y1, x2, y2] = (horizontal ? [a1, b1, a2, b2] : [b1, a1, b2, a2]).map(r2);
    return { t: 'line', x1, y1, x2, y2, ...style };
  };
  const [w, h] = horizontal ? [length, width] : [width, length];
  const lid = Math.min(3, width / 6);
  const count = clamp(Math.floor((length - 4) / DUCT_PITCH), 1, MOST_SLOTS);
  const firstSlot = (length - (count - 1) * DUCT_PITCH) / 2;
  const slots = Array.from({ length: count }, (_, i) => firstSlot + DUCT_PITCH * i);
  const prims: SymbolPrimitive[] = [
    { t: 'rect', x: 0, y: 0, w, h, ...style, f: DUCT_FILL },
    line(0, lid, length, lid),
    line(0, width - lid, length, width - lid),
    ...slots.flatMap((a) => [line(a, lid, a, 0.34 * width), line(a, 0.66 * width, a, width - lid)]),
  ];
  return {
    key,
    brand: '',
    name: horizontal ? 'Cable duct (horizontal)' : 'Cable duct (vertical)',
    name_ar: horizontal ? 'مجرى كوابل (أفقي)' : 'مجرى كوابل (رأسي)',
    kind: 'infra',
    w,
    h,
    stretch: 'scale',
    geom: { prims, ports: [], attrs: [] },
    ver: 1,
    id: 0,
  };
}

/** Gives each duct of the layout its symbol. The library finds these by key, but its list, the palette, stays as it is. */
export function ductSyms({ views }: LayoutResult, lib?: SymbolLibrary | null): void {
  if (!lib?.by) return;
  for (const item of Object.values(views).flatMap((view) => view.items)) {
    if (item.sym !== 'DUCT') continue;
    const horizontal = item.w >= item.h;
    const [length, width] = (horizontal ? [item.w, item.h] : [item.h, item.w]).map(r2);
    const key = `V3D_DUCT_${horizontal ? 'H' : 'V'}@${length}X${width}`;
    lib.by[key] ??= ductSym(key, horizontal, length, width);
    item.sym = key;
    item.rot = 0;
  }
}
