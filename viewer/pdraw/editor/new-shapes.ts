// How shapes join the open view, drawn or pasted: within the view's limit, numbered and stamped.
import { LIMITS, type MovesDocument, type Shape } from '../moves/document.ts';
import { namesFrom, nextShapeId } from '../moves/numbering.ts';
import { entriesOf } from '../moves/stored-values.ts';
import { type Editor, toast } from './state.ts';

/** Tells the user when there is no room. */
export function hasRoomForShapes(editor: Editor, count: number): boolean {
  const { moves, tab } = editor.S;
  const fits = entriesOf(moves.shapes, tab).length + count <= LIMITS.shapes;
  if (!fits) toast(editor, editor.T('Too many shapes in this view (2,000 at most).'));
  return fits;
}

/** Puts the shapes themselves on top of the view's, each with a new id, the time and the author. */
export function appendShapes({ S }: Editor, moves: MovesDocument, shapes: Shape[]): void {
  const ids = namesFrom(nextShapeId(moves), shapes.length);
  const by = S.data?.me?.eid;
  const stamp = { at: new Date().toISOString(), ...(by ? { by } : {}) };
  for (const [i, shape] of shapes.entries()) Object.assign(shape, { id: ids[i], ...stamp });
  moves.shapes[S.tab] = (moves.shapes[S.tab] ?? []).concat(shapes);
}
