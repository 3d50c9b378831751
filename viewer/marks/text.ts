// The words of text boxes. Screen, page pictures and the marked PDF break lines by these rules, so that a text looks
// the same everywhere. Lengths are in page units; u is the page's size unit.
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

/** The lines of a text mark in a box of this width; none for a blank text. */
export function textLines(mark: Pick<TeamMark, 'text' | 'wrap'>, boxWidth: number, u: number): string[] {
  if (!mark.text.trim()) return [];
  if (!mark.wrap) return mark.text.split('\n');
  return wrapText(mark.text, (boxWidth - 2 * TEXT_MARGIN * u) / (TEXT_SIZE * u));
}

/** The height a text box of this width needs; an empty one has room for a line. */
export function textNeedH(mark: Pick<TeamMark, 'text' | 'wrap'>, boxWidth: number, u: number): number {
  return Math.max(1, textLines(mark, boxWidth, u).length) * LINE_PITCH * u + 4 * u;
}

/** True for a text with an Arabic or Hebrew letter: it stands at the right edge of its box. */
export function isRtlText(text: string): boolean {
  return /[\u0590-\u08ff]/.test(text);
}

/** A person's first two names. */
export function shortName(name: string): string {
  const words = name.trim().split(/\s+/);
  return words.length > 2 ? words.slice(0, 2).join(' ') : name.trim();
}
