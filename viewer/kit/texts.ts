// Texts are written in English where they are used and looked up by their whole English wording.

export type Language = 'en' | 'ar';

/** What fills the placeholders of a text: `{ n: 3 }` fills every %n. */
export type Fillings = Readonly<Record<string, string | number>>;

export interface Texts {
  /** The language in force, English until `speak` is called. */
  readonly language: Language;
  /** Sets the language of every later lookup; a screen calls it once, at its start. */
  speak(language: Language): void;
  /** The text in the language in force, its placeholders filled; English where the dictionary has no entry. */
  t(english: string, fillings?: Fillings): string;
  /** The parts as one text, with the language's own comma between them. */
  listed(parts: readonly string[]): string;
}

/** A screen's texts over its Arabic dictionary, a table from English text to Arabic text. */
export function createTexts(arabic: Readonly<Record<string, string>>): Texts {
  let language: Language = 'en';
  return {
    get language() {
      return language;
    },
    speak(next) {
      language = next;
    },
    t(english, fillings) {
      // Servers' error texts are looked up too: "constructor" must not find the table's own members.
      const known = language === 'ar' && Object.hasOwn(arabic, english) ? arabic[english] : '';
      return fill(known || english, fillings);
    },
    listed: (parts) => parts.join(language === 'ar' ? '، ' : ', '),
  };
}

/**
 * Replaces every %x whose letter has a filling. One pass: what a name or a file brings along ("$&", "%p") stays
 * as it is typed.
 */
export function fill(text: string, fillings: Fillings = {}): string {
  return text.replace(/%([a-z])/gi, (placeholder, letter: string) =>
    Object.hasOwn(fillings, letter) ? String(fillings[letter]) : placeholder,
  );
}

/** The text without the invisible marks that the two below put around it. */
export const bare = (value: string): string => value.replace(/[\u2066-\u2069]/g, '');

/** A tag, size, date or count that reads left to right inside any sentence: 160 A never becomes A 160. */
export function ltr(value: string | number): string {
  // An isolate of its own inside the value would end ours early.
  return `\u2066${bare(String(value))}\u2069`;
}

/** A name or free text that keeps the direction of its own first strong letter inside any sentence. */
export function isolated(value: string): string {
  return `\u2068${bare(value)}\u2069`;
}
