// Words printed on a page and the rules that find a number and its device among them. The rules are unit-free: PDF
// points of a page or pixels of its picture, as long as all boxes of a page use the same.
import { distanceToBox } from '../kit/geometry.ts';

/** A word with its box, x0 < x1 and y0 < y1. */
export interface PageWord {
  s: string;
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

/** A run of text as the PDF renderer gives it, in PDF points, y up. Line ends come as empty runs. */
export interface TextRun {
  str?: string;
  /** [a, b, c, d, e, f]: the run starts at (e, f) and points along (a, b). */
  transform?: number[];
  width?: number;
  height?: number;
}

const distance = (word: PageWord, x: number, y: number) =>
  distanceToBox({ x, y }, [word.x0, word.y0, word.x1, word.y1]);

/** The words of one run. An upright run is one word as a whole. */
export function wordsOfRun({ str = '', transform, width = 0, height = 0 }: TextRun): PageWord[] {
  if (!str.trim() || !transform) return [];
  const [a, b, c, d, x, y] = transform;
  const w = Math.abs(width);
  const h = Math.abs(height) || Math.hypot(c, d) || 8;
  if (Math.abs(b) > Math.abs(a)) {
    const s = str.trim();
    return b > 0
      ? [{ s, x0: x - h, y0: y, x1: x + 0.25 * h, y1: y + w }]
      : [{ s, x0: x - 0.25 * h, y0: y - w, x1: x + h, y1: y }];
  }
  return [...str.matchAll(/\S+/g)].map(({ 0: s, index }) => ({
    s,
    x0: x + (w * index) / str.length,
    y0: y - 0.22 * h,
    x1: x + (w * (index + s.length)) / str.length,
    y1: y + 0.9 * h,
  }));
}

/** Whether a word is a device tag: -K1, -2F6.1, =A+B-K1, but neither -X nor K1. */
export function rnIsTag(text: string): boolean {
  const word = text.trim();
  return /^(?:[=+][a-z0-9_.]+)*-[a-z0-9][a-z0-9._]*$/i.test(word) && /\d/.test(word);
}

/** The device tag nearest to a point and nearer than the limit, from its last hyphen on; '' when there is none. */
export function rnNearTag(words: readonly PageWord[], x: number, y: number, limit: number): string {
  let nearest = limit;
  let tag = '';
  for (const word of words) {
    if (!rnIsTag(word.s)) continue;
    const away = distance(word, x, y);
    if (away >= nearest) continue;
    nearest = away;
    tag = word.s.trim();
  }
  return tag.slice(tag.lastIndexOf('-'));
}

/** The word a tap means: of those that hold the point the smallest, else the nearest within the tolerance. */
export function rnPickItem(
  words: readonly PageWord[],
  { x, y }: { x: number; y: number },
  tolerance: number,
): PageWord | null {
  let best = Number.POSITIVE_INFINITY;
  let picked: PageWord | null = null;
  for (const word of words) {
    const away = distance(word, x, y);
    const score = away * 1_000_000 + (word.x1 - word.x0) * (word.y1 - word.y0);
    if (away > tolerance || score >= best) continue;
    best = score;
    picked = word;
  }
  return picked;
}
