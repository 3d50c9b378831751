// Finding terms in the folded text of a page. A PDF's text comes in pieces that break where the drawing program liked;
// every folded character remembers the place in the pieces that it came from.
import { foldChar, foldStr } from './fold.ts';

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
  const ix: FoldedText = { s: '', it: [], os: [], oe: [] };
  const add = (text: string, piece: number, start: number, end: number) => {
    ix.s += text;
    for (let i = 0; i < text.length; i++) {
      ix.it.push(piece);
      ix.os.push(start);
      ix.oe.push(end);
    }
  };
  pieces.forEach(({ str, hasEOL }, piece) => {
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

/** Matches the words with any blanks between them, or none; each gap is a group. */
export const findRegex = (tokens: readonly string[]): RegExp =>
  new RegExp(tokens.map((token) => token.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&')).join('( *)'), 'g');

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
export function wholeHit({ s, it, os, oe }: FoldedText, { bd, bo, ed, eo }: Match): boolean {
  const a = it.findIndex((piece, i) => piece === bd && os[i] === bo);
  const b = it.findLastIndex((piece, i) => piece === ed && oe[i] === eo);
  return !(it[a - 1] === bd && wordLike(s[a - 1])) && !(it[b + 1] === ed && wordLike(s[b + 1]));
}
