// Text that went over from one paragraph to another, as when one is split, joined or dragged: it must not be missing in both.
import { Word } from '../model/word.ts';

export const wordsOf = (markup: string): string[] => Word.text(markup).match(/\S+/g) ?? [];

/** Whether a paragraph that is changed so loses any of these words. */
export function losesAny(words: ReadonlySet<string>, before: string, after: string): boolean {
  const left = new Set(wordsOf(after));
  return wordsOf(before).some((word) => words.has(word) && !left.has(word));
}
