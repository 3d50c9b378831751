// The words printed on a page, measured in PDF points: how far apart two stand, and which is the next line of a label.
import { boxAround, type Point, straight } from '../../kit/geometry.ts';
import type { PagePicture } from '../../workshop/record.ts';
import { upT } from '../../workshop/tags.ts';

export type PageText = Pick<PagePicture, 'words' | 'pw' | 'ph'>;

/** A box in 1/10000 of the page. */
export interface PageBox {
  x: number;
  y: number;
  w: number;
  h: number;
}

export interface Word {
  /** In match form. */
  text: string;
  box: PageBox;
  /** In points, as is the height of its letters. */
  centre: Point;
  height: number;
  /** Written upwards or downwards. */
  turned: boolean;
}

export interface PageWords {
  all: readonly Word[];
  /** The words with this text, which is given in match form, in the page's order. */
  named(text: string): readonly Word[];
}

/** The points of one page unit, across and down. */
export const unitOf = ({ pw, ph }: PageText): Point => ({ x: (pw || 1) / 10000, y: (ph || 1) / 10000 });

function measure(page: PageText): PageWords {
  const unit = unitOf(page);
  const byText = new Map<string, Word[]>();
  const all = (page.words ?? []).map(([printed, x, y, w, h]): Word => {
    const [width, height] = [w * unit.x, h * unit.y];
    return {
      text: upT(printed),
      box: { x, y, w, h },
      centre: { x: (x + w / 2) * unit.x, y: (y + h / 2) * unit.y },
      height: Math.max(1.5, Math.min(width, height)),
      turned: height > 1.6 * width,
    };
  });
  for (const word of all) {
    if (!word.text) continue;
    if (!byText.has(word.text)) byText.set(word.text, []);
    byText.get(word.text)!.push(word);
  }
  return { all, named: (text) => byText.get(text) ?? [] };
}

const measured = new WeakMap<PageText, PageWords>();

/** A page is measured once, however many of its wires are shown. */
export function wordsOf(page: PageText): PageWords {
  if (!measured.has(page)) measured.set(page, measure(page));
  return measured.get(page)!;
}

export const apart = (a: Word, b: Word): number => straight(a.centre, b.centre);

/** The one with the least measure; of equal ones the first. */
export function least<T>(list: readonly T[], measureOf: (one: T) => number): T | undefined {
  let best: T | undefined;
  let smallest = 0;
  for (const one of list) {
    const value = measureOf(one);
    if (best === undefined || value < smallest) [best, smallest] = [one, value];
  }
  return best;
}

/** The word with this text that is printed under `above`, or beside it where both are turned. */
export function nextLine(words: PageWords, above: Word, text: string): Word | undefined {
  const { height, centre } = above;
  const follows = (along: number, across: number) =>
    along > 0.3 * height && along < 3.2 * height && Math.abs(across) < 2.5 * height;
  const lines = words.named(text).filter((word) => {
    const [dx, dy] = [word.centre.x - centre.x, word.centre.y - centre.y];
    return follows(dy, dx) || (above.turned && word.turned && follows(Math.abs(dx), dy));
  });
  return least(lines, (word) => Math.abs(word.centre.x - centre.x) + Math.abs(word.centre.y - centre.y));
}

/** The box around at least one word. */
export function unionOf(words: readonly Word[]): PageBox {
  const [x1, y1, x2, y2] = boxAround(words.map(({ box: { x, y, w, h } }) => [x, y, x + w, y + h]))!;
  return { x: x1, y: y1, w: x2 - x1, h: y2 - y1 };
}
