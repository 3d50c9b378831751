// What lies under a point of a drawn view. Points and tolerances are model millimetres.
import { distanceToSegment } from '../../../kit/geometry.ts';
import { type Frame, isInMiddle, localPoint, plFrame } from '../../base/frames.ts';
import type { Placement } from '../../base/layout.ts';
import type { Point } from '../../base/primitive.ts';
import { own } from '../../base/values.ts';
import { dimGeom, dimSpec, dimTextHeight } from '../../moves/dimensions.ts';
import type { DimensionShape, DrawnView, Shape } from '../../moves/document.ts';
import { paperK, styleOf } from '../../moves/shape-style.ts';
import { lineEnds, shapeFrame } from '../../moves/shapes.ts';

export type Hit = { kind: 'shape'; id: string } | { kind: 'item'; pid: string };

/** The higher layer is picked first; any other layer counts as that of the devices. */
const PICK_ORDER: Record<string, number> = { encl: 0, infra: 1, ghost: 2, dev: 2, annot: 3 };

/** A fixed placement that covers more of the view than this is a background, picked by its outline only. */
const BACKGROUND_SHARE = 0.02;

function distanceTo(point: Point, from: Point, to: Point): number {
  const [p, a, b] = [point, from, to].map(([x, y]) => ({ x, y }));
  return distanceToSegment(p, a, b);
}

/** How far inside the frame's nearest side the point lies; negative outside. */
function depthIn(frame: Frame, point: Point): number {
  const [x, y] = localPoint(frame, point);
  return Math.min(frame.w / 2 - Math.abs(x), frame.h / 2 - Math.abs(y));
}

function hitEllipse(frame: Frame, point: Point, reach: number, filled: boolean): boolean {
  const [x, y] = localPoint(frame, point);
  const [rx, ry] = [Math.max(0.01, frame.w / 2), Math.max(0.01, frame.h / 2)];
  const radius = Math.hypot(x / rx, y / ry);
  return (filled && radius <= 1) || Math.abs(radius - 1) * Math.min(rx, ry) <= reach;
}

function hitDimension(shape: DimensionShape, point: Point, reach: number, tol: number, K: number): boolean {
  const { P1, P2, A, B, M, ang } = dimGeom(dimSpec(shape));
  if (Math.min(distanceTo(point, A, B), distanceTo(point, P1, A), distanceTo(point, P2, B)) <= reach)
    return true;
  const size = dimTextHeight(shape, K);
  const [x, y] = localPoint({ cx: M[0], cy: M[1], a: ang }, point);
  return Math.abs(x) <= 2.5 * size && y >= -1.6 * size && y <= tol;
}

/** A text and a filled shape are hit anywhere inside, anything else near its lines. */
export function hitShape(shape: Shape, point: Point, tol: number, K = 1): boolean {
  const { lw, f } = styleOf(shape);
  const reach = tol + (lw * K) / 2;
  if (shape.t === 'line' || shape.t === 'arrow') return distanceTo(point, ...lineEnds(shape)) <= reach;
  if (shape.t === 'dim') return hitDimension(shape, point, reach, tol, K);
  const frame = shapeFrame(shape, K);
  if (!frame) return false;
  if (shape.t === 'ellipse') return hitEllipse(frame, point, reach, !!f);
  const depth = depthIn(frame, point);
  return depth >= -reach && (shape.t === 'text' || !!f || depth <= reach);
}

interface PlacementHit {
  pl: Placement;
  /** From the point to the placement, or to the outline of a background; 0 when the placement holds the point. */
  away: number;
}

/**
 * Pressed in the middle of a part so small that from most of it the tolerance reaches what is beside it. Nobody aims at a
 * fixed rail or hinge: a breaker that was just missed wins over it.
 */
function isAimedAt({ pl, away }: PlacementHit, point: Point, tol: number): boolean {
  const isSmall = pl.movable !== false && Math.min(pl.w, pl.h) <= 3 * tol;
  return isSmall && away === 0 && isInMiddle(plFrame(pl), point);
}

const layerOf = ({ pl }: PlacementHit) => own(PICK_ORDER, pl.layer) ?? PICK_ORDER.dev;
const areaOf = ({ pl }: PlacementHit) => pl.w * pl.h;

/** The higher layer wins, then the nearer placement, then the smaller one, then the later. */
function winsOver(later: PlacementHit, earlier: PlacementHit): boolean {
  if (layerOf(later) !== layerOf(earlier)) return layerOf(later) > layerOf(earlier);
  // On a board that is seen whole, the tolerance reaches far into the neighbours.
  if (later.away !== earlier.away) return later.away < earlier.away;
  return areaOf(later) <= areaOf(earlier) + 0.01;
}

/** The topmost shape at the point; without one, the placement that a tap there most likely means. */
export function hitTest(view: DrawnView, point: Point, tolerance?: number): Hit | null {
  const tol = tolerance || 1;
  const K = paperK(view);
  const shape = [...(view.shapes ?? [])].reverse().find((each) => hitShape(each, point, tol, K));
  if (shape) return { kind: 'shape', id: shape.id };

  const backgroundFrom = BACKGROUND_SHARE * Math.max(1, view.w * view.h);
  const hits = view.items
    .map((pl): PlacementHit => {
      const depth = depthIn(plFrame(pl), point);
      const isBackground = pl.movable === false && pl.w * pl.h > backgroundFrom;
      return { pl, away: isBackground ? Math.abs(depth) : Math.max(0, -depth) };
    })
    .filter(({ away }) => away <= tol);
  const isAimed = hits.some((hit) => isAimedAt(hit, point, tol));
  const best = hits
    .filter(({ away }) => !isAimed || away === 0)
    .reduce<PlacementHit | null>((top, hit) => (!top || winsOver(hit, top) ? hit : top), null);
  return best ? { kind: 'item', pid: best.pl.pid } : null;
}
