// What the commands share: how they split the selection, and how they write to one of its elements.
import { boundsAround } from '../../base/frames.ts';
import type { Bounds, Placement } from '../../base/layout.ts';
import type { Point } from '../../base/primitive.ts';
import type { MovesDocument } from '../../moves/document.ts';
import type { PlacementGeom } from '../../moves/item-edits.ts';
import { setItemGeom } from '../../moves/operations.ts';
import { edit } from '../editing.ts';
import { canMove, editable, elBounds } from '../selection.ts';
import type { Editor } from '../state.ts';

/** A generated bar. Unlike other generated parts it can be copied, and Delete hides it. */
export function isBusbarLine(pl?: Placement | null): boolean {
  return !!pl && !pl.added && pl.movable !== false && (pl.role === 'busline' || pl.role === 'busbar');
}

/** The selected ids that are neither fixed nor locked. */
export const freeIds = (editor: Editor) => editor.S.sel.filter((id) => canMove(editor, id));

/** One undo step, unless the open view is read-only. */
export function editView(editor: Editor, kind: string, change: (moves: MovesDocument) => unknown): boolean {
  return editable(editor) && edit(editor, kind, change);
}

export function setGeometry(
  editor: Editor,
  moves: MovesDocument,
  pl: Placement,
  wanted: Partial<PlacementGeom>,
) {
  setItemGeom(moves, editor.x.idx, editor.S.tab, pl, wanted);
}

export const middleOf = ({ x0, y0, x1, y1 }: Bounds): Point => [(x0 + x1) / 2, (y0 + y1) / 2];

/** Null for no bounds at all. */
export function unionOf(all: readonly Bounds[]): Bounds | null {
  const corners = all.flatMap(({ x0, y0, x1, y1 }): Point[] => [
    [x0, y0],
    [x1, y1],
  ]);
  return all.length ? boundsAround(corners) : null;
}

export const boundsOfAll = (editor: Editor, ids: readonly string[]) =>
  unionOf(ids.flatMap((id) => elBounds(editor, id) ?? []));
