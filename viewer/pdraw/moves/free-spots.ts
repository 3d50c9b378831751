// Room for a new part: the area that it may go in, what it must keep clear of, and the nearest free spot.
import { plBounds, rectOf } from '../base/frames.ts';
import type { LayoutResult, LayoutView, Placement } from '../base/layout.ts';
import type { Point, Rect, Size } from '../base/primitive.ts';
import { num, own, r2 } from '../base/values.ts';
import { mm } from './stored-values.ts';

/** Roles of what parts stand in or on. */
const AREA_ROLES: ReadonlySet<string | undefined> = new Set([
  'plate',
  'enclosure',
  'door',
  'section',
  'window',
  'hinge',
  'zone',
  'compartment',
  'plinth',
  'nameplate',
]);

export interface Obstacle extends Rect {
  pid: string;
}

/** Its keys are the pids or stable keys of placements that are no obstacles. */
export type Ignored = Readonly<Record<string, unknown>>;

export interface SpotOptions {
  /** The grid's step; 5 mm. */
  step?: number;
  /** The clearance to every obstacle; 3 mm. */
  gap?: number;
  /** In place of the view's own. */
  obstacles?: readonly Rect[];
  ignore?: Ignored;
}

/** Either coordinate may be missing. */
type WantedPoint = { x?: number; y?: number } | null;

/** A box may stick out of its area by this much. */
const AREA_TOLERANCE = 0.001;

/** Rings searched at most: 10 m at the usual step. A stored edit can make a plate and an obstacle of any size. */
const MOST_RINGS = 2000;

const isNumber = (value: unknown): value is number => Number.isFinite(value);

function isObstacle(pl: Placement): boolean {
  if (pl.follow || pl.layer === 'encl' || pl.layer === 'ghost' || AREA_ROLES.has(pl.role)) return false;
  return !!pl.pk || !!pl.added || pl.layer === 'dev' || pl.layer === 'infra';
}

export function obstaclesOf(view?: Pick<LayoutView, 'items'> | null, ignore?: Ignored | null): Obstacle[] {
  const isIgnored = (name = '') => !!ignore && Object.hasOwn(ignore, name);
  return (view?.items ?? [])
    .filter((pl) => isObstacle(pl) && !isIgnored(pl.pid) && !isIgnored(pl.skey))
    .map((pl) => ({ ...plBounds(pl), pid: pl.pid }));
}

/** The boxes come closer than the clearance on both axes. */
export function boxHit(a: Rect, b: Rect, gap = 0): boolean {
  const reach = gap - 1e-6;
  return (
    a.x < b.x + b.w + reach && b.x < a.x + a.w + reach && a.y < b.y + b.h + reach && b.y < a.y + a.h + reach
  );
}

/** The grid offsets along one axis, both ends included. */
interface Steps {
  first: number;
  last: number;
}

/** The offsets from `start` at which a box of this length lies within the area's span. */
function stepsWithin(start: number, length: number, from: number, span: number, step: number): Steps {
  return {
    first: Math.ceil((from - AREA_TOLERANCE - start) / step),
    last: Math.floor((from + span + AREA_TOLERANCE - length - start) / step),
  };
}

/** The offsets of a ring that lie within the area. So a wanted point far outside costs no more than one inside. */
function* ringOffsets(ring: number, across: Steps, down: Steps): Generator<Point> {
  const within = (offset: number, { first, last }: Steps) => offset >= first && offset <= last;
  for (const side of ring ? [-ring, ring] : [0]) {
    if (within(side, down))
      for (let i = Math.max(across.first, -ring); i <= Math.min(across.last, ring); i++) yield [i, side];
    if (within(side, across))
      for (let j = Math.max(down.first, 1 - ring); j <= Math.min(down.last, ring - 1); j++) yield [side, j];
  }
}

/** Nearer first, then upper, then left. */
function byNearness([ai, aj]: Point, [bi, bj]: Point): number {
  return ai * ai + aj * aj - (bi * bi + bj * bj) || aj - bj || ai - bi;
}

/**
 * The top-left at which the box lies within the area (without one, the view) and clear of every obstacle, searched in
 * square rings around the wanted centre (without one, the area's). Null when there is no room.
 */
export function freeSpot(
  view: LayoutView | null | undefined,
  box: Size,
  prefer?: WantedPoint,
  within?: Rect | null,
  options?: SpotOptions | null,
): { x: number; y: number } | null {
  const area = within ? rectOf(within) : view?.w ? { x: 0, y: 0, w: view.w, h: view.h } : null;
  const [w, h] = [num(box.w), num(box.h)];
  if (!area || w <= 0 || h <= 0 || w > area.w + AREA_TOLERANCE || h > area.h + AREA_TOLERANCE) return null;

  const step = Math.abs(num(options?.step)) || 5;
  const gap = num(options?.gap, 3);
  const x0 = mm(isNumber(prefer?.x) ? prefer.x : area.x + area.w / 2) - w / 2;
  const y0 = mm(isNumber(prefer?.y) ? prefer.y : area.y + area.h / 2) - h / 2;
  const across = stepsWithin(x0, w, area.x, area.w, step);
  const down = stepsWithin(y0, h, area.y, area.h, step);

  const all = Array.isArray(options?.obstacles) ? options.obstacles : obstaclesOf(view, options?.ignore);
  const obstacles = all.filter((obstacle) => boxHit(area, obstacle, gap + 1));
  let blocker: Rect | undefined;
  const isFree = ([i, j]: Point) => {
    const spot = { x: x0 + i * step, y: y0 + j * step, w, h };
    // What blocked the last spot mostly blocks its neighbour too.
    if (!blocker || !boxHit(spot, blocker, gap))
      blocker = obstacles.find((other) => boxHit(spot, other, gap));
    return !blocker;
  };

  const firstRing = Math.max(0, across.first, -across.last, down.first, -down.last);
  const rings = Math.max(-across.first, across.last, -down.first, down.last) - firstRing;
  for (let ring = 0; ring <= Math.min(rings, MOST_RINGS); ring++) {
    let best: Point | undefined;
    for (const offset of ringOffsets(firstRing + ring, across, down))
      if ((!best || byNearness(offset, best) < 0) && isFree(offset)) best = offset;
    if (best) return { x: r2(x0 + best[0] * step), y: r2(y0 + best[1] * step) };
  }
  return null;
}

/** A point without a y is matched by its x alone. */
function holds(box: Rect, point?: WantedPoint): boolean {
  if (!isNumber(point?.x) || point.x < box.x || point.x > box.x + box.w) return false;
  return !isNumber(point.y) || (point.y >= box.y && point.y <= box.y + box.h);
}

/** The door leaf or the section under the point, else the first one; else the plate, the enclosure, the whole size. */
export function areaFor(layout: LayoutResult, viewName: string, point?: WantedPoint): Rect {
  const view = own<LayoutView>(layout.views, viewName);
  const boxesOf = (role: string) => (view?.items ?? []).filter((pl) => pl.role === role).map(rectOf);
  const { w, h } = layout.size ?? view ?? {};
  const enclosure = boxesOf('enclosure')[0] ?? { x: 0, y: 0, w: num(w), h: num(h) };
  if (viewName === 'front') {
    const leaves = boxesOf('door');
    return leaves.find((leaf) => holds(leaf, point)) ?? leaves[0] ?? enclosure;
  }
  const sections = (layout.sections ?? [])
    .filter((section) => section.w > 0)
    .map((section) => ({ x: section.x, y: section.y ?? 0, w: section.w, h: section.h || num(h) }));
  if (sections.length > 1) return sections.find((section) => holds(section, { x: point?.x })) ?? sections[0];
  return boxesOf('plate')[0] ?? enclosure;
}
