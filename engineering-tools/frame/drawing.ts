import { byId, write } from './dom.ts';
import { html, type Markup, type Piece } from './markup.ts';

export interface Sheet {
  width: number;
  height: number;
  background: string;
  /** What the drawing shows, for those who cannot see it. */
  title: string;
}

/**
 * Replaces the vector drawing in an area. The area takes the drawing's background: no seam beside it.
 */
export function writeDrawing(id: string, { width, height, background, title }: Sheet, content: Piece): void {
  byId(id).style.background = background;
  write(
    id,
    html`<svg viewBox="0 0 ${width} ${height}" width="${width}" height="${height}" role="img" aria-label="${title}" font-family="'Segoe UI', system-ui, sans-serif" font-size="10" text-anchor="middle">${content}</svg>`,
  );
}

/**
 * A centred text in one of the bright verdict colours, which are the same in every theme. A light page has a dark plate
 * behind it: there it could not be read otherwise.
 */
export function verdictText(
  [x, y]: readonly [number, number],
  words: string,
  { colour, size = 10 }: { colour: string; size?: number },
): Markup {
  const dark = ['dark', 'engineer'].includes(document.documentElement.dataset.theme ?? '');
  const width = words.length * size * 0.7 + 14;
  return html`${!dark && html`<rect x="${x - width / 2}" y="${y - size * 1.2}" width="${width}" height="${size * 1.7}" rx="4" fill="#1c2b3a"/>`}<text x="${x}" y="${y}" fill="${colour}" font-size="${size}" font-weight="bold">${words}</text>`;
}
