// The words printed on a page, measured in PDF points: how far apart two stand, and which is the next line of a label.
import { boxAround, type Point, straight } from '../../kit/geometry.ts';
import type { PagePicture } from '../../workshop/record.ts';
import { upT } from '../../workshop/tags.ts';

export type PageText = Pick<PagePicture, 'words' | 'pw' | 'ph'> & Partial<Pick<PagePicture, 'w' | 'h'>>;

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
  half: Point;
  height: number;
  /** Written upwards or downwards: surely, and possibly. Two letters are hardly longer than high, and one tells nothing. */
  turned: boolean;
  maybeTurned: boolean;
}

export interface PageWords {
  all: readonly Word[];
  /** The words with this text, which is given in match form, in the page's order. */
  named(text: string): readonly Word[];
}

/** The points of one page unit, across and down. A page that is turned in the PDF may come with its unturned size. */
export function unitOf({ pw = 0, ph = 0, w = 0, h = 0 }: PageText): Point {
  const unturned = (w - h) * (pw - ph) < 0;
  const [across, down] = unturned ? [ph, pw] : [pw, ph];
  return { x: (across || 1) / 10000, y: (down || 1) / 10000 };
}

function measure(page: PageText): PageWords {
  const unit = unitOf(page);
  const byText = new Map<string, Word[]>();
  const all = (page.words ?? []).map(([printed, x, y, w, h]): Word => {
    const [width, height] = [w * unit.x, h * unit.y];
    const text = upT(printed);
    return {
      text,
      box: { x, y, w, h },
      centre: { x: (x + w / 2) * unit.x, y: (y + h / 2) * unit.y },
      half: { x: width / 2, y: height / 2 },
      height: Math.max(1.5, Math.min(width, height)),
      turned: height > 1.6 * width,
      maybeTurned: text.length === 1 || width <= 1.6 * height,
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

/**
 * The nearest word with one of these texts that is a label's next line after `above`; the first text counts first. A
 * third line goes on from the `first` one: in "4 BU 4" the 4 before BU is not its cross-section.
 */
function nextLine(
  words: PageWords,
  above: Word,
  texts: readonly string[],
  turned: 'turned' | 'maybeTurned',
  first: Word = above,
): Word | undefined {
  const { height, centre } = above;
  const follows = (along: number, across: number) =>
    along > 0.3 * height && along < 3.2 * height && Math.abs(across) < 2.5 * height;
  for (const text of texts) {
    const lines = words.named(text).filter((word) => {
      const [dx, dy] = [word.centre.x - centre.x, word.centre.y - centre.y];
      const isNext = follows(dy, dx) || (above[turned] && word[turned] && follows(Math.abs(dx), dy));
      return isNext && apart(word, first) > apart(above, first);
    });
    if (lines.length > 0)
      return least(lines, (word) => Math.abs(word.centre.x - centre.x) + Math.abs(word.centre.y - centre.y));
  }
  return undefined;
}

/**
 * The labels of a wire's number: each is the number, its colour in the next line and, where it is printed, the
 * cross-section after that. The lines stand one under the other, or side by side where they are turned. Words too short
 * to show that they are turned count as such only when there is no other label.
 */
export function labelsOf(
  words: PageWords,
  number: string,
  colours: readonly string[],
  sections: readonly string[],
): Word[][] {
  for (const turned of ['turned', 'maybeTurned'] as const) {
    const labels = words.named(number).flatMap((word) => {
      const colour = nextLine(words, word, colours, turned);
      const section = colour && nextLine(words, colour, sections, turned, word);
      return colour ? [section ? [word, colour, section] : [word, colour]] : [];
    });
    // Side by side, "4 BU 4" is a label from either end.
    const isNew = (label: Word[], i: number) =>
      !labels.slice(0, i).some((other) => label.every((word) => other.includes(word)));
    if (labels.length > 0) return labels.filter(isNew);
  }
  return [];
}

/** The box around at least one word. */
export function unionOf(words: readonly Word[]): PageBox {
  const [x1, y1, x2, y2] = boxAround(words.map(({ box: { x, y, w, h } }) => [x, y, x + w, y + h]))!;
  return { x: x1, y: y1, w: x2 - x1, h: y2 - y1 };
}
