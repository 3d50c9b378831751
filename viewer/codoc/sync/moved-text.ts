// Text that went over from one paragraph to another, as when one is split, joined or dragged: it must not be missing in both.
import { Word } from '../model/word.ts';

export const wordsOf = (markup: string): string[] => Word.text(markup).match(/\S+/g) ?? [];

const lastLetter = (markup: string) => Word.text(markup).trim().at(-1);

/** The end of a paragraph that went into a new one when it was split, as markup. Empty when it was only written in. */
export function splitOff(before: string, after: string): string {
  const same = wholeEnd(before.slice(0, sameStart(before, after))).length;
  const end = before.slice(same).replace(/^(\s|&nbsp;)+/, '');
  const letter = lastLetter(end);
  return letter && letter !== lastLetter(after.slice(same)) ? end : '';
}

/** So many letters may have been typed into a new paragraph before it was sent. */
const TYPED = 3;

/** What a new paragraph has of that end, which was split off another one. Empty when it only ends like it. */
export function takenEnd(markup: string, end: string): string {
  const letters = (part: string) => Word.text(part).trim().length;
  const typed = letters(markup) - letters(end);
  return markup.endsWith(end) && (typed === 0 || (typed <= TYPED && typed < letters(end))) ? end : '';
}

/** Whether a new paragraph may have that end. Several words are no chance, but they may have been typed once more. */
export function mayHaveEnd(markup: string, end: string): boolean {
  const inside = end.replace(/<\/\w+>$/, '');
  return takenEnd(markup, end) !== '' || (wordsOf(inside).length > 1 && markup.includes(inside));
}

/** A piece of a block's markup that came from another one. */
export interface Piece {
  text: string;
  /** What stands right before it. */
  behind: string;
}

/** No word goes on over that place. */
const isSeam = (markup: string, place: number) =>
  !/[\p{L}\p{N}]{2}/u.test(markup.slice(Math.max(0, place - 1), place + 1));

const isWhole = (markup: string, start: number, end: number) => isSeam(markup, start) && isSeam(markup, end);

/** Where the piece is for sure; -1 when it is gone, or may be one of several. */
function placeOf(markup: string, { text, behind }: Piece): number {
  for (const start of [behind, '']) {
    const place = markup.indexOf(start + text);
    const [from, to] = [place + start.length, place + start.length + text.length];
    const isOne = place >= 0 && place === markup.lastIndexOf(start + text);
    if (isOne && isSeam(markup, to) && (start || to === markup.length || isSeam(markup, from))) return from;
  }
  return markup.endsWith(text) ? markup.length - text.length : -1;
}

/** A block's markup without that piece of it. */
export function without(markup: string, piece: Piece): string {
  const place = placeOf(markup, piece);
  if (place < 0) return markup;
  const behind = markup.slice(place + piece.text.length);
  const isLast = /^(<\/\w+>)*$/.test(behind);
  const before = markup.slice(0, place);
  // At the end of a paragraph a plain blank would be lost.
  const rest = isLast ? before.replace(/ $/, '&nbsp;') : before;
  // What closes tags of the rest stays.
  const closing: string[] = [];
  let open = 0;
  for (const [tag, slash] of piece.text.matchAll(/<(\/?)[a-z][^<>]*>/gi)) {
    if (/^<(br|img|hr)\b/i.test(tag)) continue;
    if (!slash) open++;
    else if (open > 0) open--;
    else closing.push(tag);
  }
  if (!hasContent(rest + behind)) return `${rest}<br>${closing.join('')}${behind}`;
  return `${rest}${closing.join('')}${behind}`.replace(/<li[^<>]*><\/li>/, '');
}

const hasContent = (markup: string) => /<img\b/i.test(markup) || Word.text(markup).trim() !== '';

/** What is in a block, without the tags around it. */
const insideOf = (markup: string) => /^\s*<(\w+)[^<>]*>(.*)<\/\1>\s*$/s.exec(markup)?.[2] ?? markup;

const sameStart = (a: string, b: string): number => {
  let same = 0;
  while (same < a.length && a[same] === b[same]) same++;
  return same;
};

const sameEnd = (a: string, b: string): number => {
  let same = 0;
  while (same < a.length && same < b.length && a.at(-1 - same) === b.at(-1 - same)) same++;
  return same;
};

/** What a block has between the parts that it had before, and where; `gone` is what stood there. */
function addedTo(before: string, after: string): { added: string; place: number; gone: string } {
  if (!before) {
    const added = insideOf(after);
    return { added, place: after.indexOf(added), gone: '' };
  }
  const place = wholeEnd(after.slice(0, sameStart(after, before))).length;
  let end = after.length - sameEnd(after.slice(place), before.slice(place));
  // All of a tag, a character's name or a word.
  if (after.slice(place, end) !== wholeEnd(after.slice(place, end)))
    end += /^[^<>;]*[>;]/.exec(after.slice(end))?.[0].length ?? 0;
  while (end > place && !isSeam(after, end)) end++;
  const gone = before.slice(place, Math.max(place, before.length - after.length + end));
  return { added: after.slice(place, end), place, gone };
}

/** Without half a tag, or half a character's name, at its end. */
const wholeEnd = (markup: string) => markup.replace(/(<[^<>]*|&\w*)$/, '');

/** So much of what stands before a piece tells where it is. */
const CONTEXT = 20;

/**
 * The piece of a deleted paragraph that another block took: all of it when the two were joined, the end or the beginning when
 * a selection over both was deleted. `before` is that block's markup from before, empty for a new one.
 */
export function pieceOf(deleted: string, before: string, after: string): Piece | null {
  const whole = insideOf(deleted);
  if (!hasContent(whole)) return null;
  const { added, place } = addedTo(before, after);
  const [start, end] = sharedPart(whole, added, !before);
  const text = added.slice(start, end);
  if (!hasContent(text)) return null;
  return { text, behind: after.slice(Math.max(0, place + start - CONTEXT), place + start) };
}

/** Where a paragraph or list item begins or ends. */
const EDGE = /<\/?(?:p|li|ul|ol|h[1-6]|div|blockquote)\b[^<>]*>/i;

/** The blank at the end of a paragraph is written otherwise once it stands inside one. */
const withoutBlankEnd = (part: string) => part.replace(/(\s|&nbsp;)+$/, '');

/**
 * Whether a deleted paragraph went over as a whole: a changed block got its text and nothing else, a new one has it as a
 * paragraph or list item. Anything less may as well have been typed there.
 */
export function wentOver({ text }: Piece, deleted: string, before: string, after: string): boolean {
  const whole = withoutBlankEnd(insideOf(deleted));
  if (withoutBlankEnd(text) !== whole) return false;
  if (!before) return [insideOf(after), ...after.split(EDGE)].map(withoutBlankEnd).includes(whole);
  const { added, gone } = addedTo(before, after);
  const got = withoutBlankEnd(added);
  return got === whole || (gone !== '' && !hasContent(gone) && got.trim() === whole);
}

/** From where to where `added` has all of the text, or its end or its beginning in whole words. */
function sharedPart(text: string, added: string, isNew: boolean): [number, number] {
  const place = added.lastIndexOf(text);
  const isThere = place >= 0 && (/\s/.test(text) || isWhole(added, place, place + text.length));
  if (added === text || isThere) return [place, place + text.length];
  if (isNew && `>${text}<`.includes(`>${added}<`)) return [0, added.length];
  let start = added.length - sameEnd(added, text);
  const end = added.slice(start);
  if (![added, text].every((all) => isSeam(all, all.length - end.length)))
    start += /^\S*\s*/.exec(end)![0].length;
  if (hasContent(added.slice(start)) && !/^[^<]*>/.test(added.slice(start))) return [start, added.length];
  let first = sameStart(added, text);
  if (![added, text].every((all) => isSeam(all, first)))
    while (first > 0 && /\S/.test(added[first - 1]!)) first--;
  return [0, wholeEnd(added.slice(0, first)).length];
}

/** Whether a paragraph that is changed so loses any of these words. */
export function losesAny(words: ReadonlySet<string>, before: string, after: string): boolean {
  const left = new Set(wordsOf(after));
  return wordsOf(before).some((word) => words.has(word) && !left.has(word));
}
