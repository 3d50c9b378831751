// Matching a query with a page's text. Pure. First both are folded, which makes texts equal that people read as the
// same: case, accents, letter forms, vowel marks, digits.
import { type Box, boxAround, overlap } from '../../kit/geometry.ts';
import { type PageView, r2 } from '../../marks/geometry.ts';

/** Marks that belong to the letter before them, the stretching stroke of Arabic, and signs that show nothing. */
const DROPPED =
  /[\u0300-\u036f\u1ab0-\u1aff\u1dc0-\u1dff\u20d0-\u20ff\ufe20-\ufe2f\u0610-\u061a\u064b-\u065f\u0670\u06d6-\u06dc\u06df-\u06e8\u06ea-\u06ed\u0640\u200b-\u200f\u202a-\u202e\u2066-\u2069\u061c\ufeff\u00ad]/;

/** Arabic letters that are written for one another. */
const SAME: Record<string, string> = {
  '\u0622': '\u0627', // alef with madda, hamza or wasla: alef
  '\u0623': '\u0627',
  '\u0625': '\u0627',
  '\u0671': '\u0627',
  '\u0672': '\u0627',
  '\u0673': '\u0627',
  '\u0649': '\u064a', // alef maksura and Farsi yeh: yeh
  '\u06cc': '\u064a',
  '\u0629': '\u0647', // teh marbuta: heh
};

function foldUnit(unit: string): string {
  if (DROPPED.test(unit)) return '';
  if (/\s/.test(unit)) return ' ';
  const code = unit.charCodeAt(0);
  if (code >= 0x660 && code <= 0x669) return String(code - 0x660);
  if (code >= 0x6f0 && code <= 0x6f9) return String(code - 0x6f0);
  return SAME[unit] ?? unit;
}

const known = new Map<string, string>();

/** One source character (a code point) as find compares it: none, one or more characters. */
function foldChar(char: string): string {
  if (char < '\u0080') return char <= '\r' && char >= '\t' ? ' ' : char.toLowerCase();
  let folded = known.get(char);
  if (folded === undefined) {
    // Taken apart, a ligature is its letters and an accented letter a letter and its mark. A mark alone stands on a blank.
    const parts = /\s/.test(char) ? char : char.normalize('NFKD').replace(/\s/g, '');
    folded = parts.toLowerCase().split('').map(foldUnit).join('');
    known.set(char, folded);
  }
  return folded;
}

/** A whole text as find compares it. */
const foldStr = (text: string): string => Array.from(text, foldChar).join('');

// Finding terms in the folded text of a page. A PDF's text comes in pieces that break where the drawing program liked;
// every folded character remembers the place in the pieces that it came from.

/** A piece of a page's text. */
export interface Piece {
  str: string;
  hasEOL?: boolean;
}

export interface FoldedText {
  /** The folded text. */
  s: string;
  /** Of every folded character: its piece (−1 for the blank of a line end), and where its source begins and ends there. */
  it: number[];
  os: number[];
  oe: number[];
  /** Where each piece begins in the folded text. */
  starts: number[];
}

/** Where a term was found: from an offset in one piece to an end offset in the same or a later one. */
export interface Match {
  bd: number;
  bo: number;
  ed: number;
  eo: number;
}

/** Folds the pieces of a page into one text. Pieces of a line are joined as they are; a line end is a blank. */
export function findIndex(pieces: readonly Piece[]): FoldedText {
  const ix: FoldedText = { s: '', it: [], os: [], oe: [], starts: [] };
  const add = (text: string, piece: number, start: number, end: number) => {
    ix.s += text;
    for (let i = 0; i < text.length; i++) {
      ix.it.push(piece);
      ix.os.push(start);
      ix.oe.push(end);
    }
  };
  pieces.forEach(({ str, hasEOL }, piece) => {
    ix.starts.push(ix.s.length);
    let start = 0;
    for (const char of str) {
      const end = start + char.length;
      const folded = foldChar(char);
      // A mark that is left out belongs to the letter before it.
      if (folded) add(folded, piece, start, end);
      else if (ix.it.at(-1) === piece) ix.oe[ix.oe.length - 1] = end;
      start = end;
    }
    if (hasEOL) add(' ', -1, 0, 0);
  });
  return ix;
}

/** The words of a query. */
export const tokensOf = (query: string): string[] => foldStr(query).split(' ').filter(Boolean);

/** Many programs write the joined letters لا the wrong way round, which cannot be told from ال. */
const patternOf = (token: string) =>
  token.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&').replace(/لا|ال(?!ا)/g, '(?:لا|ال)');

/** Matches the words with any blanks between them, or none; each gap is a group. */
export const findRegex = (tokens: readonly string[]): RegExp =>
  new RegExp(tokens.map(patternOf).join('( *)'), 'g');

/** All places of the words, in the order of the text. */
export function findMatches(ix: FoldedText, pattern: RegExp, tokens: readonly string[]): Match[] {
  const { s, it, os, oe } = ix;
  const found: Match[] = [];
  pattern.lastIndex = 0;
  for (let hit = pattern.exec(s); hit; hit = pattern.exec(s)) {
    const first = hit.index;
    if (!gapsHold(ix, first, tokens, hit.slice(1))) {
      pattern.lastIndex = first + 1;
      continue;
    }
    const last = first + hit[0].length - 1;
    found.push({ bd: it[first], bo: os[first], ed: it[last], eo: oe[last] });
    // What else the last source character was folded into is part of this match.
    let next = last + 1;
    while (it[next] === it[last] && os[next] === os[last]) next++;
    pattern.lastIndex = next;
  }
  return found;
}

/** Two words may stand without a blank only where one piece ends and the next begins: "X1 5" is not in "X15". */
function gapsHold({ it }: FoldedText, first: number, tokens: readonly string[], gaps: readonly string[]) {
  let at = first;
  return gaps.every((gap, i) => {
    at += tokens[i].length;
    const holds = gap !== '' || it[at] !== it[at - 1];
    at += gap.length;
    return holds;
  });
}

const wordLike = (char: string | undefined) => /^[a-z0-9]$/.test(char ?? '');

/** Whether a match stands for itself: the 6 of "-6." does, that of "16" does not. */
export function wholeHit({ s, it, os, oe, starts }: FoldedText, { bd, bo, ed, eo }: Match): boolean {
  const a = os.indexOf(bo, starts[bd]);
  const b = oe.lastIndexOf(eo, (starts[ed + 1] ?? s.length) - 1);
  return !(it[a - 1] === bd && wordLike(s[a - 1])) && !(it[b + 1] === ed && wordLike(s[b + 1]));
}

// Where found text stands on its page.

/** Left, top, width, height in page units. */
export type Rect = readonly [x: number, y: number, w: number, h: number];

/** How a piece of text lies on the page, in PDF points. */
export interface Run {
  /** Length of its text. */
  len: number;
  /** From text space to the page: a b c d e f. Line ends have none. */
  tr: readonly number[] | null;
  /** Its length on the page. */
  w: number;
  /** It is read from right to left, so its text begins at the far end. */
  rtl: boolean;
}

/** How far letters reach below and above the baseline, in font heights. */
const BELOW = -0.22;
const ABOVE = 0.92;

/** The rectangles of a match, one for every piece of text that it covers. */
export function matchRects(runs: readonly Run[], view: PageView, { bd, bo, ed, eo }: Match): Rect[] {
  const rects: Rect[] = [];
  for (let piece = bd; piece <= ed; piece++) {
    const run = runs[piece];
    const rect = run && rectOf(run, view, piece === bd ? bo : 0, piece === ed ? eo : run.len);
    if (rect) rects.push(rect);
  }
  return rects;
}

function rectOf({ len, tr, w, rtl }: Run, view: PageView, start: number, end: number): Rect | null {
  if (tr?.length !== 6 || !tr.every(Number.isFinite)) return null;
  const [a, b, c, d, e, f] = tr;
  const along = Math.hypot(a, b) || 1;
  const corners = [start, end].flatMap((offset) => {
    const far = (w * (rtl ? len - offset : offset)) / Math.max(1, len) / along;
    return [BELOW, ABOVE].map((up): Box => {
      const [x, y] = view.convertToViewportPoint(e + a * far + c * up, f + b * far + d * up);
      return [x, y, x, y];
    });
  });
  const [x1, y1, x2, y2] = boxAround(corners)!;
  return [r2(x1), r2(y1), Math.max(1, r2(x2 - x1)), Math.max(1, r2(y2 - y1))];
}

/** The box around the rectangles of a hit; there is at least one. */
export const hitBox = (rects: readonly Rect[]): Box =>
  boxAround(rects.map(([x, y, w, h]): Box => [x, y, x + w, y + h]))!;

/** The rectangles of a hit, each grown about its middle to a least width and height; those that then touch become one. */
export function grownTo(rects: readonly Rect[], least: number): Box[] {
  const boxes: Box[] = [];
  for (const [x, y, w, h] of rects) {
    const [dx, dy] = [Math.max(0, least - w) / 2, Math.max(0, least - h) / 2];
    const box: Box = [x - dx, y - dy, x + w + dx, y + h + dy];
    const last = boxes.at(-1);
    if (last && (dx || dy) && overlap(last, box)) boxes[boxes.length - 1] = boxAround([last, box])!;
    else boxes.push(box);
  }
  return boxes;
}
