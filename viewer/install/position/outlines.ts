// The lower layer of the Position drawing: the surface, and the other items on it with their tags.
import { guard } from 'lit-html/directives/guard.js';
import { nothing, svg, type TemplateResult } from '../../kit/markup.ts';
import { tagOf, whoTxt } from '../base/names.ts';
import { saving } from '../list/rows.ts';
import type { InstallRow } from '../record.ts';
import { F } from '../state.ts';
import { itemRect, middle, type Rect } from './geometry.ts';
import type { Scene } from './scene.ts';

const LEAST_MM = 0.5;

/** A rectangle, or the circle in it. With a key it can be tapped. */
export function shape(rect: Rect, look: string, round = false, k?: string, title = ''): TemplateResult {
  const [w, h] = [Math.max(LEAST_MM, rect.w), Math.max(LEAST_MM, rect.h)];
  const hint = title ? svg`<title>${title}</title>` : nothing;
  const { x, y } = middle(rect);
  return round
    ? svg`<circle class=${look} data-k=${k ?? nothing} cx=${x} cy=${y} r=${w / 2}>${hint}</circle>`
    : svg`<rect class=${look} data-k=${k ?? nothing} x=${rect.x} y=${rect.y} width=${w} height=${h}>${hint}</rect>`;
}

export const isRound = (row: InstallRow): boolean => row.punch?.shape === 'circle';

function lookOf(row: InstallRow, { carrier }: Scene): string {
  if (row === carrier && row.cat === 'rail') return 'carrier';
  if (!row.d) return 'open';
  return saving(row) ? 'done unsaved' : 'done';
}

function outline(row: InstallRow, look: string, mir: boolean) {
  const title = F.who && row.d ? `${tagOf(row)} — ✓ ${whoTxt(row)}` : '';
  return shape(itemRect(row, mir), look, isRound(row), row.k, title);
}

/** An item's tag, where its outline has the room on the screen. */
function label(row: InstallRow, mir: boolean, k: number) {
  const rect = itemRect(row, mir);
  if (!row.tag || rect.w < (6 * row.tag.length + 6) * k || rect.h < 13 * k) return nothing;
  const { x, y } = middle(rect);
  return svg`<text x=${x} y=${y} dy=".35em">${row.tag}</text>`;
}

/** `k` is millimetres per pixel. Every item keeps its place in the lists, so a step rewrites only the few that change. */
export function outlines(scene: Scene, k: number): TemplateResult {
  const { surface, mir, G } = scene;
  const rows = F.rows.filter((row) => row.sf === surface.id && row.box);
  const isCurrent = (row: InstallRow) => row.k === scene.row.k;
  const shapes = rows.map((row) => {
    const look = isCurrent(row) ? '' : lookOf(row, scene);
    return guard([row, look, mir, F.who], () => (look ? outline(row, look, mir) : nothing));
  });
  const labels = rows.map((row) => (isCurrent(row) ? nothing : label(row, mir, k)));
  return svg`${shape(G.S, 'face')}<g>${shapes}</g><g class="names" font-size=${10 * k}>${labels}</g>`;
}
