// Finds parts that a layout drew on each other or outside the box. Their places stay, since stored edits are offsets
// from them: the drawing says so instead.
import { plBounds } from '../base/frames.ts';
import type { LayoutNote, LayoutView, Placement } from '../base/layout.ts';
import type { PanelModel } from '../base/model.ts';
import type { Rect } from '../base/primitive.ts';
import { r2 } from '../base/values.ts';

/** Millimetres that count as touching. */
const SLACK = 0.5 + 1e-6;

const shared = (from1: number, length1: number, from2: number, length2: number) =>
  Math.min(from1 + length1, from2 + length2) - Math.max(from1, from2);

const overlap = (a: Rect, b: Rect) =>
  shared(a.x, a.w, b.x, b.w) > SLACK && shared(a.y, a.h, b.y, b.h) > SLACK;

/** One lies wholly under the other. */
const covers = (a: Rect, b: Rect) =>
  shared(a.x, a.w, b.x, b.w) > Math.min(a.w, b.w) - SLACK &&
  shared(a.y, a.h, b.y, b.h) > Math.min(a.h, b.h) - SLACK;

/** By how much a part reaches out over each side. */
const reachOver = (box: Rect, view: Pick<LayoutView, 'w' | 'h'>) =>
  [-box.x, -box.y, box.x + box.w - view.w, box.y + box.h - view.h].map((reach) =>
    reach > SLACK ? reach : 0,
  );

/** Two parts on each other, or one that reaches out. */
interface Clash {
  parts: Placement[];
  /** How they lie: the same text wherever parts of these sizes lie so. */
  pattern: string;
  /** One of them cannot be seen. */
  hidesOne: boolean;
}

const patternOf = (numbers: number[]) => numbers.map(r2).join();

const pairPattern = (a: Rect, b: Rect) => patternOf([a.w, a.h, b.w, b.h, b.x - a.x, b.y - a.y]);

export function clashesAmong(parts: readonly Placement[], view: Pick<LayoutView, 'w' | 'h'>): Clash[] {
  const fromLeft = parts.map((pl) => ({ pl, box: plBounds(pl) })).sort((a, b) => a.box.x - b.box.x);
  return fromLeft.flatMap(({ pl, box }, i) => {
    const reach = reachOver(box, view);
    const clashes: Clash[] = reach.some(Boolean)
      ? [{ parts: [pl], pattern: patternOf(reach), hidesOne: false }]
      : [];
    for (let j = i + 1; j < fromLeft.length && fromLeft[j].box.x < box.x + box.w; j++) {
      const other = fromLeft[j];
      if (!overlap(box, other.box)) continue;
      const [pattern] = [pairPattern(box, other.box), pairPattern(other.box, box)].sort();
      clashes.push({ parts: [pl, other.pl], pattern, hidesOne: covers(box, other.box) });
    }
    return clashes;
  });
}

/** The warning for an inside view, or null when its parts stay inside and apart. Clashes of the patterns in `meant` are fine. */
export function clashNote(
  inside: LayoutView,
  model: PanelModel,
  meant: readonly string[] = [],
): LayoutNote | null {
  const tagOf = new Map(model.parts.map(({ key, tag }) => [key, tag]));
  const parts = inside.items.filter(({ pk }) => tagOf.has(pk ?? ''));
  const clashes = clashesAmong(parts, inside).filter(({ pattern }) => !meant.includes(pattern));
  const clashing = new Set(clashes.flatMap((clash) => clash.parts));
  // In the order of the view.
  const tags = [...new Set(parts.filter((pl) => clashing.has(pl)).map(({ pk }) => tagOf.get(pk!)))];
  if (!tags.length) return null;
  return {
    code: 'parts_clash',
    sev: 'warn',
    en: `Some parts overlap or lie outside the enclosure — check them: ${tags.join(', ')}`,
    ar: `بعض القطع متداخلة أو خارج الخزانة — راجعها: ${tags.join('، ')}`,
  };
}
