// Lays out the measuring overlay. Pure.
import type { SurfacePoint } from '../../scene/contract.ts';
import { distance, minus, type Vec3 } from '../../scene/vectors.ts';
import { dim } from './dimension.ts';
import { placeLabels } from './label-places.ts';
import { DEF } from './limits.ts';
import {
  COL,
  guessWidth,
  type Label,
  mm,
  type OverlayPrimitive,
  type Spot,
  type TextWidth,
} from './primitives.ts';
import type { Measure, MeasureAnalysis, NominalSize } from './record.ts';

/** What the overlay is drawn from. Points are in the world, metres. */
export interface OverlayModel {
  res?: MeasureAnalysis | null;
  /** Draw the panel's dimensions. */
  auto?: boolean;
  measures?: readonly Measure[];
  /** The first point of a measure that waits for its second. */
  pending?: Vec3 | null;
  /** Where the camera stands. */
  cam?: Vec3;
  /** For the legend: "ar" for Arabic, and the panel's size in the catalogue. */
  lang?: string;
  nominal?: NominalSize | null;
}

/** Where a point of the world lies on the surface. */
export type WorldProjection = (point: Vec3) => SurfacePoint;

type Place = (point: Vec3) => Spot | null;

/**
 * The overlay as primitives, in drawing order. `k` is the surface's pixels for each pixel of the screen: everything
 * that has a size grows with it. Nothing is clipped to the surface.
 */
export function layout(
  { res, auto, measures = [], pending, cam = [1, 1, 1] }: OverlayModel,
  proj: WorldProjection,
  _W: number,
  _H: number,
  k: number,
  textW: TextWidth = guessWidth,
): OverlayPrimitive[] {
  const scale = k || 1;
  const at: Place = (point) => {
    const { x, y, behind } = proj(point);
    return !behind && Number.isFinite(x) && Number.isFinite(y) ? [x, y] : null;
  };
  const measured: OverlayPrimitive[] = [];
  for (const [i, measure] of measures.entries()) addMeasure(measured, measure, i + 1, at, scale, textW);
  const taken = measured.filter((prim) => prim.t === 'label');
  const prims = auto && res?.ok ? dimensions(res, cam, at, scale, textW, taken) : [];
  prims.push(...measured);
  const waiting = pending && at(pending);
  if (waiting) prims.push({ t: 'dot', x: waiting[0], y: waiting[1], r: 5 * scale, c: COL.man, ring: true });
  return prims;
}

/** The panel's sizes, on the faces that the camera sees and outside the panel's outline. Their labels keep off `taken`. */
function dimensions(
  { body, plinth, canopy, total, sections }: MeasureAnalysis,
  cam: Vec3,
  at: Place,
  k: number,
  textW: TextWidth,
  taken: readonly Label[],
): OverlayPrimitive[] {
  if (!body || !total) return [];
  const middle: Vec3 = [(body.x0 + body.x1) / 2, (total.y0 + total.y1) / 2, (body.z0 + body.z1) / 2];
  const centre = at(middle);
  if (!centre) return [];
  const face = cam[2] >= middle[2] ? body.z1 : body.z0;
  const [near, far] = cam[0] >= middle[0] ? [body.x1, body.x0] : [body.x0, body.x1];
  const below = cam[1] < total.y0;
  const level = below ? total.y1 : total.y0;
  const prims: OverlayPrimitive[] = [];
  const add = (a: Vec3, b: Vec3, metres: number, chain: boolean, row = 0, away = centre) =>
    dim(prims, at(a), at(b), away, row, String(mm(metres)), k, textW, COL.dim, chain);

  const bays = sections.length > 1 ? sections : [];
  const edge = below ? body.y0 : body.y1;
  const widths = bays.map(({ x0, x1, w }) => add([x0, edge, face], [x1, edge, face], w, true));

  const width = add([body.x0, level, face], [body.x1, level, face], body.w, false);

  const stack = [plinth, body, canopy].filter((box) => box !== null);
  const stacked = stack.length > 1;
  const heights = stack.map(({ y0, y1, h }) => add([far, y0, face], [far, y1, face], h, stacked));
  const height = stacked ? add([far, total.y0, face], [far, total.y1, face], total.h, false, 1) : null;

  const depth = add([near, level, body.z0], [near, level, body.z1], body.d, false);

  const own = bays.flatMap(({ x0, x1, y0, y1, z0, z1, h, d }, i) => {
    const x = (x0 + x1) / 2;
    const inner = i < bays.length - 1 ? x1 : x0;
    const away = at([x, (y0 + y1) / 2, face]) ?? centre;
    return [
      Math.abs(h - body.h) > DEF.sameTol && add([inner, y0, face], [inner, y1, face], h, true, 0, away),
      Math.abs(d - body.d) > DEF.sameTol && add([x, level, z0], [x, level, z1], d, true),
    ];
  });

  const rows = [
    [width],
    stacked ? [height] : heights,
    [depth],
    widths,
    stacked ? heights : [],
    ...own.map((label) => [label]),
  ];
  const places = placeLabels(
    rows.map((row) => row.filter((label) => !!label)),
    k,
    taken,
  );
  // A line that is drawn later would strike a number through.
  const labels = prims.flatMap((prim) => (prim.t === 'label' ? (places.get(prim) ?? []) : []));
  return [...prims.filter(({ t }) => t !== 'label'), ...labels];
}

/** The length of a measure and its parts along the three axes, whole millimetres. */
export function lengthsOf({ a, b }: Measure): { length: number; along: string } {
  const [x, y, z] = minus(b, a).map((part) => mm(Math.abs(part)));
  return { length: mm(distance(a, b)), along: `ΔX ${x} · ΔY ${y} · ΔZ ${z}` };
}

function addMeasure(
  prims: OverlayPrimitive[],
  measure: Measure,
  n: number,
  at: Place,
  k: number,
  textW: TextWidth,
): void {
  const [a, b] = [at(measure.a), at(measure.b)];
  if (!a || !b) return;
  prims.push({ t: 'line', a, b, c: COL.halo, w: 5 * k }, { t: 'line', a, b, c: COL.man, w: 2.5 * k });
  for (const [x, y] of [a, b]) prims.push({ t: 'dot', x, y, r: 4 * k, c: COL.man });
  const fs = 12 * k;
  const { length, along } = lengthsOf(measure);
  prims.push({
    t: 'label',
    x: (a[0] + b[0]) / 2,
    y: (a[1] + b[1]) / 2 - 12 * k,
    s: `M${n}  ${length} mm`,
    s2: along,
    fs,
    c: COL.manText,
    bc: COL.man,
    // Room for the longest numbers, so that the box keeps its size.
    tw: Math.max(textW(`M${n}  9999 mm`, fs), textW('ΔX 0000 · ΔY 0000 · ΔZ 0000', 0.82 * fs)),
  });
}
