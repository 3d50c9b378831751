// The inside of a dead-front Form 4 panel with its covers on: of each breaker only the toggle shows.
import { centreOf, normDeg } from '../base/frames.ts';
import type { CoveredBreaker, LayoutResult, LayoutView, Placement } from '../base/layout.ts';
import type { Primitive, PrimitiveStyle, Rect } from '../base/primitive.ts';
import { isObj, num, r2 } from '../base/values.ts';
import { mkPl } from '../layout/placement.ts';

/** How far a cover reaches beyond its breaker. */
const OVERLAP = 8;
/** Of a screw's centre from the cover's edges. */
const SCREW_INSET = 6;

/** The inside view with the covers drawn on; null unless the layout is a dead front that tells where they are. */
export function f4CovView(layout?: LayoutResult | null): LayoutView | null {
  const inside = layout?.views?.inside;
  const covers = layout?.f4cov;
  if (!inside || !layout.dead_front || !isObj(covers)) return null;
  const { w, h, bounds, palette } = inside;
  const view = {
    name: 'inside_cov',
    w,
    h,
    bounds,
    palette,
    items: [...inside.items],
    extra: [...(inside.extra ?? [])],
  };
  const byPid = new Map(inside.items.map((pl) => [pl.pid, pl]));
  for (const breaker of covers.parts ?? []) {
    const pl = byPid.get(breaker.pid);
    if (!pl) continue;
    const style: PrimitiveStyle = { lw: 'thin', g: `inc:${breaker.key}`, pc: 1, top: 1 };
    view.extra.push(...coverPlate(pl, style), ...toggle(pl, style));
    if (breaker.arrow) addOutgoing(view, breaker, pl, num(covers.aw, 44), num(covers.lw, 26));
  }
  return view;
}

function rect({ x, y, w, h }: Rect, rx: number, style: PrimitiveStyle): Primitive {
  return { t: 'rect', x: r2(x), y: r2(y), w: r2(w), h: r2(h), rx, ...style };
}

function coverPlate(pl: Placement, style: PrimitiveStyle): Primitive[] {
  const plate = { x: pl.x - OVERLAP, y: pl.y - OVERLAP, w: pl.w + 2 * OVERLAP, h: pl.h + 2 * OVERLAP };
  const prims = [rect(plate, 3, { ...style, lw: 'normal', c: '#5f6368', f: '#d9dce0' })];
  for (const y of [plate.y + SCREW_INSET, plate.y + plate.h - SCREW_INSET])
    for (const x of [plate.x + SCREW_INSET, plate.x + plate.w - SCREW_INSET])
      prims.push({
        t: 'ellipse',
        cx: r2(x),
        cy: r2(y),
        rx: 2.5,
        ry: 2.5,
        ...style,
        c: '#5f6368',
        f: '#ffffff',
      });
  return prims;
}

/** The window in the cover, and the toggle at its top, or at its left where the breaker lies on its side. */
function toggle(pl: Placement, style: PrimitiveStyle): Primitive[] {
  const turned = normDeg(pl.rot) % 180 === 90;
  const [cx, cy] = centreOf(pl);
  const w = turned ? Math.max(16, 0.42 * pl.w) : Math.max(8, 0.2 * pl.w);
  const h = turned ? Math.max(8, 0.2 * pl.h) : Math.max(16, 0.42 * pl.h);
  const opening = { x: cx - w / 2, y: cy - h / 2, w, h };
  const lever = turned
    ? { x: opening.x + 0.08 * w, y: cy - 0.35 * h, w: 0.45 * w, h: 0.7 * h }
    : { x: cx - 0.35 * w, y: opening.y + 0.08 * h, w: 0.7 * w, h: 0.45 * h };
  return [
    rect(opening, 1, { ...style, c: '#3c4043', f: '#ffffff' }),
    rect(lever, 1, { ...style, c: '#202124', f: '#3c4043' }),
  ];
}

/** The power line from the cover to an arrow at the section's edge, on the side away from the busbar. */
function addOutgoing(
  view: LayoutView,
  breaker: CoveredBreaker,
  pl: Placement,
  arrow: number,
  thickness: number,
) {
  const { key, sx, sw, busRight } = breaker;
  const [, cy] = centreOf(pl);
  const arrowX = busRight ? sx + 10 : sx + sw - 10 - arrow;
  const [from, to] = busRight ? [arrowX + arrow, pl.x - OVERLAP] : [pl.x + pl.w + OVERLAP, arrowX];
  if (to - from > 2) {
    const line = { x: from, y: cy - thickness / 2, w: to - from, h: thickness };
    view.extra.push(
      rect(line, 0, { lw: 'thin', c: '#000', f: '#000', pr: 'ph_n', g: `inc:pline:${key}`, top: 1 }),
    );
  }
  view.items.push(
    mkPl(`inc:arrow:${key}`, 'F4_POWER_ARROW', arrowX, cy - arrow / 2, arrow, arrow, {
      layer: 'annot',
      movable: false,
      role: 'arrow',
      mx: busRight ? 1 : 0,
    }),
  );
}
