// Selecting all that a dragged rectangle encloses.
import { boundsAround } from '../../base/frames.ts';
import type { Point } from '../../base/primitive.ts';
import { elBounds, select, selectableIds } from '../selection.ts';
import { s2m } from '../stage/viewport.ts';
import type { BandDrag, Editor } from '../state.ts';
import type { Pointer } from './drag.ts';

/** Pixels. A band no larger on both axes was a click. */
const SMALLEST_BAND = 3;

export function startBand({ x }: Editor, { pointerId }: Pointer, q: Point): void {
  x.drag = { kind: 'band', pointerId, q0: q, q1: q };
}

/** Ends the band: what lies wholly inside is added to the selection. */
export function bandSelect(editor: Editor, { q0, q1 }: BandDrag): void {
  const band = boundsAround([s2m(editor, q0), s2m(editor, q1)]);
  const isInside = (id: string) => {
    const { x0, y0, x1, y1 } = elBounds(editor, id)!;
    return x0 >= band.x0 && y0 >= band.y0 && x1 <= band.x1 && y1 <= band.y1;
  };
  const isDragged = Math.max(Math.abs(q1[0] - q0[0]), Math.abs(q1[1] - q0[1])) > SMALLEST_BAND;
  editor.x.drag = null;
  select(editor, [...editor.S.sel, ...(isDragged ? selectableIds(editor).filter(isInside) : [])]);
}
