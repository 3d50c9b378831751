// The marks of the open document under a finger and under the eraser.
import { type Point, partWithin } from '../../kit/geometry.ts';
import { rectToVp } from '../../marks/geometry.ts';
import { handleAreas, handleAt } from '../../marks/handles.ts';
import { hitArea } from '../../marks/hit-areas.ts';
import { crossedBy, type HitArea, meantAt, paintedAt } from '../../marks/hit-test.ts';
import type { TeamMark } from '../../marks/record.ts';
import type { Press } from '../gestures/state.ts';
import { ptOf, visRange } from '../pages/view.ts';
import { pages, S, type ViewerPage } from '../state.ts';
import { isRead, numbers, type ReadPage } from './marks.ts';
import { resizable, shownOn } from './state.ts';

/** Marks are never changed in place, so an area holds as long as what it was made with. */
const known = new WeakMap<TeamMark, { made: readonly unknown[]; area: HitArea }>();

function areasOn(page: ReadPage): HitArea[] {
  const { scale, vp } = page;
  const all = numbers();
  return shownOn(page).map((mark) => {
    const number = all.get(mark.id)!;
    const made = [number, vp, scale];
    const last = known.get(mark);
    if (last?.made.every((value, i) => value === made[i])) return last.area;
    const area = hitArea(mark, number, vp, scale);
    known.set(mark, { made, area });
    return area;
  });
}

/**
 * The mark that a press means, and the handle that it holds. A tool that makes marks would otherwise change the last
 * one in place of making the next beside it: with such a tool only what is visible under the finger counts.
 */
export function markUnder(page: ViewerPage | null, event: PointerEvent): Pick<Press, 'mid' | 'hdl'> {
  const at = page && ptOf(page, event);
  if (!at || !isRead(page)) return { mid: '', hdl: '' };
  const areas = areasOn(page);
  const selected = S.tool === 'eraser' ? undefined : shownOn(page).find(resizable);
  const box = selected && rectToVp(page.vp, selected.rect);
  const hdl = box && handleAt(box, at, page.scale);
  if (hdl) return { mid: S.sel, hdl };
  if (S.tool !== 'none' && S.tool !== 'eraser') return { mid: paintedAt(areas, at)?.id ?? '', hdl: '' };
  const handles = box ? handleAreas(S.sel, box, page.scale) : [];
  const meant = meantAt([...areas, ...handles], at, 1 / page.scale);
  return { mid: meant?.id ?? '', hdl: meant?.handle ?? '' };
}

/** The ids of the marks that a way over the screen visibly crosses; its points are client positions. */
export function marksCrossed(trail: readonly Point[]): Set<string> {
  const [first, last] = visRange() ?? [0, -1];
  const crossed = new Set<string>();
  for (const page of pages.slice(first, last + 1)) {
    if (!isRead(page)) continue;
    const areas = areasOn(page);
    const points = trail.map(({ x, y }) => ptOf(page, { clientX: x, clientY: y }));
    for (const [i, b] of points.entries()) {
      const a = points[i - 1];
      // What would stand out beyond the page is not painted.
      const part = a && b && partWithin(a, b, [0, 0, page.w1, page.h1]);
      if (part) for (const { id } of crossedBy(areas, ...part)) crossed.add(id);
    }
  }
  return crossed;
}
