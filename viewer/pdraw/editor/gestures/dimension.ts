// The dimension tool: a click for each measured point, and a third that sets the dimension line down.
import type { Point } from '../../base/primitive.ts';
import { dimGeom, distance } from '../../moves/dimensions.ts';
import type { DimensionEnd, DimensionType } from '../../moves/document.ts';
import { DIM_STYLE, roundPoint } from '../../moves/shape-style.ts';
import { dimDraftSpec, PREVIEW_ID } from '../stage/drafts.ts';
import type { SnapResult } from '../stage/snap-targets.ts';
import { snapAt } from '../stage/snapping.ts';
import { s2m } from '../stage/viewport.ts';
import type { DimensionDraft, Editor } from '../state.ts';
import { dropDrafts } from '../tools.ts';
import { lengthText, type Pointer, tip } from './drag.ts';
import { addShape, SMALLEST_SHAPE } from './draw.ts';

/** An end holds to the part that it was snapped to; any other is a free point. */
export function endOf({ p, anchor }: SnapResult): DimensionEnd {
  const [x, y] = roundPoint(p);
  return { ...anchor, x, y };
}

/** A finger sets the dimension line down without having seen the dimension. */
const isUnseen = ({ pointerType }: Pointer) => pointerType === 'touch' || pointerType === 'pen';

/** Of two points that are nearly level, nobody measures the difference in height: the share that counts as nearly. */
const LEVEL = 0.1;

/** Horizontal above and below the measured points, vertical beside them. */
function autoDt(a: Point, b: Point, [x, y]: Point, pointer: Pointer): DimensionType {
  const [across, down] = [Math.abs(b[0] - a[0]), Math.abs(b[1] - a[1])];
  if (isUnseen(pointer) && Math.min(across, down) < LEVEL * Math.max(across, down))
    return across > down ? 'h' : 'v';
  return Math.abs(y - (a[1] + b[1]) / 2) >= Math.abs(x - (a[0] + b[0]) / 2) ? 'h' : 'v';
}

function addDimension(editor: Editor, draft: DimensionDraft): void {
  const { dt, off } = dimDraftSpec(editor, draft);
  const ends = { a: endOf(draft.a), b: endOf(draft.b!) };
  dropDrafts(editor);
  addShape(
    editor,
    { id: PREVIEW_ID, t: 'dim', ...ends, dt, off, text: '', st: { ...DIM_STYLE }, layer: 'user' },
    true,
  );
}

export function dimClick(editor: Editor, pointer: Pointer, q: Point): void {
  const { x } = editor;
  if (x.dim?.st === 2) {
    // Between its taps a finger moves nothing.
    if (isUnseen(pointer)) dimMove(editor, x.dim, pointer, q);
    return void addDimension(editor, x.dim);
  }
  const snap = snapAt(editor, pointer, q);
  const cur = s2m(editor, q);
  x.mark = snap.mark;
  if (!x.dim) x.dim = { st: 1, a: snap, cur: snap.p };
  else if (distance(snap.p, x.dim.a.p) >= SMALLEST_SHAPE)
    x.dim = { ...x.dim, st: 2, b: snap, cur, dt: autoDt(x.dim.a.p, snap.p, cur, pointer) };
}

/** Shift keeps the type. */
export function dimMove(editor: Editor, draft: DimensionDraft, pointer: Pointer, q: Point): void {
  const { a, b } = draft;
  const { p, mark } = b ? { p: s2m(editor, q), mark: null } : snapAt(editor, pointer, q);
  draft.cur = p;
  editor.x.mark = mark;
  if (b && !draft.lock && !pointer.shiftKey) draft.dt = autoDt(a.p, b.p, p, pointer);
  const length = b ? dimGeom(dimDraftSpec(editor, draft)).val : distance(a.p, p);
  tip(editor, q, `${lengthText(editor, length)} mm`);
}
