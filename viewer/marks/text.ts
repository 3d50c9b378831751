// The words of text boxes. Screen, page pictures and the marked PDF break lines by these rules, so that a text looks
// the same everywhere. Lengths are in page units; u is the page's size unit.
import { isRtlText, withLtrPieces } from './direction.ts';
import type { TeamMark } from './record.ts';

/** Font size, line pitch and inner margin of a text box, in u. */
export const TEXT_SIZE = 13;
export const LINE_PITCH = 1.25 * TEXT_SIZE;
export const TEXT_MARGIN = 3;

/** The font size in px that texts are measured at. */
export const MEASURED_AT = 16;

let surface: CanvasRenderingContext2D | null | undefined;

/** The width of a text in 16 px Arial; 0 where nothing can measure it. */
export function textWidth(text: string): number {
  if (surface === undefined) {
    surface = typeof document === 'undefined' ? null : document.createElement('canvas').getContext('2d');
    if (surface) surface.font = `${MEASURED_AT}px Arial, sans-serif`;
  }
  return surface?.measureText(text).width ?? 0;
}

const width = (text: string) => textWidth(text) || text.length * 0.55 * MEASURED_AT;

/** How many leading characters of a word fit into the limit; at least one. */
function fitting(characters: readonly string[], limit: number): number {
  let fits = 1;
  let tooMany = characters.length;
  while (tooMany - fits > 1) {
    const half = (fits + tooMany) >> 1;
    if (width(characters.slice(0, half).join('')) <= limit) fits = half;
    else tooMany = half;
  }
  return fits;
}

const withoutEnd = (line: string) => line.replace(/ +$/, '');

/**
 * Breaks a text into lines `ratio` times as wide as the font is high. Words stay whole where they can; one that is
 * wider than a line is cut. Always at least one line.
 */
export function wrapText(text: string, ratio: number): string[] {
  const limit = Math.max(0.5, ratio) * MEASURED_AT;
  const lines: string[] = [];
  for (const paragraph of text.split('\n')) {
    let line = '';
    for (const run of paragraph.match(/ +|[^ ]+/g) ?? []) {
      if (width(line + run) <= limit) {
        line += run;
        continue;
      }
      if (withoutEnd(line) || run[0] === ' ') lines.push(withoutEnd(line));
      line = '';
      if (run[0] === ' ') continue;
      let word = [...run];
      while (word.length > 1 && width(word.join('')) > limit) {
        const cut = fitting(word, limit);
        lines.push(word.slice(0, cut).join(''));
        word = word.slice(cut);
      }
      line = word.join('');
    }
    lines.push(withoutEnd(line));
  }
  return lines;
}

type Words = Pick<TeamMark, 'text' | 'wrap'>;

/** The lines of each paragraph of a text mark in a box of this width; none for a blank text. */
function paragraphs({ text, wrap }: Words, boxWidth: number, u: number): string[][] {
  if (!text.trim()) return [];
  const ratio = (boxWidth - 2 * TEXT_MARGIN * u) / (TEXT_SIZE * u);
  return text.split('\n').map((paragraph) => (wrap ? wrapText(paragraph, ratio) : [paragraph]));
}

/** The lines of a text mark in a box of this width; none for a blank text. */
export const textLines = (mark: Words, boxWidth: number, u: number): string[] =>
  paragraphs(mark, boxWidth, u).flat();

export interface PaintedLine {
  text: string;
  /** It is read from right to left, and stands at the right edge of its box. */
  rtl: boolean;
  /** The width it was measured with when the text was wrapped, else 0. Painted so, it breaks where the rules did. */
  width: number;
}

/** The lines of a text mark as they are painted. As in a text field, each paragraph has a direction of its own. */
export const paintedLines = (mark: Words, boxWidth: number, u: number): PaintedLine[] =>
  paragraphs(mark, boxWidth, u).flatMap((lines) => {
    const paragraph = lines.join(' ');
    return lines.map((line) => ({
      text: withLtrPieces(line, paragraph),
      rtl: isRtlText(paragraph),
      width: mark.wrap ? (textWidth(line) * TEXT_SIZE * u) / MEASURED_AT : 0,
    }));
  });

/** The height a text box of this width needs; an empty one has room for a line. */
export function textNeedH(mark: Words, boxWidth: number, u: number): number {
  return Math.max(1, textLines(mark, boxWidth, u).length) * LINE_PITCH * u + 4 * u;
}

/** A person's first two names. */
export function shortName(name: string): string {
  const words = name.trim().split(/\s+/);
  return words.length > 2 ? words.slice(0, 2).join(' ') : name.trim();
}
