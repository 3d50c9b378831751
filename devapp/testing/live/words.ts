// Where every typed word went. It must reach the server, or its typist must be told that it was not kept; and in the end it
// is missing from the document only where somebody took it out on purpose.
import { Word } from '../../../viewer/codoc/model/word.ts';

const WORD = /\bw\d+\b/g;

export const wordsIn = (text: string): Set<string> => new Set(text.match(WORD));

export class Words {
  #count = 0;
  /** The typist of each word that still has to be somewhere. */
  readonly #owed = new Map<string, string>();
  readonly #typists = new Map<string, string>();
  readonly #onServer = new Set<string>();
  readonly #notKept = new Map<string, Set<string>>();
  readonly #takenOut = new Set<string>();
  /** Typed in one go. Only a person may part them. */
  readonly #sentences = new Set<string>();

  fresh(typist: string): string {
    const word = `w${++this.#count}`;
    this.#typists.set(word, typist);
    return word;
  }

  /** It begins with a fresh word. Those that the document had before were taken out where they stood. */
  typed(sentence: string): void {
    this.#sentences.add(Word.text(sentence));
    for (const word of wordsIn(sentence)) if (this.#owed.has(word)) this.#takenOut.add(word);
  }

  /** Whether somebody else typed it and did not take it back. */
  isOthers(word: string, person: string): boolean {
    return (this.#owed.get(word) ?? person) !== person;
  }

  /** The person changed the editor from one text to another: the own words taken out are no longer looked for. */
  changed(person: string, before: string, after: string): void {
    const [old, now] = [wordsIn(before), wordsIn(after)];
    this.tookOut(before, after);
    for (const word of old) if (!now.has(word) && this.#owed.get(word) === person) this.#owed.delete(word);
    for (const word of now)
      if (!old.has(word) && this.#typists.get(word) === person) this.#owed.set(word, person);
  }

  /** Somebody did that on purpose, whoever typed the words. One that stood twice may have been taken out of either place. */
  tookOut(before: string, after: string): void {
    const [old, now] = [before, after].map(Word.text) as [string, string];
    const count = (text: string, sentence: string) => text.split(sentence).length;
    for (const sentence of this.#sentences)
      if (count(old, sentence) > count(now, sentence)) this.#sentences.delete(sentence);
    const left = [...(after.match(WORD) ?? [])];
    for (const word of before.match(WORD) ?? []) {
      const place = left.indexOf(word);
      if (place < 0) this.#takenOut.add(word);
      else left.splice(place, 1);
    }
  }

  arrived(op: string): void {
    for (const word of wordsIn(op)) this.#onServer.add(word);
  }

  notKept(person: string, text: string): void {
    const words = this.#notKept.get(person) ?? new Set();
    this.#notKept.set(person, words);
    for (const word of wordsIn(text)) words.add(word);
  }

  lost(): string[] {
    return [...this.#owed].flatMap(([word, person]) =>
      this.#onServer.has(word) || this.#notKept.get(person)?.has(word) ? [] : [`${word} of ${person}`],
    );
  }

  /** The words that the document lacks although nobody took them out, and whose typists were told nothing. */
  missing(document: string): string[] {
    const there = wordsIn(document);
    return [...this.#owed].flatMap(([word, person]) =>
      there.has(word) || this.#takenOut.has(word) || this.#notKept.get(person)?.has(word)
        ? []
        : [`${word} of ${person}`],
    );
  }

  /** The sentences of which the document has only a part, although nobody took the rest out. */
  torn(document: string): string[] {
    const [text, there] = [Word.text(document), wordsIn(document)];
    return [...this.#sentences].filter((sentence) => {
      const [first] = wordsIn(sentence);
      return there.has(first!) && !text.includes(sentence);
    });
  }
}
