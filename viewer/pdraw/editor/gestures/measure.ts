// The measure tool. A measurement lives on the overlay only.
import type { Point } from '../../base/primitive.ts';
import { fmtLen, measure } from '../../moves/dimensions.ts';
import { type Modifiers, snapAt } from '../stage/snapping.ts';
import type { Editor, Measurement } from '../state.ts';
import { lengthText, tip } from './drag.ts';

/** The second point follows the pointer, and the tip tells the result. */
export function measureMove(editor: Editor, measurement: Measurement, keys: Modifiers, q: Point): void {
  const { p, mark } = snapAt(editor, keys, q);
  measurement.p2 = p;
  editor.x.mark = mark;
  const { dx, dy, len, ang } = measure(measurement.p1, p);
  const [across, up, length] = [dx, dy, len].map((mm) => lengthText(editor, mm));
  tip(editor, q, `dx ${across} · dy ${up} · ${length} mm · ${fmtLen(ang, 1)}°`);
}

export function measureClick(editor: Editor, keys: Modifiers, q: Point): void {
  const { x } = editor;
  if (x.measure && !x.measure.done) {
    measureMove(editor, x.measure, keys, q);
    x.measure.done = true;
  } else {
    const { p, mark } = snapAt(editor, keys, q);
    Object.assign(x, { measure: { p1: p, p2: p, done: false }, mark, tipTxt: '' });
  }
}
