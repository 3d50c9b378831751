// For the tests of the screens' Arabic dictionaries.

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
    if (!/[\u0621-\u064a]/.test(text) && !latin.includes(english)) faults.push(`not Arabic: ${english}`);
  }
  return faults;
}
