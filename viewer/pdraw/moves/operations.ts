// The edit operations: each changes the document or the shape that it is given. An item edit holds only what differs
// from the automatic layout, and fields keep their order, since "nothing changed" means equal JSON text.
// Whether a part may be moved at all (locked, fixed) is the caller's to decide.
import { normDeg, rotPt } from '../base/frames.ts';
import type { Placement } from '../base/layout.ts';
import type { Point } from '../base/primitive.ts';
import { head, isObj, own, r2, str } from '../base/values.ts';
import { dimGeom, dimSpec, storedPoint } from './dimensions.ts';
import {
  type DimensionShape,
  GEOM_KEYS,
  type ItemEdit,
  LIMITS,
  type MovesDocument,
  type Shape,
} from './document.ts';
import { geomOfPl, type PlacementGeom } from './item-edits.ts';
import type { PlacementIndex } from './key-index.ts';
import { roundPoint } from './shape-style.ts';
import { lineEnds, rectFrame } from './shapes.ts';
import { bit, entriesOf, entryOf, mm, recordOf, setEntry } from './stored-values.ts';

/** A size this close to the automatic one is not stored. */
const SAME_SIZE = 0.005;

function addedEntry(moves: MovesDocument, viewName: string, pid: string) {
  return entriesOf(moves.added, viewName).find((entry) => str(entry.pid) === pid);
}

function automaticOf(index: PlacementIndex, viewName: string, pl: Placement): Placement | undefined {
  return entryOf(own(index, viewName), str(pl.skey));
}

/** Changes a part's edit, which is made when missing and deleted when nothing is left in it. */
function changeEdit(moves: MovesDocument, skey: string, change: (edit: ItemEdit) => void): void {
  const edit = entryOf(moves.items, skey) ?? {};
  change(edit);
  if (Object.keys(edit).length) setEntry(moves.items, skey, edit);
  else delete moves.items[skey];
}

/** The given fields of a geometry as they are stored. */
function storedGeometry(wanted: Partial<PlacementGeom>): Partial<PlacementGeom> {
  const geometry: Partial<PlacementGeom> = {};
  for (const field of ['x', 'y', 'w', 'h'] as const)
    if (wanted[field] != null) geometry[field] = r2(mm(wanted[field]));
  if (wanted.rot != null) geometry.rot = normDeg(wanted.rot);
  for (const field of ['mx', 'my'] as const) if (wanted[field] != null) geometry[field] = bit(wanted[field]);
  return geometry;
}

function writeGeometry(
  edit: ItemEdit,
  auto: PlacementGeom,
  drawn: Placement,
  wanted: Partial<PlacementGeom>,
) {
  const given = storedGeometry(wanted);
  const keepIf = <F extends keyof ItemEdit>(differs: boolean, field: F, value: ItemEdit[F]) => {
    if (differs) edit[field] = value;
    else delete edit[field];
  };
  if (wanted.x != null) edit.dx = r2(mm(wanted.x) - auto.x);
  if (wanted.y != null) edit.dy = r2(mm(wanted.y) - auto.y);
  if (given.w != null || given.h != null) {
    const { w = drawn.w, h = drawn.h } = given;
    const resized = Math.abs(w - auto.w) > SAME_SIZE || Math.abs(h - auto.h) > SAME_SIZE;
    keepIf(resized, 'w', w);
    keepIf(resized, 'h', h);
  }
  for (const field of ['rot', 'mx', 'my'] as const)
    if (given[field] != null) keepIf(given[field] !== auto[field], field, given[field]);
  for (const field of ['dx', 'dy'] as const) if (!edit[field]) delete edit[field];
}

/** Gives the drawn placement `pl` the wanted fields. False when neither the document nor the index knows it. */
export function setItemGeom(
  moves: MovesDocument,
  index: PlacementIndex,
  viewName: string,
  pl: Placement,
  wanted: Partial<PlacementGeom>,
): boolean {
  if (pl.added) {
    const entry = addedEntry(moves, viewName, pl.pid);
    if (entry) Object.assign(entry, storedGeometry(wanted));
    return !!entry;
  }
  const auto = automaticOf(index, viewName, pl);
  if (auto) changeEdit(moves, str(pl.skey), (edit) => writeGeometry(edit, geomOfPl(auto), pl, wanted));
  return !!auto;
}

/** Sets an attribute's text. A generated part stores it only while it differs from the automatic one. */
export function setAttr(
  moves: MovesDocument,
  index: PlacementIndex,
  viewName: string,
  pl: Placement,
  key: string,
  value: unknown,
): boolean {
  const text = head(str(value), LIMITS.text);
  const attrsOf = (holder: ItemEdit) => (holder.attrs = recordOf(holder.attrs) as Record<string, string>);
  if (pl.added) {
    const entry = addedEntry(moves, viewName, pl.pid);
    if (entry) setEntry(attrsOf(entry), key, text);
    return !!entry;
  }
  changeEdit(moves, str(pl.skey), (edit) => {
    const attrs = attrsOf(edit);
    if (text === str(own(automaticOf(index, viewName, pl)?.attrs, key))) delete attrs[key];
    else setEntry(attrs, key, text);
    if (!Object.keys(attrs).length) delete edit.attrs;
  });
  return true;
}

export function hasMove(moves: MovesDocument, skey: string): boolean {
  const edit = entryOf(moves.items, skey);
  return !!edit && GEOM_KEYS.some((field) => edit[field] !== undefined);
}

/** Puts a part back at its automatic geometry; its texts and its lock stay. False when it had no move. */
export function resetItem(moves: MovesDocument, skey: string): boolean {
  if (!hasMove(moves, skey)) return false;
  changeEdit(moves, skey, (edit) => {
    for (const field of GEOM_KEYS) delete edit[field];
  });
  return true;
}

/** `key` is a generated part's stable key, an added symbol's pid or a shape's id. False when there is no such. */
export function setLock(
  moves: MovesDocument,
  viewName: string,
  kind: 'item' | 'added' | 'shape',
  key: string,
  on: boolean,
): boolean {
  const write = (target: { lock?: 1 }) => {
    if (on) target.lock = 1;
    else delete target.lock;
  };
  if (kind === 'item') {
    changeEdit(moves, key, write);
    return true;
  }
  const target =
    kind === 'added'
      ? addedEntry(moves, viewName, key)
      : entriesOf(moves.shapes, viewName).find(({ id }) => id === key);
  if (target) write(target);
  return !!target;
}

export function hide(moves: MovesDocument, skey: string): void {
  if (!moves.removed.includes(skey)) moves.removed.push(skey);
}

export function show(moves: MovesDocument, skey: string): void {
  moves.removed = moves.removed.filter((key) => key !== skey);
}

export function dropOrphan(moves: MovesDocument, skey: string): void {
  delete moves.items[skey];
}

const freeEnds = ({ a, b }: DimensionShape) => [a, b].filter((end) => isObj(end) && !end.k);

/** Maps the points that say where a shape stands: ends, a text's anchor, the centre of a box or an ellipse. */
function moveShape(shape: Shape, to: (point: Point) => Point): void {
  const moved = (point: Point) => roundPoint(to(point));
  switch (shape.t) {
    case 'line':
    case 'arrow':
      [[shape.x1, shape.y1], [shape.x2, shape.y2]] = lineEnds(shape).map(moved);
      break;
    case 'rect': {
      const { cx, cy, w, h } = rectFrame(shape);
      const [x, y] = to([cx, cy]);
      [shape.x, shape.y] = roundPoint([x - w / 2, y - h / 2]);
      break;
    }
    case 'ellipse':
      [shape.cx, shape.cy] = moved([mm(shape.cx), mm(shape.cy)]);
      break;
    case 'text':
      [shape.x, shape.y] = moved(storedPoint(shape));
      break;
    case 'dim':
      for (const end of freeEnds(shape)) [end.x, end.y] = moved(storedPoint(end));
  }
}

/** A dimension that holds to parts at both ends moves its dimension line instead. */
export function translateShape<S extends Shape>(shape: S, dx: number, dy: number): S {
  moveShape(shape, ([x, y]) => [x + dx, y + dy]);
  if (shape.t === 'dim' && !freeEnds(shape).length) {
    const [nx, ny] = dimGeom(dimSpec(shape)).n;
    shape.off = r2(mm(shape.off) + dx * nx + dy * ny);
  }
  return shape;
}

/** Turns a shape by so many degrees about a point. Of a dimension only the free ends turn. */
export function rotateShape<S extends Shape>(shape: S, degrees: number, centre: Point): S {
  moveShape(shape, (point) => rotPt(point, centre, degrees));
  if (shape.t === 'rect' || shape.t === 'ellipse' || shape.t === 'text')
    shape.rot = normDeg(normDeg(shape.rot) + degrees);
  return shape;
}
