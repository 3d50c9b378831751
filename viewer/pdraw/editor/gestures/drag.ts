// What the drags that change the document share. Each step starts again from the document as it was at the press, so a
// whole drag is one undo step and a cancelled one leaves nothing behind.
import type { Point } from '../../base/primitive.ts';
import { fmtLen, refreshDimEnds } from '../../moves/dimensions.ts';
import type { MovesDocument } from '../../moves/document.ts';
import { excerptOf, withDependents } from '../../moves/excerpt.ts';
import { documentText } from '../editing.ts';
import { curView, shapeRes } from '../selection.ts';
import { viewOfOnly } from '../stage/differences.ts';
import type { Modifiers } from '../stage/snapping.ts';
import { pixelsToMm } from '../stage/viewport.ts';
import type { EditDrag, EditDragBase, Editor, HandleDragBase, Lift } from '../state.ts';

/** What the gestures read of a pointer event. */
export interface Pointer extends Modifiers {
  pointerId: number;
  pointerType?: string;
}

/** Pixels that a pointer may move, and still have made a click. */
export const CLICK_SLOP = 4;

/** The fields that every such drag starts with. */
export function dragStart(editor: Editor, { pointerId }: Pointer, q0: Point, ids: string[]): EditDragBase {
  return {
    pointerId,
    q0,
    before: documentText(editor),
    changed: false,
    excl: withDependents(curView(editor)!, ids),
  };
}

/** A move shifts all but the dimensions, whose other end may stay behind. Any other drag draws all again. */
function lift(editor: Editor, drag: EditDrag): Lift {
  const { auto, moves } = editor.S;
  const view = curView(editor)!;
  const shifts = (id: string) => drag.kind === 'move' && shapeRes(editor, id)?.t !== 'dim';
  const ids = [...drag.excl];
  const excerpt = excerptOf(
    auto,
    moves,
    view,
    ids.filter((id) => !shifts(id)),
  );
  const rigid = viewOfOnly(view, new Set(ids.filter(shifts)));
  return { rigid, offset: [0, 0], excerpt, redrawn: viewOfOnly(view, excerpt.ids) };
}

/** `change` makes the whole change since the press. */
export function dragUpdate(editor: Editor, drag: EditDrag, change: (moves: MovesDocument) => void): void {
  const { S } = editor;
  drag.lift ??= lift(editor, drag);
  drag.changed = true;
  S.moves = JSON.parse(drag.before);
  change(S.moves);
  if (drag.kind === 'move') drag.lift.offset = [drag.dx, drag.dy];
  if (!drag.lift.excerpt.ids.size) return;
  drag.lift.redrawn = drag.lift.excerpt.apply(S.moves);
  refreshDimEnds(S.moves, { views: { [S.tab]: drag.lift.redrawn } });
}

/** Where the pointer has the handle: one taken by its grip keeps its distance from the finger. */
export function handlePoint({ grab }: HandleDragBase, q: Point): Point {
  return grab ? [q[0] + grab[0], q[1] + grab[1]] : q;
}

/** Sets the pointer tip, which shows with the next overlay. */
export function tip({ x }: Editor, q: Point, text: string): void {
  x.tipAt = q;
  x.tipTxt = text;
}

/** The decimals of a length in a tip: one beyond 8 pixels to a millimetre. */
const dec = (editor: Editor) => (pixelsToMm(editor, 8) < 1 ? 1 : 0);

export const lengthText = (editor: Editor, mm: number) => fmtLen(mm, dec(editor));

export const sizeText = (w: number, h: number) => `${Math.round(w)} × ${Math.round(h)} mm`;
