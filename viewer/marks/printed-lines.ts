// The text of a PDF page by lines. The renderer gives it in pieces, as the program that drew the page liked to cut it:
// phrases, words or single letters, in any order along a line. Lengths are in PDF points, y up.
import { RTL_LETTERS } from './direction.ts';

/** A piece of text as the renderer gives it. Line ends come as empty pieces. */
export interface TextRun {
  str: string;
  /** [a, b, c, d, e, f]: the piece has its left end at (e, f) and points along (a, b). */
  transform?: number[];
  width?: number;
  height?: number;
  /** "rtl" when it is read from its right end. */
  dir?: string;
  fontName?: string;
  hasEOL?: boolean;
}

/** A piece whose text runs in one direction, and from where to where it reaches along its line. */
export interface Stretch extends TextRun {
  transform: number[];
  width: number;
  dir: 'ltr' | 'rtl';
  from: number;
  to: number;
}

/** The height of a piece's letters. */
export const letterHeight = ({ height = 0, transform: [, , c, d] = [0, 0, 0, 0] }: TextRun): number =>
  Math.abs(height) || Math.hypot(c, d) || 8;

/** Where a piece begins along its line, and how far its line lies across. */
function placeOf([a, b, , , x, y]: readonly number[]): { along: number; across: number } {
  const k = Math.hypot(a, b) || 1;
  return { along: (x * a + y * b) / k, across: (y * a - x * b) / k };
}

function onOneLine(one: TextRun, other: TextRun): boolean {
  const [a, b] = one.transform!;
  const [c, d] = other.transform!;
  const parallel = a * c + b * d > 0.99 * Math.hypot(a, b) * Math.hypot(c, d);
  const apart = placeOf(one.transform!).across - placeOf(other.transform!).across;
  return parallel && Math.abs(apart) < letterHeight(one) / 2;
}

/** The pieces of a page by lines, all of them in their own order. */
export function printedLines(runs: readonly TextRun[]): TextRun[][] {
  const lines: TextRun[][] = [];
  let last: TextRun | null = null;
  let ended = true;
  for (const run of runs) {
    const placed = run.str.trim() && run.transform ? run : null;
    if (ended || (placed && last && !onOneLine(last, placed))) {
      lines.push([]);
      last = null;
    }
    lines.at(-1)!.push(run);
    last = placed ?? last;
    ended = run.hasEOL === true;
  }
  return lines;
}

/** A part of a piece, by offsets in its text. All letters count as equally wide. */
export function partOf(run: TextRun, start: number, end: number): Stretch {
  const { str, width = 0, transform = [1, 0, 0, 1, 0, 0], dir } = run;
  const letter = Math.abs(width) / Math.max(1, str.length);
  const [a, b, c, d, x, y] = transform;
  const shift = (letter * (dir === 'rtl' ? str.length - end : start)) / (Math.hypot(a, b) || 1);
  const moved = [a, b, c, d, x + a * shift, y + b * shift];
  const from = placeOf(moved).along;
  const long = letter * (end - start);
  return {
    ...run,
    str: str.slice(start, end),
    transform: moved,
    width: long,
    dir: dir === 'rtl' ? 'rtl' : 'ltr',
    hasEOL: false,
    from,
    to: from + long,
  };
}

const FROM_RIGHT = new RegExp(`[${RTL_LETTERS}](?:[^\\p{L}\\p{N}]*[${RTL_LETTERS}])*`, 'gu');

/** Cuts a piece where its text changes direction, and leaves out the blanks there. */
function stretchesOf(run: TextRun): Stretch[] {
  const { str } = run;
  const turns = [...str.matchAll(FROM_RIGHT)].flatMap(({ 0: found, index }) => [index, index + found.length]);
  return [...turns, str.length].flatMap((end, i) => {
    const start = i ? turns[i - 1] : 0;
    const seen = /\S(?:.*\S)?/s.exec(str.slice(start, end));
    if (!seen) return [];
    const at = start + seen.index;
    return { ...partOf(run, at, at + seen[0].length), dir: i % 2 ? 'rtl' : 'ltr' };
  });
}

/** What lies between two pieces of a line, as a share of their height. */
export function gapBetween(one: Stretch, other: Stretch): number {
  return (Math.max(one.from, other.from) - Math.min(one.to, other.to)) / letterHeight(one);
}

/** The letters of a word touch, or nearly. A word that is printed twice, to look bold, is no longer word. */
function touch(one: Stretch, other: Stretch): boolean {
  const gap = gapBetween(one, other);
  return gap < 0.15 && gap > -0.5;
}

const ARABIC_LETTER = new RegExp(`(?=\\p{L})[${RTL_LETTERS}]`, 'u');

/** What is printed on a line, from the left: pieces that touch are joined as far as they run in one direction. */
export function joinedLine(line: readonly TextRun[]): Stretch[] {
  const printed = line.filter((run) => run.str.trim() && run.transform);
  const arabic = printed.some(({ str }) => ARABIC_LETTER.test(str));
  // Without a width come the alef of لا, and vowel marks, these often as Latin letters.
  const seen = arabic ? printed.filter(({ str, width }) => width || ARABIC_LETTER.test(str)) : printed;
  const joined: Stretch[] = [];
  for (const next of seen.flatMap(stretchesOf).sort((a, b) => a.from + a.to - b.from - b.to)) {
    const last = joined.at(-1);
    const alike = last?.dir === next.dir && Math.abs(letterHeight(last) / letterHeight(next) - 1) < 0.2;
    if (!last || !alike || !touch(last, next)) joined.push(next);
    else
      joined[joined.length - 1] = {
        ...last,
        str: last.dir === 'rtl' ? next.str + last.str : last.str + next.str,
        width: next.to - last.from,
        to: next.to,
      };
  }
  return joined;
}
