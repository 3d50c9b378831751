// What a drawing tool has in progress, as the shape or the dimension that it would add. The overlay previews the same.
import type { Point } from '../../base/primitive.ts';
import { r2 } from '../../base/values.ts';
import { type DimensionSpec, dimGeom } from '../../moves/dimensions.ts';
import type { DimensionType, EllipseShape, LineShape, RectShape } from '../../moves/document.ts';
import { DIM_STYLE, roundPoint, styleOf } from '../../moves/shape-style.ts';
import { entryOf } from '../../moves/stored-values.ts';
import type { DimensionDraft, Editor, ShapeDraft } from '../state.ts';

export const PREVIEW_COLOUR = '#1a73e8';

/** The id of a shape until it is added. */
export const PREVIEW_ID = 'pv';

/** The style for new shapes. */
export const shStyle = ({ x }: Editor) => styleOf({ t: 'rect', st: x.style });

export function makeShape(
  editor: Editor,
  { tool, p0, p1 }: ShapeDraft,
): LineShape | RectShape | EllipseShape {
  const look = { st: shStyle(editor), rot: 0, layer: 'user' } as const;
  const [w, h] = [Math.abs(p1[0] - p0[0]), Math.abs(p1[1] - p0[1])];
  const [left, top] = [Math.min(p0[0], p1[0]), Math.min(p0[1], p1[1])];
  if (tool === 'rect')
    return { id: PREVIEW_ID, t: tool, ...look, x: r2(left), y: r2(top), w: r2(w), h: r2(h), rx: 0 };
  if (tool === 'ellipse') {
    const [cx, cy] = roundPoint([left + w / 2, top + h / 2]);
    return { id: PREVIEW_ID, t: tool, ...look, cx, cy, rx: r2(w / 2), ry: r2(h / 2) };
  }
  const [[x1, y1], [x2, y2]] = [roundPoint(p0), roundPoint(p1)];
  return { id: PREVIEW_ID, t: tool, ...look, x1, y1, x2, y2, ...(tool === 'arrow' && { head: 'end' }) };
}

/** The offset that puts a dimension line through a point: from its first measured point, along its normal. */
export function offsetThrough(point: Point, first: Point, [nx, ny]: Point): number {
  return r2((point[0] - first[0]) * nx + (point[1] - first[1]) * ny);
}

/** The draft with its dimension line through the pointer. */
export function dimDraftSpec(
  { S }: Editor,
  draft: DimensionDraft,
): DimensionSpec & { dt: DimensionType; off: number } {
  const [[x1, y1], [x2, y2]] = [draft.a.p, (draft.b ?? draft.a).p];
  const ends = { x1, y1, x2, y2, dt: draft.dt ?? 'h' };
  const { dim_style, dim_units } = entryOf(S.moves.view_opts, S.tab) ?? {};
  const off = offsetThrough(draft.cur, draft.a.p, dimGeom(ends).n);
  return {
    ...ends,
    off,
    c: PREVIEW_COLOUR,
    lw: DIM_STYLE.lw,
    style: dim_style || 'arrow',
    units: dim_units || '',
  };
}
