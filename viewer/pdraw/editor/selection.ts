// The open view, its elements by id, and which of them are selected. An id is a placement's pid or a shape's id.
import { boundsAround, plCorners } from '../base/frames.ts';
import type { Bounds, Placement } from '../base/layout.ts';
import type { Point } from '../base/primitive.ts';
import { own } from '../base/values.ts';
import type { DrawnView, HiddenItem, MovesDocument, ResolvedShape, Shape } from '../moves/document.ts';
import { setItemGeom, translateShape } from '../moves/operations.ts';
import { paperK } from '../moves/shape-style.ts';
import { shapeBounds } from '../moves/shapes.ts';
import { entriesOf } from '../moves/stored-values.ts';
import { type Editor, guarded, toast } from './state.ts';

interface ViewIndex {
  items: Map<string, Placement>;
  shapes: Map<string, ResolvedShape>;
}

/** A drawn view never changes: each application of the document makes a new one. */
const indexes = new WeakMap<DrawnView, ViewIndex>();

export function indexOf(view: DrawnView): ViewIndex {
  let index = indexes.get(view);
  if (!index) {
    const items = new Map(view.items.map((pl) => [pl.pid, pl]));
    index = { items, shapes: new Map(view.shapes.map((shape) => [shape.id, shape])) };
    indexes.set(view, index);
  }
  return index;
}

/** The drawn view of the Front or the Inside tab; null on any other. */
export function curView({ S }: Editor): DrawnView | null {
  return ((S.tab === 'front' || S.tab === 'inside') && S.view?.views[S.tab]) || null;
}

export const editable = (editor: Editor) => !editor.phone && !!curView(editor);

/** What the user hid in the open view. */
export const hiddenList = ({ S }: Editor): HiddenItem[] => own(S.view?.hidden, S.tab) ?? [];

/** Model millimetres to one of paper, in the open view. */
export const K = (editor: Editor) => paperK(curView(editor));

export function itemById(editor: Editor, id: string): Placement | undefined {
  const view = curView(editor);
  return view ? indexOf(view).items.get(id) : undefined;
}

/** The shape as it is drawn. */
export function shapeRes(editor: Editor, id: string): ResolvedShape | undefined {
  const view = curView(editor);
  return view ? indexOf(view).shapes.get(id) : undefined;
}

/** The shape as a document stores it: the one to change. */
export function shapeIn({ S }: Editor, moves: MovesDocument, id: string): Shape | undefined {
  return entriesOf(moves.shapes, S.tab).find((shape) => shape.id === id);
}

/** Moves one element of a document from where the open view draws it. */
export function moveOne(editor: Editor, moves: MovesDocument, id: string, [dx, dy]: Point): void {
  const pl = itemById(editor, id);
  const shape = pl ? undefined : shapeIn(editor, moves, id);
  if (pl) setItemGeom(moves, editor.x.idx, editor.S.tab, pl, { x: pl.x + dx, y: pl.y + dy });
  else if (shape) translateShape(shape, dx, dy);
}

/** In the order of the selection. */
export const selectedItems = (editor: Editor) => editor.S.sel.flatMap((id) => itemById(editor, id) ?? []);
export const selectedShapes = (editor: Editor) => editor.S.sel.flatMap((id) => shapeRes(editor, id) ?? []);

/** A shape, or a placement that is not fixed. It may be locked. */
function movableElement(editor: Editor, id: string): { lock?: 1 } | undefined {
  const pl = itemById(editor, id);
  if (!pl) return shapeRes(editor, id);
  return pl.movable === false ? undefined : pl;
}

export function canMove(editor: Editor, id: string): boolean {
  const element = movableElement(editor, id);
  return !!element && !element.lock;
}

/** How many selected elements could move but for their lock. */
export function lockedSel(editor: Editor): number {
  return editor.S.sel.filter((id) => movableElement(editor, id)?.lock).length;
}

export function lockedNote(editor: Editor, count: number): void {
  if (count > 0) toast(editor, editor.T('%1 locked parts were not moved', count), 'info');
}

export function elBounds(editor: Editor, id: string): Bounds | null {
  const [pl, shape] = [itemById(editor, id), shapeRes(editor, id)];
  if (pl) return boundsAround(plCorners(pl));
  return shape ? shapeBounds(shape, K(editor)) : null;
}

/** The ids of all that can be picked together: the placements that are not fixed, then the shapes. */
export function selectableIds(editor: Editor): string[] {
  const { items = [], shapes = [] } = curView(editor) ?? {};
  return [...items.filter((pl) => pl.movable !== false).map(({ pid }) => pid), ...shapes.map(({ id }) => id)];
}

/** Drops the ids that the view does not have. Tells nobody. */
export function pruneSelection(editor: Editor): void {
  editor.S.sel = editor.S.sel.filter((id) => itemById(editor, id) || shapeRes(editor, id));
}

/** Call it after changing `S.sel`. */
export function selChanged(editor: Editor): void {
  editor.x.tsCustom = false;
  editor.events.emit('selected');
  guarded(() => editor.opts.onChange?.('select'));
}

/** Selects those of the ids that the view has. */
export function select(editor: Editor, ids: readonly string[]): void {
  editor.S.sel = [...new Set(ids)];
  pruneSelection(editor);
  selChanged(editor);
}

export function toggle(editor: Editor, id: string): void {
  const { sel } = editor.S;
  select(editor, sel.includes(id) ? sel.filter((other) => other !== id) : [...sel, id]);
}

export const selectAll = (editor: Editor) => select(editor, selectableIds(editor));
