// The points of a view that the pointer snaps to, and the search for the nearest one.
import { anchorOf, frameCorners, framePoint, plFrame } from '../../base/frames.ts';
import type { Placement } from '../../base/layout.ts';
import type { Point } from '../../base/primitive.ts';
import type { SymbolLibrary } from '../../base/symbol.ts';
import type { DrawnView, ResolvedShape } from '../../moves/document.ts';
import { paperK } from '../../moves/shape-style.ts';
import { lineEnds, shapeFrame } from '../../moves/shapes.ts';
import { portsOf } from '../../primitives/flatten.ts';

/** A point of a part: its stable key, and the fractions of its frame. */
export interface PartAnchor {
  k: string;
  ax: number;
  ay: number;
}

export interface SnapTarget extends Partial<PartAnchor> {
  p: Point;
  /** The pid or the shape's id. */
  id: string;
  /** The lower one wins a tie. */
  pri: number;
}

export type SnapMark = SnapTarget | { p: Point; kind: 'grid' };

export interface SnapResult {
  p: Point;
  anchor: PartAnchor | null;
  mark: SnapMark | null;
}

export interface SnapTargets {
  list: SnapTarget[];
  /** The side of a cell in millimetres, and the places in `list` of each cell's targets. */
  size: number;
  cells: Map<number, number[]>;
}

const PRIORITY = { corner: 0, edge: 1, centre: 2, port: 3, shape: 4, dimension: 5 };

const FRAME_POINTS: [ax: number, ay: number, pri: number][] = [
  [0, 0, PRIORITY.corner],
  [1, 0, PRIORITY.corner],
  [1, 1, PRIORITY.corner],
  [0, 1, PRIORITY.corner],
  [0.5, 0, PRIORITY.edge],
  [1, 0.5, PRIORITY.edge],
  [0.5, 1, PRIORITY.edge],
  [0, 0.5, PRIORITY.edge],
  [0.5, 0.5, PRIORITY.centre],
];

/** Distances this close are equal. */
const TIE = 1e-9;

function partTargets(pl: Placement, lib: SymbolLibrary): SnapTarget[] {
  const [frame, symbol, id, k] = [plFrame(pl), lib.get(pl.sym), pl.pid, pl.skey];
  const onFrame = FRAME_POINTS.map(([ax, ay, pri]) => ({ p: framePoint(frame, ax, ay), k, ax, ay, id, pri }));
  const ports = Object.values(symbol ? portsOf(pl, symbol) : {}).map(([x, y]): SnapTarget => {
    const { ax, ay } = anchorOf(pl, [x, y]);
    return { p: [x, y], k, ax, ay, id, pri: PRIORITY.port };
  });
  return [...onFrame, ...ports];
}

function shapeTargets(shape: ResolvedShape, K: number): SnapTarget[] {
  const at = (points: Point[], pri: number) => points.map((p) => ({ p, id: shape.id, pri }));
  if (shape.t === 'dim') return at([shape._p1, shape._p2], PRIORITY.dimension);
  if (shape.t === 'line' || shape.t === 'arrow') return at(lineEnds(shape), PRIORITY.shape);
  const frame = shapeFrame(shape, K);
  return frame ? at([...frameCorners(frame), [frame.cx, frame.cy]], PRIORITY.shape) : [];
}

export function targets(view: DrawnView, lib: SymbolLibrary): SnapTargets {
  const K = paperK(view);
  const parts = view.items.filter(({ layer }) => layer !== 'ghost').flatMap((pl) => partTargets(pl, lib));
  return {
    list: parts.concat(view.shapes.flatMap((shape) => shapeTargets(shape, K))),
    size: 0,
    cells: new Map(),
  };
}

/** Cells far apart may share a key, which only costs a few comparisons. */
const cellKey = (column: number, row: number) => (column * 32749 + row) | 0;

function sortIntoCells(all: SnapTargets, size: number): void {
  all.size = size;
  all.cells = new Map();
  all.list.forEach(({ p }, place) => {
    const key = cellKey(Math.floor(p[0] / size), Math.floor(p[1] / size));
    if (!all.cells.get(key)?.push(place)) all.cells.set(key, [place]);
  });
}

/** The nearest target within `tol`. A tie goes to the lower priority number, then to the earlier target. */
export function nearest(
  all: SnapTargets,
  [x, y]: Point,
  tol: number,
  excl?: ReadonlySet<string>,
): SnapTarget | null {
  if (all.size !== tol) sortIntoCells(all, tol);
  const [column, row] = [Math.floor(x / tol), Math.floor(y / tol)];
  let best: SnapTarget | null = null;
  let [least, bestPlace] = [tol + TIE, 0];
  for (let cell = 0; cell < 9; cell++) {
    for (const place of all.cells.get(cellKey(column - 1 + (cell % 3), row - 1 + Math.floor(cell / 3))) ??
      []) {
      const target = all.list[place];
      const distance = Math.sqrt((target.p[0] - x) ** 2 + (target.p[1] - y) ** 2);
      if (distance > least + TIE || excl?.has(target.id)) continue;
      if (best && distance >= least - TIE && (target.pri - best.pri || place - bestPlace) > 0) continue;
      [best, least, bestPlace] = [target, distance, place];
    }
  }
  return best;
}
