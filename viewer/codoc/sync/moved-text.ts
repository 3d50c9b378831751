// Text that went over from one paragraph to another, as when one is split, joined or dragged: it must not be missing in both.
import { Word } from '../model/word.ts';

export const wordsOf = (markup: string): string[] => Word.text(markup).match(/\S+/g) ?? [];

const lastLetter = (markup: string) => Word.text(markup).trim().at(-1);

/** The end of a paragraph that went into a new one when it was split, as markup. Empty when it was only written in. */
export function splitOff(before: string, after: string): string {
  let same = 0;
  while (same < after.length && before[same] === after[same]) same++;
  // Not from the middle of a tag or a character's name.
  same = before.slice(0, same).replace(/(<[^<>]*|&\w*)$/, '').length;
  const end = before.slice(same).replace(/^(\s|&nbsp;)+/, '');
  const letter = lastLetter(end);
  return letter && letter !== lastLetter(after.slice(same)) ? end : '';
}

/** So many letters may have been typed into a new paragraph before it was sent. */
const TYPED = 3;

/** Whether a new paragraph is what was split off another one, and does not only end like it. */
export function isEnd(markup: string, end: string): boolean {
  const letters = (part: string) => Word.text(part).trim().length;
  const typed = letters(markup) - letters(end);
  return markup.endsWith(end) && (typed === 0 || (typed <= TYPED && typed < letters(end)));
}

/** A paragraph's markup without that end of it. */
export function withoutEnd(markup: string, end: string): string {
  // At the end of a paragraph a plain blank would be lost.
  const rest = markup.slice(0, markup.length - end.length).replace(/ $/, '&nbsp;');
  // What closes tags of the rest stays.
  const closing: string[] = [];
  let open = 0;
  for (const [tag, slash] of end.matchAll(/<(\/?)[a-z][^<>]*>/gi)) {
    if (/^<(br|img|hr)\b/i.test(tag)) continue;
    if (!slash) open++;
    else if (open > 0) open--;
    else closing.push(tag);
  }
  return `${rest}${Word.text(rest).trim() ? '' : '<br>'}${closing.join('')}`;
}

/** Whether a paragraph that is changed so loses any of these words. */
export function losesAny(words: ReadonlySet<string>, before: string, after: string): boolean {
  const left = new Set(wordsOf(after));
  return wordsOf(before).some((word) => words.has(word) && !left.has(word));
}
