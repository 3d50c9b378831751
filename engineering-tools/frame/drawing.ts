import { byId, write } from './dom.ts';
import { html, type Piece } from './markup.ts';

export interface Sheet {
  width: number;
  height: number;
  background: string;
  /** What the drawing shows, for those who cannot see it. */
  title: string;
}

/**
 * Replaces the vector drawing in an area. It keeps the colours it was made with until it is drawn again,
 * so the area takes its background too: otherwise light texts could come to stand on a light page.
 */
export function writeDrawing(id: string, { width, height, background, title }: Sheet, content: Piece): void {
  byId(id).style.background = background;
  write(
    id,
    html`<svg viewBox="0 0 ${width} ${height}" width="${width}" height="${height}" role="img" aria-label="${title}" font-family="'Segoe UI', system-ui, sans-serif" font-size="10" text-anchor="middle">${content}</svg>`,
  );
}
