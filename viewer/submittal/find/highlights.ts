/*
 * Draws the hits that a search left in the shared F as SVG rectangles for one page. F.byPage lists
 * indexes into F.hits, and the index equal to F.cur takes the stronger look. F.red with F.terms
 * frames every hit; F.red alone frames just the current one.
 */
import { type Drawn, drawn } from '../../kit/markup.ts';
import { r2 } from '../../marks/geometry.ts';
import type { ViewerPage } from '../state.ts';
import { hitBox } from './places.ts';
import { F, type Hit } from './state.ts';

/** What the found words of a page look like, as text for its marks layer; they lie under the marks. */
export function highlights(page: ViewerPage): string {
  const hits = F.q ? (F.byPage.get(page.n) ?? []) : [];
  return hits
    .map((i) => (F.red && (F.terms || i === F.cur) ? framed : filled)(F.hits[i], i === F.cur))
    .join('');
}

/**
 * A hit 20 high is framed 14 out on each side, one 4 high by the least 5.
 */
function framed({ rects }: Hit, current: boolean): Drawn {
  const [left, top, right, bottom] = hitBox(rects);
  const grow = Math.max(5, 0.7 * (bottom - top));
  return drawn`<rect x="${r2(left - grow)}" y="${r2(top - grow)}" width="${r2(right - left + 2 * grow)}" height="${r2(bottom - top + 2 * grow)}" rx="${r2(grow / 2)}" fill="#ffeb3b" fill-opacity=".55" stroke="#e53935" stroke-width="${current ? 4 : 3}" vector-effect="non-scaling-stroke"/>`;
}

function filled({ rects }: Hit, current: boolean): Drawn {
  const look = current
    ? drawn`fill="#ff8a00" fill-opacity=".5" stroke="#e65100" stroke-width="1.5" vector-effect="non-scaling-stroke"`
    : drawn`fill="#ffd400" fill-opacity=".4"`;
  return drawn`${rects.map(([x, y, w, h]) => drawn`<rect x="${x}" y="${y}" width="${w}" height="${h}" ${look}/>`)}`;
}
