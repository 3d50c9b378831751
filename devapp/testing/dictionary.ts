// For the tests of the screens' Arabic dictionaries.
import { readdirSync, readFileSync } from 'node:fs';

/** A lettered one, %n, may be repeated; a numbered one, %1, must come equally often. */
const placeholders = (text: string) =>
  [...new Set(text.match(/%[a-z]/gi)), ...(text.match(/%\d/g) ?? [])].sort().join(' ');

/**
 * What is wrong with an Arabic dictionary, one line per fault: an entry whose placeholders differ from its English
 * text, or one without an Arabic letter. Texts that are the same in both languages (EPLAN, 3D) are named in `latin`.
 */
export function dictionaryFaults(
  arabic: Readonly<Record<string, string>>,
  latin: readonly string[] = [],
): string[] {
  const faults: string[] = [];
  for (const [english, text] of Object.entries(arabic)) {
    if (placeholders(english) !== placeholders(text)) faults.push(`placeholders differ: ${english}`);
    if (!/[\u0621-\u064a]|^،/.test(text) && !latin.includes(english)) faults.push(`not Arabic: ${english}`);
  }
  return faults;
}

/** The texts that the code in `folder` looks up by their wording, or throws to be looked up, and that the dictionary lacks. */
export function textsWithoutArabic(folder: string, arabic: Readonly<Record<string, string>>): string[] {
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' });
  const source = files
    .filter((name) => name.endsWith('.ts') && !name.includes('.test.'))
    .map((name) => readFileSync(`${folder}/${name}`, 'utf8'));
  const lookups = source.join('\n').matchAll(/\b(?:t|tip|Refusal)\(\s*(['"])(.+?)\1/g);
  const texts = [...lookups].map((match) => match[2].replaceAll('\\\\', '\\'));
  if (texts.length === 0) throw new Error(`${folder} looks up no text`);
  return texts.filter((text) => !Object.hasOwn(arabic, text));
}
