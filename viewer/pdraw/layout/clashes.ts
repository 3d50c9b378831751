// Finds parts that a layout drew on each other or outside the box. Their places stay, since stored edits are offsets
// from them: the drawing says so instead.
import { plBounds } from '../base/frames.ts';
import type { LayoutNote, LayoutView } from '../base/layout.ts';
import type { PanelModel } from '../base/model.ts';
import type { Rect } from '../base/primitive.ts';

/** Millimetres that count as touching. */
const SLACK = 0.5 + 1e-6;

const shared = (from1: number, length1: number, from2: number, length2: number) =>
  Math.min(from1 + length1, from2 + length2) - Math.max(from1, from2);

const overlap = (a: Rect, b: Rect) =>
  shared(a.x, a.w, b.x, b.w) > SLACK && shared(a.y, a.h, b.y, b.h) > SLACK;

const reachesOut = (box: Rect, view: LayoutView) =>
  Math.max(-box.x, -box.y, box.x + box.w - view.w, box.y + box.h - view.h) > SLACK;

/** The tags of the parts concerned, in the order of the view. */
function clashingTags(view: LayoutView, model: PanelModel): string[] {
  const parts = new Map(model.parts.map((part) => [part.key, part]));
  const drawn = view.items.flatMap((pl) => {
    const part = parts.get(pl.pk ?? '');
    if (!part) return [];
    const box = plBounds(pl);
    return [{ box, tag: part.tag, clashes: reachesOut(box, view) }];
  });
  const fromLeft = [...drawn].sort((a, b) => a.box.x - b.box.x);
  fromLeft.forEach((one, i) => {
    for (let j = i + 1; j < fromLeft.length && fromLeft[j].box.x < one.box.x + one.box.w; j++)
      if (overlap(one.box, fromLeft[j].box)) one.clashes = fromLeft[j].clashes = true;
  });
  return [...new Set(drawn.filter((one) => one.clashes).map((one) => one.tag))];
}

/** The warning for an inside view, or null when its parts stay inside and apart. */
export function clashNote(inside: LayoutView, model: PanelModel): LayoutNote | null {
  const tags = clashingTags(inside, model);
  if (!tags.length) return null;
  return {
    code: 'parts_clash',
    sev: 'warn',
    en: `Some parts overlap or lie outside the enclosure — check them: ${tags.join(', ')}`,
    ar: `بعض القطع متداخلة أو خارج الخزانة — راجعها: ${tags.join('، ')}`,
  };
}
