// The boxes that the server's automatic reading marked. Pure.
import { type Box, clamp } from '../../kit/geometry.ts';
import type { SubmittalConfig } from '../state.ts';

/**
 * The boxes to draw on each page, on a scale of 0 to 1000 of the page. They come from outside: values are brought into
 * the page, and boxes without an inside are left out. Of several entries for a page the last one with boxes counts.
 */
export function evidence(entries: SubmittalConfig['evMarks'], pageCount: number): Map<number, Box[]> {
  const found = new Map<number, Box[]>();
  for (const entry of Array.isArray(entries) ? entries : []) {
    const n = Number(entry?.page);
    if (!Number.isInteger(n) || n < 1 || n > pageCount || !Array.isArray(entry.boxes)) continue;
    const boxes = entry.boxes.filter(Array.isArray).flatMap((values) => {
      const [x1, y1, x2, y2] = values.map((value) => clamp(Number(value) || 0, 0, 1000));
      return x2 > x1 && y2 > y1 ? [[x1, y1, x2, y2] as const] : [];
    });
    if (boxes.length) found.set(n, boxes);
  }
  return found;
}
