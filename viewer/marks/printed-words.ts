// Words printed on a page and the rules that find a number and its device among them. The rules are unit-free: PDF
// points of a page or pixels of its picture, as long as all boxes of a page use the same.
import { type Box, boxAround, distanceToBox } from '../kit/geometry.ts';
import { joinedLine, letterHeight, partOf, printedLines, type TextRun } from './printed-lines.ts';

/** A word with its box, x0 < x1 and y0 < y1. */
export interface PageWord {
  s: string;
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

const distance = (word: PageWord, x: number, y: number) =>
  distanceToBox({ x, y }, [word.x0, word.y0, word.x1, word.y1]);

/** How far letters reach below and above their line, in heights; upright ones get a little more room. */
const FLAT = [-0.22, 0.9] as const;
const UPRIGHT = [-0.25, 1] as const;

/** The words of one run. */
export function wordsOfRun(run: TextRun): PageWord[] {
  if (!run.transform) return [];
  const h = letterHeight(run);
  return [...run.str.matchAll(/\S+/g)].map(({ 0: s, index }) => {
    const { transform, width } = partOf(run, index, index + s.length);
    const [a, b, , , x, y] = transform;
    const [along, up] = [a, b].map((part) => part / (Math.hypot(a, b) || 1));
    const corners = (Math.abs(b) > Math.abs(a) ? UPRIGHT : FLAT).flatMap((reach) =>
      [0, width].map((far): Box => {
        const corner = [x + far * along - reach * h * up, y + far * up + reach * h * along] as const;
        return [...corner, ...corner];
      }),
    );
    const [x0, y0, x1, y1] = boxAround(corners)!;
    return { s, x0, y0, x1, y1 };
  });
}

/** The words printed on a page, however the program that drew it cut its text. */
export const wordsOfPage = (runs: readonly TextRun[]): PageWord[] =>
  printedLines(runs).flatMap(joinedLine).flatMap(wordsOfRun);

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
